/*
 * Makes the consumer orders of a sample store out of a fixed table of cases. Each case gives the
 * route, status, age and products; the store adds its market and the digits of the order number,
 * and the product table adds titles, prices and pictures. The order lines are built first, because
 * the totals of the record are summed from them. Times are counted from the now that the caller
 * passes in, so the same store and the same now give the same orders.
 */
import type { FulfillmentRoute, RecipientRecord } from "../../contracts/core/order-fulfillment";
import type { OrderItem, OrderRecord } from "../../contracts/core/orders";
import { COLOURS } from "./pictures/colours";
import { sampleCode, SAMPLE_PRODUCTS, SIZES } from "./product-table";
import { beijingText } from "./beijing-time";
import { sheinPictureAddress } from "./source-pictures";
import type { SampleStore } from "./sample-stores";

/** An order as SHEIN knows it: without the store record, notes and purchases that the Core adds. */
export type SheinOrder = Omit<OrderRecord, "credential_id" | "store_name" | "purchases" | "note" | "note_version" | "note_updated_at" | "synced_at">;

/**
 * The record goes with the facts that it does not itself carry in full: it names only the
 * recipient's region, while the whole address stands beside it and may be null.
 */
export interface SampleOrder {
  record: SheinOrder;
  route: FulfillmentRoute;
  recipient: RecipientRecord | null;
  /** Packages to which the platform has assigned a carrier. */
  packageNos: string[];
}

/**
 * A row states only what sets the case apart; sampleOrder derives the rest.
 */
interface OrderCase {
  /** The last digits of the order number. */
  ending: string;
  route: FulfillmentRoute;
  /**
   * A key of ORDER_STATUS_LABELS. It also decides whether the order has a parcel, a print time and
   * a collection time.
   */
  status: string;
  /** Places in the product table, one per order line. */
  products: number[];
  /**
   * The order's age at now. A dispatched case must be older than 24 hours and a collected one
   * older than 36, or those times would lie in the future.
   */
  hoursAgo: number;
  /**
   * Counts only for platform_assigned, where leaving it out means one package. The other routes
   * get an empty list of package numbers.
   */
  packages?: number;
  /**
   * Empties the recipient of the order, while the region in its record stays filled.
   */
  withoutRecipient?: true;
}

/**
 * A code that has no entry here is shown as it stands.
 */
export const ORDER_STATUS_LABELS: Record<string, string> = {
  "1": "待处理", "2": "待发货", "3": "待 SHEIN 发货", "4": "已发货", "5": "已签收", "6": "平台售后", "7": "待揽收", "8": "已取消", "9": "异常",
};

// Each way of fulfilment in each state that offers an action of its own; endings 06 and 08 are refused and lost writes.
const ORDER_CASES: OrderCase[] = [
  { ending: "11", route: "self_shipping", status: "1", products: [0], hoursAgo: 3 },
  { ending: "12", route: "platform_assigned", status: "1", products: [3, 5], hoursAgo: 5, packages: 2 },
  { ending: "13", route: "platform_online", status: "1", products: [7], hoursAgo: 8 },
  { ending: "08", route: "self_shipping", status: "1", products: [1], hoursAgo: 11 },
  { ending: "06", route: "self_shipping", status: "1", products: [10], hoursAgo: 14 },
  { ending: "14", route: "unconfirmed", status: "1", products: [11], hoursAgo: 18 },
  { ending: "15", route: "self_shipping", status: "2", products: [2, 6], hoursAgo: 22 },
  { ending: "16", route: "platform_online", status: "2", products: [4], hoursAgo: 26 },
  { ending: "17", route: "self_shipping", status: "2", products: [8], hoursAgo: 30, withoutRecipient: true },
  { ending: "18", route: "platform_assigned", status: "3", products: [9], hoursAgo: 40 },
  { ending: "19", route: "self_shipping", status: "7", products: [12], hoursAgo: 52 },
  { ending: "20", route: "platform_assigned", status: "7", products: [13], hoursAgo: 60 },
  { ending: "21", route: "self_shipping", status: "4", products: [14], hoursAgo: 96 },
  { ending: "22", route: "platform_online", status: "4", products: [0, 11], hoursAgo: 120 },
  { ending: "23", route: "self_shipping", status: "5", products: [3], hoursAgo: 240 },
  { ending: "24", route: "platform_assigned", status: "5", products: [5], hoursAgo: 300 },
  { ending: "25", route: "self_shipping", status: "6", products: [6], hoursAgo: 330 },
  { ending: "26", route: "self_shipping", status: "8", products: [10], hoursAgo: 400 },
  { ending: "27", route: "platform_online", status: "9", products: [7], hoursAgo: 420 },
];

