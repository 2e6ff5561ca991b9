import { Modal } from "antd";
import type { ReactNode } from "react";
import { RenderGuard } from "./render-guard";
import { UnshownState } from "./state-view";

/** Around a whole dialog: what it is put together from lies outside its own guard, and would take the page along. */
export function DialogGuard({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  const unshown = (
    <Modal open footer={null} onCancel={onClose}>
      <UnshownState />
    </Modal>
  );
  return <RenderGuard fallback={unshown}>{children}</RenderGuard>;
}
