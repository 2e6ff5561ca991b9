import { Alert, Button } from "antd";

/** Orders changed in the background, but the list was left as it is. */
export function OrderUpdateBanner({ canRefresh, onRefresh }: { canRefresh: boolean; onRefresh: () => void }) {
  return (
    <Alert
      className="order-update"
      type="info"
      role="status"
      showIcon
      title="后台订单同步已更新，不会打断当前选择或编辑。"
      action={
        <Button size="small" type="primary" disabled={!canRefresh} onClick={onRefresh}>
          刷新订单列表
        </Button>
      }
    />
  );
}
