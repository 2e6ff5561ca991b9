/*
 * Draws one order line as a tbody with two rows: a heading about the order and a body with a cell
 * for each column of the board. OrderRow finds the line by its index and hands the order and
 * callbacks to smaller components. Amounts of a line and of the whole order are kept apart, so an
 * order with several lines does not repeat its total on them. Shared state changes here through
 * the tick box, which edits the parent's list of order keys.
 */
import { Button, Checkbox } from "antd";
import { memo, type Dispatch, type SetStateAction } from "react";
import type { OrderRecord } from "../../../contracts/core/orders";
import type { OrderActions } from "../shared/order-actions";
import { PurchaseSummary, UpstreamSourceFacts } from "./order-board-purchase";
import { OrderDeadlines } from "./order-deadlines";
import { Fact, StatusBadge } from "../shared/order-fact";
import { money, stamp } from "../shared/order-format";
import { InlineRecipient } from "../fulfillment/order-inline-recipient";
import { OrderProduct } from "./order-product";
import { createdAt, keyOf, marketOf } from "../shared/order-records";
import { OrderRowMenu } from "./order-row-menu";

const NOT_RETURNED = "未返回";
const UNKNOWN_MODE = "履约方式未返回";
/**
 * Compared with the record's mode text exactly, so a change of wording here would switch off both
 * the seller-shipping caption and the direct way to tracking.
 */
const SELLER_SHIPS = "商家自发货";

interface Props extends OrderActions {
  order: OrderRecord;
  lineIndex: number;
  sequence: number;
  selected: boolean;
  setSelected: Dispatch<SetStateAction<string[]>>;
  loading: boolean;
  /**
   * Changes with the board's minute clock, which renders the row again in spite of memo.
   */
  now: number;
}

/** One line of an order. The lines of one order share its checkbox, and only the first carries its purchases. */
export const OrderRow = memo(function OrderRow(props: Props) {
  const { order, lineIndex, selected, loading, onPurchase } = props;
  // Undefined for an order that came without lines: the product facts are then left out and the
  // purchase summary gets an empty list, while the order-wide cells still render.
  const item = order.items?.[lineIndex];
  // The heading's colSpan of 7 is the tick box column plus the six titles in the board's HEADS,
  // and the body cells follow the same order, so a new column must be added in both places.
  return (
    <tbody className={selected ? "is-selected" : undefined}>
      <tr className="order-row-head">
        <td colSpan={7}>
          <RowHeading {...props} />
        </td>
      </tr>
      <tr className="order-row-body">
        <td />
        <td>
          {item && <LineFacts {...props} />}
          <InlineRecipient order={order} onFulfill={props.onFulfill} disabled={loading} />
        </td>
        <td>
          <OrderFacts order={order} lineIndex={lineIndex} />
        </td>
        <td>
          <PurchaseSummary order={order} items={item ? [item] : []} isOrderWide={lineIndex === 0} onEdit={onPurchase} />
        </td>
        <td>
          <Logistics {...props} />
        </td>
        <td>
          <span className="order-strong">{item?.warehouse_name || item?.warehouse_code || "仓库未返回"}</span>
          <span className="order-hint">{marketOf(order)}</span>
        </td>
        <td>
          <div className="order-row-actions">
            <Button size="small" onClick={() => props.onDetail(order)}>
              订单详情
            </Button>
            <OrderRowMenu {...props} />
          </div>
        </td>
      </tr>
    </tbody>
  );
});

const isMultiLine = (order: OrderRecord) => (order.items?.length ?? 0) > 1;

function RowHeading({ order, lineIndex, sequence, selected, setSelected, loading, now, ...actions }: Props) {
  const { order_no, store_name, payment_time, note } = order;
  const key = keyOf(order);
  // With several lines the heading adds a suffix to tell them apart: the second line of order A100
  // reads A100_2. The suffix is for display, so copying still yields A100.
  const multiLine = isMultiLine(order);
  // Works on the latest list instead of the selected prop, so quick clicks on several rows do not
  // undo one another. The Set keeps a key from being added twice, and unticking any line removes
  // the key for the whole order.
  const select = (checked: boolean) =>
    setSelected((keys) => (checked ? [...new Set([...keys, key])] : keys.filter((other) => other !== key)));

  return (
    <div className="order-row-heading">
      <Checkbox
        aria-label={`选择订单 ${order_no} · ${store_name}`}
        title={multiLine ? `选择整单，含 ${order.items?.length} 项商品` : undefined}
        checked={selected}
        disabled={loading}
        onChange={(event) => select(event.target.checked)}
      />
      <span className="order-sequence">{sequence}</span>
      <span className="order-platform" title="SHEIN">
        S
      </span>
      <strong>
        {marketOf(order)} · {store_name || "店铺信息未返回"}
      </strong>
      <span>
        订单：
        <button
          type="button"
          className="order-link"
          title={multiLine ? `原订单号：${order_no}` : undefined}
          onClick={() => actions.onDetail(order)}
        >
          {multiLine ? `${order_no}_${lineIndex + 1}` : order_no}
        </button>
        <button
          type="button"
          className="order-link is-quiet"
          title="复制订单号"
          aria-label={`复制订单号 ${order_no}`}
          onClick={() => actions.onCopy(order_no)}
        >
          复制
        </button>
      </span>
      <div className="order-times">
        <span>创建：{stamp(createdAt(order))}</span>
        {payment_time && <span>支付：{stamp(payment_time)}</span>}
        <OrderDeadlines order={order} now={now} />
      </div>
      <button type="button" className="order-link order-note" title={note || "添加本地备注"} onClick={() => actions.onNote([order])}>
        {note ? `备注：${note}` : "＋ 备注"}
      </button>
    </div>
  );
}