/**
 * The place matters: the first two take turns in the other markets, and the third is reserved for
 * MX.
 */
const RECIPIENTS: RecipientRecord[] = [
  { firstName: "Olivia", lastName: "Carter", phone: "+1 555 0134", email: "olivia.carter@example.com", postCode: "97205", country: "United States", province: "Oregon", city: "Portland", street: "118 Maple Court", addressExt: "Apt 4" },
  { firstName: "Ethan", lastName: "Brooks", phone: "+1 555 0178", postCode: "78704", country: "United States", province: "Texas", city: "Austin", street: "2207 Willow Lane" },
  { firstName: "Lucía", lastName: "Ramos Vega", phone: "+52 55 5555 0142", postCode: "44100", country: "México", province: "Jalisco", city: "Guadalajara", district: "Centro", street: "Calle Jacaranda 45" },
];

/**
 * The rate is the number of currency units to one US dollar, because the product table is priced
 * in dollars. A site code without an entry is treated as US, so that entry must stay.
 */
const MARKETS: Record<string, { currency: string; rate: number }> = { US: { currency: "USD", rate: 1 }, MX: { currency: "MXN", rate: 18 }, CA: { currency: "CAD", rate: 1.4 }, NZ: { currency: "NZD", rate: 1.7 } };

/** The consumer orders of a store. A full-managed store has none: SHEIN itself sells there. */
export function sampleOrders(store: SampleStore, now: number): SampleOrder[] {
  if (store.businessMode === "FULL_MANAGED") return [];
  // The place of a case goes into its order number and waybill number and picks the recipient, so
  // new cases belong at the end.
  return ORDER_CASES.map((orderCase, index) => sampleOrder(orderCase, index, store, now));
}

