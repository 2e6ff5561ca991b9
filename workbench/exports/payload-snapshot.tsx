/*
 * Shows the payload saved with one publication record as indented, read-only JSON in a dialog.
 */
import { Input } from "antd";
import type { ExtensionPublishRecord } from "../../contracts/core/extensions";
import { LockedModal } from "../shared/page/locked-modal";

/**
 * The dialog has no open flag of its own: a record opens it, and the parent closes it by clearing
 * the record in onClose.
 */
export function PayloadSnapshot({ record, onClose }: { record: ExtensionPublishRecord | undefined; onClose: () => void }) {
  return (
    <LockedModal title="发布 Payload 快照" width={760} mask={{ closable: true }} open={record !== undefined} footer={null} onCancel={onClose}>
      <p className="muted-text">这里展示发布预检保存的 payload，可用于核对类目、店铺、图片数量和检查结果。</p>
      <Input.TextArea className="exports-payload" readOnly rows={18} value={JSON.stringify(record?.payload_snapshot, null, 2)} />
    </LockedModal>
  );
}
