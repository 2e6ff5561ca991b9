/*
 * Shows one order in full in a dialog, driven by the detail object passed in, which holds the open
 * flag, the loading and error state and the record. OrderDetailDialog handles those states and the
 * footer, Record lays out the sections, and LinePrices adds the prices of a single product line.
 * These components keep no state of their own: retry and close come from detail, while copying,
 * notes, purchases and shipping go through the order actions.
 */
import { Button, Modal } from "antd";
import type { OrderItem, OrderRecord } from "../../../contracts/core/orders";
import { LEAVE_FOCUS } from "../../shared/page/dialog-keys";
import { RenderGuard } from "../../shared/page/render-guard";
import { ErrorState, LoadingState, UnshownState } from "../../shared/page/state-view";
import type { OrderActions } from "../shared/order-actions";
import { Fact, StatusBadge } from "../shared/order-fact";
import { money, stamp } from "../shared/order-format";
import { InlineRecipient } from "../fulfillment/order-inline-recipient";
import { OrderProduct } from "./order-product";
import { createdAt, marketOf } from "../shared/order-records";
import type { OrderDetail } from "./use-order-detail";
import "./order-board.css";

/**
 * The action that opens details is left out, because this dialog is where it leads.
 */
type Props = Omit<OrderActions, "onDetail"> & { detail: OrderDetail };

export function OrderDetailDialog({ detail, ...actions }: Props) {
  const { isOpen, loading, record, error, close } = detail;
  // Loading, error and record are tested separately and can appear together. An error with no
  // record offers a retry; an error beside a record becomes a line above it, so what was already
  // read remains visible. The footer's copy and note buttons act on the record, hence they are
  // absent until there is one.
  return (
    <Modal
      title="订单详情"
      width={900}
      open={isOpen}
      onCancel={close}
      destroyOnHidden
      focusable={LEAVE_FOCUS}
      className="order-dialog"
      footer={
        <>
          <Button onClick={close}>关闭</Button>
          {record && <Button onClick={() => actions.onCopy(record.order_no)}>复制订单号</Button>}
          {record && (
            <Button type="primary" onClick={() => actions.onNote([record])}>
              编辑本地备注
            </Button>
          )}
        </>
      }
    >
      {loading && <LoadingState text="正在读取详情…" />}
      {error && !record && <ErrorState message={error} onRetry={detail.retry} />}
      {error && record && (
        <p className="order-problem" role="alert">
          {error}
        </p>
      )}
      {record && (
        <RenderGuard fallback={<UnshownState />}>
          <Record order={record} {...actions} />
        </RenderGuard>
      )}
    </Modal>
  );
}

function Record({ order, ...actions }: Omit<Props, "detail"> & { order: OrderRecord }) {
  const { order_currency: currency, note, note_updated_at } = order;
  // The list may be absent from a record; an empty array lets the count and the map call below run
  // unchanged, giving 商品明细（0）.
  const items = order.items ?? [];
  const packages = order.packages ?? [];
  // Joins whichever region parts are present, in the order the object holds them; with none, the
  // section shows a hint to expand the recipient below.
  const region = Object.values(order.recipient_region ?? {}).filter(Boolean).join(" / ");
  // The index in the keys of both lists keeps them unique when two lines share a goods ID or two
  // packages share a waybill number.
  return (
    <>
      <header className="order-detail-heading">
        <div>
          <h3>{order.order_no}</h3>
          <span className="order-hint">
            {order.store_name || "—"} · {marketOf(order)}
          </span>
        </div>
        <StatusBadge code={order.status_code} label={order.status_label} />
      </header>
      <div className="order-detail-facts">
        <Fact label="订单金额" value={money(currency, order.product_total_price, order.product_total_price_cny)} />
        <Fact label="预计收入" value={money(currency, order.estimated_gross_income, order.estimated_gross_income_cny)} />
        <Fact label="创建时间" value={stamp(createdAt(order))} />
        <Fact label="支付时间" value={stamp(order.payment_time)} />
        <Fact label="要求发货" value={stamp(order.request_delivery_time)} />
        <Fact label="最后同步" value={stamp(order.synced_at)} />
      </div>

      <section className="detail-section">
        <h3>商品明细（{items.length}）</h3>
        {items.map((item, index) => (
          <div key={`${index}-${item.goods_id}`} className="order-detail-line">
            <OrderProduct item={item} onPreview={actions.onPreview} />
            <LinePrices item={item} />
          </div>
        ))}
      </section>

      <section className="detail-section">
        <h3>物流信息</h3>
        {packages.map(({ carrier, waybill_no }, index) => (
          <p key={`${index}-${waybill_no}`}>
            {carrier || "物流商未返回"} · {waybill_no || "暂无运单号"}
          </p>
        ))}
        {packages.length === 0 && <p className="order-hint">暂无包裹物流信息</p>}
      </section>

      <section className="detail-section">
        <h3>收件信息</h3>
        <p className="order-hint">{region || "点击下方展开，仅只读查询 SHEIN 允许返回的收件信息。"}</p>
        <InlineRecipient order={order} onFulfill={actions.onFulfill} />
        <div className="order-action-line">
          <Button onClick={() => actions.onFulfill(order, "shipping")}>收件 / 发货</Button>
          <Button onClick={() => actions.onPurchase(order)}>采购记录</Button>
        </div>
      </section>

      <section className="detail-section">
        <h3>本地备注</h3>
        <p className="order-detail-note">{note || "暂无备注"}</p>
        {note_updated_at && <span className="order-hint">更新于 {stamp(note_updated_at)}</span>}
      </section>
      <p className="order-hint">时间均为北京时间。备注保存在本机；本地关联商品图用于核对商品。</p>
    </>
  );
}

function LinePrices({ item }: { item: OrderItem }) {
  const { publication_reference: reference } = item;
  const price = money(item.order_item_price_currency, item.order_item_price, item.order_item_price_cny, "平台未返回");
  // The reference price is left out when it is missing. The ternary returns null because React
  // would print a falsy number such as 0 if && were used.
  return (
    <div className="order-detail-prices">
      <span>
        商品单价（{item.order_item_price_kind === "supply" ? "订单供货价" : "订单销售价"}）：{price}
      </span>
      {reference?.source_price ? (
        <span>采集参考价：{money(reference.source_currency, reference.source_price, reference.source_price_cny)}</span>
      ) : null}
      <span>仓库：{item.warehouse_name || "—"}</span>
    </div>
  );
}
