/*
 * Orders new titles and descriptions for the chosen products in a modal and then counts how their
 * tasks end. The start button goes through orderCopy, whose answer is kept in state; its task ids
 * set off the polling in useCopyTasks, and the statuses read there are shown by QueuedCopy. The
 * button is gone once an answer is stored, whereas a failed order leaves it in place for another
 * try.
 */
import { Alert, Button } from "antd";
import { useState } from "react";
import type { CopyBatchQueued } from "../../../contracts/core/products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { ErrorBox } from "../../shared/page/error-box";
import { LockedModal } from "../../shared/page/locked-modal";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { orderCopy } from "./order-copy";
import { useCopyTasks } from "./use-copy-tasks";
import "../title/title-tools.css";

interface Props {
  productIds: readonly string[];
  targetMarket: string;
  onChanged: (() => unknown) | undefined;
  onClose: () => void;
}

/** One step: rewrites everything again, then follows the tasks. */
export function OriginalCopyDialog({ productIds, targetMarket, onChanged, onClose }: Props) {
  const [queued, setQueued] = useState<CopyBatchQueued>();
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();
  // The polling restarts whenever this array is a different object. Taken from state, it stays the
  // same between renders; before the order is answered it is undefined and nothing is followed.
  const tasks = useCopyTasks(queued?.task_ids, onChanged);

  const start = () =>
    run(async () => {
      setError("");
      try {
        // Stored before onChanged is awaited: should onChanged fail, the error is shown, but the
        // tasks are still followed and the order cannot be placed twice.
        setQueued(await orderCopy(productIds, targetMarket));
        await onChanged?.();
      } catch (cause) {
        setError(errorMessageOr(cause, "处理未完成"));
      }
    });

  return (
    <LockedModal
      open
      width={760}
      title="AI 标题文案修改"
      busy={busy}
      onCancel={onClose}
      footer={
        <>
          <Button disabled={busy} onClick={onClose}>关闭</Button>
          {!queued && (
            <Button type="primary" loading={busy} disabled={!targetMarket || !productIds.length} onClick={start}>
              {`开始修改 ${productIds.length} 个商品`}
            </Button>
          )}
        </>
      }
    >
      <div className="ts-dialog">
        <p>按原有软件的文案模型和提示词，重新生成当前站点的素材包标题和描述。</p>
        <p>
          {`本次选中 ${productIds.length} 个商品，目标站点：${targetMarket || "未选择"}。确认后生成结果会按原有流程保存到素材包。`}
        </p>
        <ErrorBox message={error} />
        {queued && <QueuedCopy queued={queued} statuses={tasks.map(({ status }) => status)} />}
      </div>
    </LockedModal>
  );
}

function QueuedCopy({ queued, statuses }: { queued: CopyBatchQueued; statuses: string[] }) {
  // With total 5 and eligible 3, two products are reported as skipped.
  const skipped = queued.total - queued.eligible;
  // Counts the tasks in any of the given states: for 完成, 失败 and 取消 once each, the progress line
  // reads 1 / 3 done and 2 failed or cancelled.
  const ended = (...states: string[]) => statuses.filter((status) => states.includes(status)).length;
  return (
    <>
      <Alert type="info" showIcon title={`已加入 ${queued.task_ids?.length ?? 0} 个任务，可在素材包或 AI 任务中心查看进度。`} />
      {(queued.queue_errors ?? []).map(({ product_id, message, error, reason }) => (
        <p key={product_id} className="ts-error">{`${product_id}：${message ?? error ?? reason ?? ""}`}</p>
      ))}
      {skipped > 0 && <p>{`跳过 ${skipped} 个当前不能处理的商品。`}</p>}
      {statuses.length > 0 && (
        <p role="status">{`已完成 ${ended("完成")} / ${statuses.length}，失败或取消 ${ended("失败", "取消")}`}</p>
      )}
    </>
  );
}
