/*
 * Shows the state of a product's title check as a badge and its details in a dialog opened from
 * there. Badge and dialog each subscribe to the status store by product id, so an open dialog
 * follows a check that moves on.
 */
import { Button, Modal } from "antd";
import { useCallback, useSyncExternalStore } from "react";
import { useRowDialog } from "../shared/page/row-dialogs";
import { TitleLengthReport } from "./title/length-report";
import { subscribeToTitleStatus, titleStatusOf } from "./title/status-store";
import { titleStatusText, titleStatusTone } from "./title/status-text";
import "./title/title-tools.css";

/**
 * A missing list and an empty one read the same.
 */
const listed = (terms: string[] | undefined) => (terms?.length ? terms.join("、") : "无");

function useTitleStatus(productId: string) {
  // useSyncExternalStore subscribes again whenever it receives another function, so this one
  // changes only with the product.
  const subscribe = useCallback((update: () => void) => subscribeToTitleStatus(productId, update), [productId]);
  // React compares snapshots by identity: the store must return the same object until the status
  // changes, or rendering would not settle.
  return useSyncExternalStore(subscribe, () => titleStatusOf(productId));
}

/** The state of a product's check for sensitive words. */
export function SensitiveTitleBadge({ productId }: { productId: string }) {
  const status = useTitleStatus(productId);
  const { open, shown } = useRowDialog();
  // Stands below the hooks, which have to run in the same order on every render.
  if (!status) return null;
  const text = titleStatusText(status);
  return (
    <>
      <button
        type="button"
        className={`ts-badge ${status.state} is-${titleStatusTone(status.state)}`}
        title={text}
        onClick={() => open((close) => <TitleResult productId={productId} onClose={close} />)}
      >
        {text}
      </button>
      {shown}
    </>
  );
}

function TitleResult({ productId, onClose }: { productId: string; onClose: () => void }) {
  const status = useTitleStatus(productId);
  if (!status) return null;
  // Either may be missing; without a result the four lists show the word for none.
  const { result, error } = status;
  return (
    <Modal open centered title="标题与文案检查结果" footer={<Button onClick={onClose}>关闭</Button>} onCancel={onClose}>
      <div className="ts-dialog">
        <strong>{titleStatusText(status)}</strong>
        {error && <p className="ts-error">{error}</p>}
        <p>{`删除的品牌：${listed(result?.brands)}`}</p>
        <p>{`删除的自定义敏感词：${listed(result?.sensitive_words)}`}</p>
        <p>{`标题中删除：${listed(result?.title_removed)}`}</p>
        <p>{`商品文案中删除：${listed(result?.description_removed)}`}</p>
        <TitleLengthReport result={result} />
      </div>
    </Modal>
  );
}

export { SensitiveTitleTasks } from "./title/sensitive-title-tasks";
