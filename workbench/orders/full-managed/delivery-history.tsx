/*
 * Lets the seller look up the earlier batches of a purchase order and open one of them again. The
 * order number and the loaded history live in the draft held by the delivery object; this
 * component only shows them and passes clicks on. A search fills the table, and the button below
 * it asks for older batches as long as hasMore is set.
 */
import { Button } from "antd";
import { DataTable } from "../../shared/page/data-table";
import { EmptyState } from "../../shared/page/state-view";
import { CodeField } from "../../shared/fields/typed-fields";
import { ATTEMPT_STATES } from "./delivery-receipt";
import { Field } from "../shared/labelled-field";
import type { Delivery } from "./use-delivery";

export function DeliveryHistory({ delivery }: { delivery: Delivery }) {
  const { draft, busy } = delivery;
  // No table appears until a history is loaded; the empty state is for a loaded one without items.
  // Its cells fall back only on null or undefined, so a remaining quantity of 0 is shown as 0,
  // while a missing batch number counts as batch 1.
  const { historyOrder, history } = draft;
  return (
    <section className="delivery-section" aria-label="采购单批次历史">
      <h3>采购单批次历史</h3>
      <p className="order-hint">显示本账号在本店通过ERP创建的预览和发货记录。</p>
      <div className="delivery-search">
        <Field caption="历史采购单号">
          <CodeField aria-label="历史采购单号" value={historyOrder} disabled={busy} onChange={delivery.editHistoryOrder} />
        </Field>
        <Button disabled={busy || !historyOrder} onClick={() => void delivery.readHistory()}>
          查询批次历史
        </Button>
      </div>
      {history && (
        <DataTable
          size="small"
          pagination={false}
          rowKey="attemptId"
          scroll={{ x: "max-content" }}
          empty={<EmptyState title="暂无ERP批次记录" />}
          dataSource={history.items}
          columns={[
            { title: "批次", render: (_, row) => row.batchNumber ?? 1 },
            { title: "状态", render: (_, row) => ATTEMPT_STATES[row.status] ?? "待核对" },
            { title: "本批数量", render: (_, row) => row.quantity ?? "未知" },
            { title: "剩余数量", render: (_, row) => row.remainingAfter ?? "未知" },
            { title: "发货单号", render: (_, row) => row.deliveryCode ?? "—" },
            {
              title: "操作",
              // The row's own id is passed along, so the lookup does not depend on what stands in
              // the attempt id field.
              render: (_, row) => (
                <Button size="small" disabled={busy} onClick={() => void delivery.queryAttempt(row.attemptId)}>
                  查看此批
                </Button>
              ),
            },
          ]}
        />
      )}
      {history?.hasMore && (
        <Button disabled={busy} onClick={() => void delivery.readHistory(true)}>
          加载更早批次
        </Button>
      )}
    </section>
  );
}
