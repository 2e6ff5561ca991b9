import { Alert, Button } from "antd";
import { bringIntoView } from "../shared/bring-into-view";
import "./stale-list-alert.css";

interface Props {
  /** What the list below holds. */
  what: string;
  failure: string;
  onRetry: () => void;
}

/** Above a list that could not be read again and still shows what it had. */
export const StaleListAlert = ({ what, failure, onRetry }: Props) => (
  <Alert
    key={failure}
    ref={bringIntoView}
    className="stale-list-alert"
    type="warning"
    showIcon
    title={`下面仍是上次读取的${what}：${failure}`}
    action={<Button size="small" onClick={onRetry}>重试</Button>}
  />
);
