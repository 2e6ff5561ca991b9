import { Button, Modal } from "antd";
import { useCallback, useState, useSyncExternalStore } from "react";
import { TitleLengthReport } from "./title/length-report";
import { subscribeToTitleStatus, titleStatusOf } from "./title/status-store";
import { titleStatusText, titleStatusTone } from "./title/status-text";
import "./title/title-tools.css";

const listed = (terms: string[] | undefined) => (terms?.length ? terms.join("、") : "无");

/** The state of a product's check for sensitive words. */
export function SensitiveTitleBadge({ productId }: { productId: string }) {
  const subscribe = useCallback((update: () => void) => subscribeToTitleStatus(productId, update), [productId]);
  const status = useSyncExternalStore(subscribe, () => titleStatusOf(productId));
  const [open, setOpen] = useState(false);
  if (!status) return null;
  const text = titleStatusText(status);
  const { result, error } = status;
  const close = () => setOpen(false);
  return (
    <>
      <button type="button" className={`ts-badge ${status.state} is-${titleStatusTone(status.state)}`} title={text} onClick={() => setOpen(true)}>
        {text}
      </button>
      <Modal open={open} centered title="标题与文案检查结果" footer={<Button onClick={close}>关闭</Button>} onCancel={close}>
        <div className="ts-dialog">
          <strong>{text}</strong>
          {error && <p className="ts-error">{error}</p>}
          <p>{`删除的品牌：${listed(result?.brands)}`}</p>
          <p>{`删除的自定义敏感词：${listed(result?.sensitive_words)}`}</p>
          <p>{`标题中删除：${listed(result?.title_removed)}`}</p>
          <p>{`商品文案中删除：${listed(result?.description_removed)}`}</p>
          <TitleLengthReport result={result} />
        </div>
      </Modal>
    </>
  );
}
export { SensitiveTitleTasks } from "./title/sensitive-title-tasks";
