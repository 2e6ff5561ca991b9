import { Drawer, type DrawerProps } from "antd";
import { memo, type ReactNode } from "react";
import { LEAVE_FOCUS } from "./dialog-keys";
import { RenderGuard } from "./render-guard";
import { UnshownState } from "./state-view";
import { useCloseGuard, type CloseGuard } from "./use-close-guard";

/** The drawer for one record: content in `detail-section` blocks, actions in the footer. */
export function DetailDrawer({ className, size = 720, busy = false, hasChanges, onClose, children, ...drawer }: DrawerProps & CloseGuard) {
  const close = useCloseGuard({ busy, hasChanges: () => Boolean(drawer.open && hasChanges?.()) }, onClose);
  return (
    <Drawer
      destroyOnHidden
      focusable={LEAVE_FOCUS}
      {...drawer}
      {...(busy && { closable: false })}
      onClose={close}
      size={size}
      className={`detail-drawer ${className ?? ""}`.trim()}
    >
      <DrawerContent open={drawer.open}>
        <RenderGuard fallback={<UnshownState />}>{children}</RenderGuard>
      </DrawerContent>
    </Drawer>
  );
}

/** Stays as it was while the drawer slides away, though its record may be gone already. */
const DrawerContent = memo(
  ({ children }: { open: boolean | undefined; children: ReactNode }) => children,
  (_shown, next) => !next.open,
);
