/*
 * Shows the state of a collection task in a table row with a button that cancels it. After a
 * successful cancel the row is marked locally and the parent is told through onChanged.
 */
import { App, Button } from "antd";
import { useState } from "react";
import type { Product } from "../../contracts/core/products";
import { cancelImportTask } from "../core-api/imports";
import { errorMessageOr } from "../shared/requests/error-message";
import { useGuardedOperation } from "../shared/requests/use-guarded-operation";

interface Props {
  record: Pick<Product, "import_task_id" | "import_task_status">;
  onChanged: () => void | Promise<void>;
}

/** The collection that stands behind a row without a product yet. */
export function ImportTaskActions({ record, onChanged }: Props) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  // Kept here because the record may still carry its old status; it also keeps the button
  // disabled.
  const [cancelled, setCancelled] = useState(false);

  const cancel = () =>
    run(async () => {
      try {
        await cancelImportTask(record.import_task_id);
        setCancelled(true);
        message.success("采集任务已取消，已有数据保留");
        // Awaited inside the guarded run, so the button goes on loading until the parent has
        // finished.
        await onChanged();
      } catch (error) {
        message.error(errorMessageOr(error, "取消采集失败，请重试"));
      }
    });

  const state = record.import_task_status === "待处理" ? "排队中" : "采集中";
  return (
    <span className="import-task-actions">
      <small className="muted-text">{cancelled ? "已取消" : state}</small>
      <Button
        size="small"
        loading={busy}
        disabled={cancelled || !record.import_task_id}
        onClick={(event) => {
          // Keeps the click from also reaching a click handler on the surrounding row.
          event.stopPropagation();
          void cancel();
        }}
      >
        取消采集
      </Button>
    </span>
  );
}
