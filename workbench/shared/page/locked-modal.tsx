import { Modal, type ModalProps } from "antd";

interface Props extends ModalProps {
  /** While true neither the mask, Escape, the close mark nor "取消" closes the dialog. */
  busy?: boolean;
}

/** The dialog for a piece of work: it cannot be lost by a stray click while it writes. */
export function LockedModal({ busy = false, ...modal }: Props) {
  return (
    <Modal
      centered
      destroyOnHidden
      {...modal}
      confirmLoading={busy}
      closable={!busy}
      keyboard={!busy}
      mask={modal.mask ?? { closable: !busy }}
      cancelButtonProps={{ ...modal.cancelButtonProps, disabled: busy }}
    />
  );
}
