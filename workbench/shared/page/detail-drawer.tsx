import { Drawer, type DrawerProps } from "antd";

/** The drawer for one record: content in `detail-section` blocks, actions in the footer. */
export function DetailDrawer({ className, size = 720, ...drawer }: DrawerProps) {
  return (
    <Drawer
      destroyOnHidden
      {...drawer}
      size={size}
      className={`detail-drawer ${className ?? ""}`.trim()}
    />
  );
}