function LineFacts({ order, lineIndex, onPreview, onCopy }: Props) {
  // The assertions hold because OrderRow renders this component after finding an item at the same
  // index; another caller would have to check first.
  const item = order.items![lineIndex]!;
  const { order_item_price: price, order_item_price_currency: currency, order_item_price_cny: cny } = item;
  return (
    <>
      <OrderProduct item={item} onPreview={onPreview} />
      <div>
        <UpstreamSourceFacts source={item.upstream_source} onCopy={onCopy} />
        <Fact label="规格编码" value={item.sku_code} />
        {item.source_spu && <Fact label="商家 SPU" value={item.source_spu} />}
        <Fact label="商品单价" value={money(currency, price, cny, "平台未返回")} />
      </div>
      <span className="order-hint">{item.order_item_price_kind === "supply" ? "按订单单件供货价" : "按订单单件销售价"}</span>
    </>
  );
}

function OrderFacts({ order, lineIndex }: Pick<Props, "order" | "lineIndex">) {
  const { order_currency: currency } = order;
  const workspace = order.workspace ?? {};
  // Set for orders with several lines, where amount and income come from the line. With a single
  // line the order's own totals are used.
  const line = isMultiLine(order) ? order.items?.[lineIndex] : undefined;
  // The fee belongs to the whole order, so beside a line's amounts it gets the prefix 整单. The
  // check below relies on the same constant being passed to money as its fallback; different
  // wording in either place would put the prefix before a missing fee.
  const fee = money(currency, workspace.shipping_fee, workspace.shipping_fee_cny, NOT_RETURNED);
  return (
    <>
      <StatusBadge code={order.status_code} label={order.status_label} />
      <div>
        <Fact
          label="订单金额"
          value={
            line
              ? money(line.order_product_currency, line.order_product_amount, line.order_product_amount_cny, NOT_RETURNED)
              : money(currency, order.product_total_price, order.product_total_price_cny, NOT_RETURNED)
          }
        />
        <Fact label="买家运费" value={line && fee !== NOT_RETURNED ? `整单 ${fee}` : fee} />
        <Fact
          label="预计收入"
          value={
            line
              ? money(line.estimated_income_currency, line.estimated_income, line.estimated_income_cny, NOT_RETURNED)
              : money(currency, order.estimated_gross_income, order.estimated_gross_income_cny, NOT_RETURNED)
          }
        />
      </div>
      <span className="order-hint">原币金额以平台返回为准；人民币按设置汇率折算</span>
      <span className="order-hint">同步：{stamp(order.synced_at)}</span>
    </>
  );
}

function fulfillmentCaption(mode: string): string {
  // The second test matches by the start of the text, so whatever follows 仅支持自发货 does not matter.
  if (mode === SELLER_SHIPS || mode.startsWith("仅支持自发货")) return "SHEIN 自发货 · 填写物流";
  return mode === UNKNOWN_MODE ? "核对履约方式" : "SHEIN 发货";
}

function Logistics({ order, onFulfill, onCopy }: Props) {
  const { carrier = "", waybill_no = "", workspace } = order;
  const mode = workspace?.shipping_mode ?? "";
  // The carrier and waybill on the order itself stand in as a single package when the workspace
  // lists none; without a waybill number there is no package and the hint appears.
  const ownPackage = waybill_no ? [{ carrier, waybill_no }] : [];
  const packages = workspace?.packages?.length ? workspace.packages : ownPackage;
  // The main button opens tracking when the seller ships and the status code is 2; otherwise it
  // opens shipping. The last button leads to tracking in either case.
  const isReadyToTrack = mode === SELLER_SHIPS && order.status_code === "2";
  return (
    <>
      {isMultiLine(order) && <span className="order-hint">整单物流</span>}
      <strong className="order-strong">{mode === SELLER_SHIPS ? "SHEIN 自发货" : mode || UNKNOWN_MODE}</strong>
      <Button size="small" onClick={() => onFulfill(order, isReadyToTrack ? "tracking" : "shipping")}>
        {fulfillmentCaption(mode)}
      </Button>
      <button type="button" className="order-link" aria-label={`官方面单 ${order.order_no}`} onClick={() => onFulfill(order, "label")}>
        官方面单
      </button>
      {packages.map((entry, index) => (
        <div key={`${index}-${entry.waybill_no}`}>
          <Fact label="物流商" value={entry.carrier} />
          <Fact label="平台单号" value={entry.waybill_no} />
          {entry.waybill_no && (
            <button type="button" className="order-link is-quiet" onClick={() => onCopy(entry.waybill_no, "物流单号")}>
              复制单号
            </button>
          )}
        </div>
      ))}
      {packages.length === 0 && <span className="order-hint">平台暂未返回运单</span>}
      <button type="button" className="order-link" onClick={() => onFulfill(order, "tracking")}>
        填写 / 核对物流单号
      </button>
    </>
  );
}
