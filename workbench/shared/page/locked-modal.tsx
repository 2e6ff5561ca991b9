import { Modal, type ModalProps } from "antd";
import { LEAVE_FOCUS } from "./dialog-keys";
import { RenderGuard } from "./render-guard";
import { UnshownState } from "./state-view";
import { useCloseGuard, type CloseGuard } from "./use-close-guard";

/**
 * The dialog for a piece of work: it cannot be lost by a stray click beside it, nor while it writes. A footer of its own
 * takes the closing button from the kit, which asks first: `footer={(_, { CancelBtn }) => …}`.
 */
export function LockedModal({ busy = false, hasChanges, onCancel, children, ...modal }: ModalProps & CloseGuard) {
  const close = useCloseGuard({ busy, hasChanges: () => Boolean(modal.open && hasChanges?.()) }, onCancel);
  return (
    <Modal
      centered
      destroyOnHidden
      focusable={LEAVE_FOCUS}
      mask={{ closable: false }}
      {...modal}
      onCancel={close}
      confirmLoading={busy}
      closable={!busy}
      keyboard={!busy}
      cancelButtonProps={{ ...modal.cancelButtonProps, disabled: busy }}
    >
      <RenderGuard fallback={<UnshownState />}>{children}</RenderGuard>
    </Modal>
  );
}
