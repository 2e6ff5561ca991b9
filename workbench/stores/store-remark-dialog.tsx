/*
 * Edits the remark of one store in a modal, sends it and hands the answered store to the caller
 * before closing. A failure leaves the modal open with the typed text, ready for another try.
 */
import { App, Input } from "antd";
import { useState } from "react";
import type { StoreCredential } from "../../contracts/core/stores";
import { updateStoreRemark } from "../core-api/stores";
import { LockedModal } from "../shared/page/locked-modal";
import { errorMessageOr } from "../shared/requests/error-message";

interface Props {
  store: { id: string; store_name: string; remark: string };
  onSaved: (store: StoreCredential) => void;
  onClose: () => void;
}

export function StoreRemarkDialog({ store, onSaved, onClose }: Props) {
  const { message } = App.useApp();
  const [remark, setRemark] = useState(store.remark);
  const [saving, setSaving] = useState(false);

  const save = async () => {
    setSaving(true);
    try {
      // Trimming happens only on sending. The check for unsaved changes compares the raw text, so
      // one added space already counts as a change.
      onSaved(await updateStoreRemark(store.id, remark.trim()));
      message.success("店铺备注已更新");
      onClose();
    } catch (error) {
      message.error(errorMessageOr(error, "店铺备注更新失败"));
      // Reset only after a failure: on success the caller takes the dialog away, and until then
      // the busy state keeps a second save from starting.
      setSaving(false);
    }
  };

  return (
    <LockedModal open title="编辑店铺备注" okText="保存" cancelText="取消" busy={saving}
      hasChanges={() => remark !== store.remark}
      onOk={() => void save()} onCancel={onClose}>
      <p className="question-subject">{store.store_name}</p>
      <Input.TextArea
        className="store-remark-input"
        aria-label="店铺备注"
        autoFocus
        rows={4}
        maxLength={500}
        showCount
        placeholder="请输入店铺备注"
        value={remark}
        onChange={({ target }) => setRemark(target.value)}
      />
    </LockedModal>
  );
}
