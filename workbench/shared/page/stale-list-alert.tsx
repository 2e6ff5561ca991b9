import { Alert, Button } from "antd";
import { bringIntoView } from "../document/bring-into-view";
import "./stale-list-alert.css";

interface Props {
  failure: string;
  onRetry?: (() => void) | undefined;
}

/** Above a list that could not be read again and still shows what it had. */
export const StaleListAlert = ({ failure, onRetry }: Props) => (
  <Alert
    key={failure}
    ref={bringIntoView}
    className="stale-list-alert"
    type="warning"
    showIcon
    title={`下面仍是上次读取的内容：${failure}`}
    action={onRetry && <Button size="small" onClick={onRetry}>重试</Button>}
  />
);