function sampleOrder(orderCase: OrderCase, index: number, store: SampleStore, now: number): SampleOrder {
  const { ending, route, status, products, hoursAgo, packages = 1, withoutRecipient } = orderCase;
  const { currency, rate } = MARKETS[store.siteCode] ?? MARKETS.US!;
  // Store 7100001 with the first case gives GSO0001N1011: four digits of the store, the place plus
  // 10, and the ending. Adding 10 keeps the place at two digits for up to 90 cases, and orderItem
  // cuts the number up by these fixed positions.
  const order_no = `GSO${store.externalStoreId.slice(-4)}N${String(index + 10)}${ending}`;
  const recipient = RECIPIENTS[store.siteCode === "MX" ? 2 : index % 2]!;
  // Takes hours after the order was made, not hours before now. For an order 3 hours old, at(0) is
  // three hours ago and at(48) is a deadline 45 hours ahead.
  const at = (hours: number) => beijingText(now - (hoursAgo - hours) * 3_600_000);
  const items = products.map((product, line) => orderItem(order_no, product, line, currency, rate));
  // Sums the amounts as already rounded on the lines, so the total agrees with what the lines
  // show. Case 12 in US dollars is 21.99 plus 35.70, which is 57.69, and 82% of that gives an
  // income of 47.31.
  const total = items.reduce((sum, item) => sum + Number(item.order_product_amount), 0);
  // Status 7 counts as dispatched but not as collected, so it has a waybill and a dispatch time
  // while its collection time stays empty.
  const isDispatched = ["4", "5", "6", "7"].includes(status);
  // The store number, ending and place together keep waybill numbers apart between stores and
  // cases. An undispatched order gets an empty list, which leaves its carrier and waybill texts
  // empty too.
  const shipped = isDispatched ? [{ carrier: route === "self_shipping" ? "USPS" : "SpeedX", waybill_no: `94${store.externalStoreId}${ending}0${index}` }] : [];
  return {
    route,
    recipient: withoutRecipient ? null : recipient,
    packageNos: route === "platform_assigned" ? Array.from({ length: packages }, (_, number) => `PK${order_no.slice(3)}-${number + 1}`) : [],
    record: {
      order_no,
      market_code: store.siteCode,
      sales_site: store.siteCode,
      status_code: status,
      status_label: ORDER_STATUS_LABELS[status] ?? status,
      order_create_time: at(0),
      payment_time: at(0.2),
      request_delivery_time: at(72),
      order_currency: currency,
      product_total_price: total.toFixed(2),
      estimated_gross_income: (total * 0.82).toFixed(2),
      carrier: shipped[0]?.carrier ?? "",
      waybill_no: shipped[0]?.waybill_no ?? "",
      packages: shipped,
      recipient_region: { country: recipient.country ?? "", province: recipient.province ?? "", city: recipient.city ?? "" },
      workspace: {
        print_deadline: at(48),
        printed_at: isDispatched && route !== "self_shipping" ? at(20) : "",
        dispatched_at: isDispatched ? at(24) : "",
        handover_deadline: at(72),
        collected_at: ["4", "5", "6"].includes(status) ? at(36) : "",
        sign_deadline: at(360),
        shipping_mode: { self_shipping: "商家自发货", platform_assigned: "平台分配物流", platform_online: "平台合作物流", unconfirmed: "履约方式未返回" }[route],
        shipping_fee: (2.99 * rate).toFixed(2),
        packages: shipped,
      },
      items,
    },
  };
}

/**
 * The order number and the line number go into goods_id, so the same product in two orders or on
 * two lines has different ids, while its SKU and codes stay the same.
 */
function orderItem(orderNo: string, productIndex: number, line: number, currency: string, rate: number): OrderItem {
  const sample = SAMPLE_PRODUCTS[productIndex % SAMPLE_PRODUCTS.length]!;
  const colour = sample.colours[0]!;
  // Rounded before it is multiplied, so that price times quantity gives exactly the amount shown.
  // At a rate of 1.7, 9.29 becomes 15.79 and two pieces cost 31.58, not 31.59.
  const price = (sample.price * rate).toFixed(2);
  // Runs through 1, 2 and 3 with the place in the table, so product 5 is ordered three times.
  const quantity = (productIndex % 3) + 1;
  // The same number as in sampleCode, so an order line can be matched to its product: place 3
  // gives I2510041, g251004 and SWEATER-1004.
  const code = String(1001 + productIndex);
  return {
    goods_id: `6${orderNo.slice(3, 7)}${orderNo.slice(-4)}${productIndex + 10}${line + 1}`,
    sku_code: `I25${code}1`,
    seller_sku: sampleCode(productIndex),
    source_spu: "",
    spu_name: `g25${code}`,
    skc: `g25${code}1`,
    display_title: sample.title,
    attribute_text: `${COLOURS[colour].name} / ${SIZES[sample.shape][0] ?? "均码"}`,
    quantity,
    image_url: sheinPictureAddress({ shape: sample.shape, colour, pattern: sample.pattern, view: "front" }),
    warehouse_name: "义乌自有仓",
    warehouse_code: "WH-YW-01",
    order_item_price: price,
    order_item_price_currency: currency,
    order_item_price_kind: "sale",
    order_product_amount: (Number(price) * quantity).toFixed(2),
    order_product_currency: currency,
    estimated_income: (Number(price) * quantity * 0.82).toFixed(2),
    estimated_income_currency: currency,
  };
}
