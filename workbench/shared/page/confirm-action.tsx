import { App } from "antd";
import { useState, type ReactNode } from "react";
import { isOutcomeUnknown } from "../../core-api/client";
import { errorMessageOr } from "../requests/error-message";
import { LockedModal } from "./locked-modal";

interface Props {
  title: ReactNode;
  children: ReactNode;
  /** What the button says that does it. */
  confirm: string;
  action: () => Promise<void>;
  /** Told when the failure has no words of its own. */
  failure: string;
  onClose: () => void;
}

/** Asks before something that cannot be taken back. It stays open after a failure, for another try. */
export function ConfirmAction({ title, children, confirm, action, failure, onClose }: Props) {
  const { message } = App.useApp();
  const [busy, setBusy] = useState(false);

  const run = async () => {
    setBusy(true);
    try {
      await action();
    } catch (error) {
      message.error(errorMessageOr(error, failure));
      if (isOutcomeUnknown(error)) onClose(); // The list behind says what became of it.
    } finally {
      setBusy(false);
    }
  };

  return (
    <LockedModal
      open
      width={440}
      title={title}
      okText={confirm}
      cancelText="取消"
      okButtonProps={{ danger: true }}
      busy={busy}
      onOk={() => void run()}
      onCancel={onClose}
    >
      {children}
    </LockedModal>
  );
}
