/*
 * Shows the summary that came back with the preview and asks for the final confirmation.
 * Everything displayed comes from that summary and not from the form, so the seller checks what
 * the preview actually holds. The create button stays closed until the box is ticked.
 */
import { Button, Checkbox } from "antd";
import type { FullManagedDeliveryPreview } from "../../../contracts/core/full-managed";
import { PreviewQuantities } from "./delivery-quantities";
import type { Delivery } from "./use-delivery";

/** The last look before the delivery order is created. */
export function DeliveryPreview({ delivery, preview }: { delivery: Delivery; preview: FullManagedDeliveryPreview }) {
  // The tick is kept in the draft and not in this component, so the delivery state can withdraw
  // it. While busy, both the box and the button are closed, which keeps a second click from
  // confirming again.
  const { busy, draft } = delivery;
  const { summary, warnings } = preview;
  return (
    <section className="delivery-section is-preview" aria-label="发货预览">
      <h3>确认本次发货</h3>
      <p>
        采购单：{summary.orderNo} · 第 {summary.batchNumber ?? 1} 批 · {summary.quantity} 件 · {summary.packageNumber} 个包裹
      </p>
      <p>
        商家仓库：{summary.senderWarehouse} · 快递：{summary.carrier} · 运单：{summary.trackingNumber}
      </p>
      <p>
        平台收货仓：{summary.receiver.subWarehouseName} · {summary.receiver.warehouseAddress}
      </p>
      <p>预约取件：{summary.reserveParcelTime}（北京时间）</p>
      <PreviewQuantities items={summary.items} />
      {warnings.map((warning) => (
        <p key={warning} className="order-warning">
          {warning}
        </p>
      ))}
      <div className="delivery-actions">
        <Checkbox checked={draft.isConfirmed} disabled={busy} onChange={({ target }) => delivery.setConfirmed(target.checked)}>
          我已核对数量、包裹、地址和运单，确认创建发货单
        </Checkbox>
        <Button type="primary" disabled={busy || !draft.isConfirmed} onClick={() => void delivery.confirm()}>
          {busy ? "提交处理中…" : "确认创建发货单"}
        </Button>
      </div>
    </section>
  );
}
