import { Alert } from "antd";
import { bringIntoView } from "../../shared/document/bring-into-view";

interface Props {
  failures: readonly string[];
  onClose: () => void;
}

/** Which images of the last adding are missing. It stays, since the seller has to find and add them again. */
export const FailedImages = ({ failures, onClose }: Props) =>
  failures.length > 0 && (
    <Alert
      key={failures.join()}
      ref={bringIntoView}
      className="heat-report"
      type="warning"
      showIcon
      title="以下图片未新增或结果未知，请核对列表后重试"
      description={failures.map((text, index) => <div key={index}>{text}</div>)}
      closable={{ onClose, "aria-label": "关闭提示" }}
    />
  );
