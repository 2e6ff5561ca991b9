/*
 * Serves the routes by which consumer orders are shipped, from reading the recipient to sending
 * the shipment. Sending takes two calls: preview turns the user's wishes into a payload and stores
 * it as an attempt, and execute takes just that attempt's id with a confirmation. Placing a
 * shipment needs a quote call before the preview, because the channel and its price are looked up
 * in the quote stored then. Quotes, recipients and notes lie in collections of the core's store,
 * which is how one request finds what an earlier one left.
 */
import type { FulfillmentAction, RecipientRecord, ShippingQuote } from "../../../../contracts/core/order-fulfillment";
import type { OrderReference } from "../../../../contracts/core/orders";
import { ApiError, found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { csvName, csvText } from "../../formats/csv";
import { exchangeRatesOf, yuanOf } from "../../settings/exchange-rates";
import { createAttempts, DONE } from "../../orders/fulfillment-attempts";
import { requireOpen, ABNORMAL } from "../../orders/fulfillment-capability";
import { readFulfillmentOptions, type SelfShippingDraft, shippingNotesOf } from "../../orders/fulfillment-options";
import { findOrder, isAbnormal, orderId, type StoredOrder } from "../../orders/order-store";
import type { CoreRequest } from "../../router";
import { findStore, storeCommand } from "../../stores/credentials";

const BASE = "/api/shein/orders/fulfillment";
/**
 * One to seven digits and at most three decimals: "5.5" passes, while ".5", "-2", "1e3" and ""
 * don't. "0.000" passes too, so quote also compares the number with zero.
 */
const MEASURE = /^\d{1,7}(\.\d{1,3})?$/;
/**
 * The order of these pairs is the order of the columns: the export maps both its header and its
 * rows from this list, which keeps titles and values aligned.
 */
const RECIPIENT_FIELDS = [
  ["firstName", "名"], ["lastName", "姓"], ["phone", "电话"], ["email", "邮箱"], ["postCode", "邮编"], ["country", "国家"], ["province", "省州"],
  ["city", "城市"], ["district", "区县"], ["street", "街道"], ["addressExt", "补充地址"],
] as const;

interface QuoteRequest extends OrderReference {
  warehouse: string;
  length: string;
  width: string;
  height: string;
  weight: string;
}

interface PreviewRequest extends OrderReference, SelfShippingDraft {
  action: FulfillmentAction;
  package_nos: string[];
  quote_id: string;
}

/**
 * The id is the platform's preRequestId. The page gets it as quote_id and has to send it back to
 * place a shipment.
 */
interface StoredQuote {
  id: string;
  channels: ShippingQuote[];
}

/** Buyers change their address: a kept one counts for the order as it was when SHEIN gave it. */
interface KeptRecipient {
  id: string;
  recipient: RecipientRecord;
  order_state: string;
}

/**
 * Two states are compared as strings, so a change of either the update time or the region makes a
 * kept recipient stale. Other fields, such as the seller's note, don't count.
 */
const stateOf = ({ updated_at, recipient_region }: StoredOrder) => JSON.stringify([updated_at, recipient_region]);

/** Shipping of consumer orders. What an order allows is SHEIN's word; every write is prepared, confirmed and sent once. */
export function orderFulfillmentFamily(core: Core): Family {
  const notes = shippingNotesOf(core);
  const quotes = core.store.collection<StoredQuote>("shipping-quotes");
  const recipients = core.store.collection<KeptRecipient>("order-recipients");
  const attempts = createAttempts(core);

  // An abnormal order doesn't fail the request: it comes back with its error beside the others and
  // is left out of reviewed_count.
  function review(request: CoreRequest) {
    const items = (request.json<{ orders: OrderReference[] }>().orders ?? []).map((reference) => {
      const order = findOrder(core, reference);
      const error = isAbnormal(order) ? ABNORMAL : "";
      // The existing note is spread first so that a self-shipping draft saved earlier stays beside
      // the new mark.
      if (!error) notes.put({ ...notes.get(order.id), id: order.id, reviewed: true });
      return { credential_id: order.credential_id, order_no: order.order_no, ok: !error, error };
    });
    return { reviewed_count: items.filter((item) => item.ok).length, items };
  }

  async function readRecipient(order: StoredOrder, isFresh: boolean) {
    const kept = recipients.get(order.id);
    if (kept?.order_state === stateOf(order) && !isFresh) return { recipients: [kept.recipient], source: "local", message: "已读取本地保存的收件信息" };
    const recipient = await storeCommand<RecipientRecord>(core, findStore(core, order.credential_id), "read_order_address", { orderNo: order.order_no, handleType: 1 });
    // An answer without fields means that there is no recipient. It isn't stored, so it can't
    // overwrite one that was kept earlier.
    if (!Object.keys(recipient).length) return { recipients: [], source: "platform", message: "" };
    recipients.put({ id: order.id, recipient, order_state: stateOf(order) });
    return { recipients: [recipient], source: "platform", message: "已从平台读取收件信息" };
  }

  async function quote(request: CoreRequest) {
    const { warehouse, length = "", width = "", height = "", weight = "", ...reference } = request.json<QuoteRequest>();
    // Runs before the order is looked up and before the platform is asked. A missing measure has
    // become "" by now and is refused like a malformed one.
    if ([length, width, height, weight].some((value) => !MEASURE.test(value) || Number(value) <= 0)) refuse(422, "包裹尺寸和重量须为大于 0 的数字，最多三位小数");
    const order = findOrder(core, reference);
    const { preRequestId, channels } = await storeCommand<{ preRequestId: string; channels: ShippingQuote[] }>(core, findStore(core, order.credential_id), "quote_order_shipping", {
      orderNo: order.order_no,
      warehouseAddressCode: warehouse,
      packageSizeInfo: { packageLength: length, packageWidth: width, packageHeight: height, unit: "cm" },
      packageWeightInfo: { packageWeight: weight, unit: "g" },
    });
    // Kept as the platform gave it, without the yuan amounts, since describe converts the price
    // again at the rates of that moment.
    quotes.put({ id: preRequestId, channels });
    const rates = exchangeRatesOf(core.store).get();
    return { quote_id: preRequestId, channels: channels.map((channel) => ({ ...channel, performanceCostCny: yuanOf(channel.performanceCost, channel.currencyCode, rates) })) };
  }

  async function preview(request: CoreRequest) {
    const wishes = request.json<PreviewRequest>();
    const order = findOrder(core, wishes);
    const { action = "prepare" } = wishes;
    // Awaited before an attempt is prepared: if the action isn't open, the error leaves no attempt
    // behind.
    const { label_packages } = await requireOpen(core, findStore(core, order.credential_id), order.order_no, action);
    const { payload, display } = describe(order, action, wishes, label_packages[0]?.deliveryNo ?? "");
    const attempt = attempts.prepare(order, action, payload);
    return { attempt_id: attempt.id, order_no: order.order_no, action, label: DONE[action].replace("已", ""), display };
  }

  // Builds two things from the same wishes: the payload that will be sent, and the display that
  // the user sees before confirming. It sends nothing itself.
  function describe({ order_no: orderNo }: StoredOrder, action: FulfillmentAction, wishes: Partial<PreviewRequest>, deliveryNo: string) {
    const { carrier = "", channel = "", tracking = "", goods_ids = [], package_nos = [], quote_id = "" } = wishes;
    switch (action) {
      case "prepare":
        return { payload: { orderNo, handleType: 2 }, display: { carrier, tracking, goods_count: goods_ids.length } };
      case "switch":
        return { payload: { orderNo }, display: {} };
      case "label":
        // Chosen parcels win over the delivery number: two package_nos give a package_count of 2,
        // and deliveryNo is ignored. With neither of them the request is refused.
        return package_nos.length
          ? { payload: { orderNo, packageNo: package_nos }, display: { package_nos, package_count: package_nos.length } }
          : { payload: { deliveryNo: deliveryNo || refuse(422, "请至少选择一个官方面单包裹") }, display: { delivery_no: deliveryNo } };
      case "tracking": {
        if (!carrier || !tracking.trim() || !goods_ids.length) refuse(422, "请选择物流商和商品，并填写物流单号");
        // Each of the goods gets its own entry with the same tracking number. An empty channel
        // spreads to nothing, so expressChannelCode is left out instead of being sent empty.
        const infoList = goods_ids.map((goodsId) => ({
          goodsId, expressCode: tracking.trim(), expressIdCode: carrier, status: 2, ...(channel && { expressChannelCode: channel }),
        }));
        return { payload: { orderNo, infoList }, display: { carrier, tracking: tracking.trim(), goods_count: goods_ids.length } };
      }
      case "place": {
        // An unknown quote and a channel that the quote doesn't contain both end in undefined
        // here, and so in the same message.
        const offer = found(quotes.get(quote_id)?.channels.find((entry) => entry.expressChannelCode === channel), "物流报价已失效，请重新查询");
        // For display alone: the payload carries no price, just the channel and the quote's id.
        const cost_cny = yuanOf(offer.performanceCost, offer.currencyCode, exchangeRatesOf(core.store).get());
        return {
          payload: { expressChannelCode: channel, preRequestId: quote_id, packageInfoList: [{ orderNo }] },
          display: { carrier: offer.expressShortName, cost: offer.performanceCost, currency: offer.currencyCode, cost_cny },
        };
      }
    }
  }

  async function exportAddresses(request: CoreRequest) {
    const references = request.json<{ orders: OrderReference[] }>().orders ?? [];
    if (!references.length || references.length > 20) refuse(422, "一次可导出 1 至 20 个订单的收件信息");
    const rows: unknown[][] = [];
    const failed: OrderReference[] = [];
    for (const reference of references) {
      // Stands outside the catch below: an error from findOrder ends the whole export, while an
      // ApiError from reading the address just moves the order to failed.
      const order = findOrder(core, reference);
      // What goes to a carrier follows the buyer's last change.
      const { recipients: [recipient] } = await readRecipient(order, true).catch((error: unknown) => {
        if (error instanceof ApiError) return { recipients: [] };
        throw error;
      });
      // No recipient at this point means either a refused reading or an empty answer. Both are
      // listed in failed, so each reference ends up in one of the two lists.
      if (recipient) rows.push([order.order_no, ...RECIPIENT_FIELDS.map(([field]) => recipient[field])]);
      else failed.push({ credential_id: order.credential_id, order_no: order.order_no });
    }
    const csv = csvText([["订单号", ...RECIPIENT_FIELDS.map(([, title]) => title)], ...rows], "carrier");
    return { csv, filename: csvName(core, "收件信息"), order_count: rows.length, row_count: rows.length, failed };
  }

  const options = (request: CoreRequest) => readFulfillmentOptions(core, request.json<OrderReference>());
  const attemptId = (request: CoreRequest) => request.json<{ attempt_id: string }>().attempt_id ?? "";

  return {
    routes: {
      [`POST ${BASE}/review`]: review,
      [`POST ${BASE}/options`]: options,
      [`POST ${BASE}/label-options`]: options,
      [`POST ${BASE}/address`]: (request) => {
        // force_refresh is taken out first, so that findOrder gets the reference alone.
        const { force_refresh = false, ...reference } = request.json<OrderReference & { force_refresh: boolean }>();
        return readRecipient(findOrder(core, reference), force_refresh);
      },
      [`POST ${BASE}/quote`]: quote,
      [`POST ${BASE}/preview`]: preview,
      [`POST ${BASE}/self-draft`]: (request) => {
        const { carrier = "", channel = "", tracking = "", goods_ids = [], ...reference } = request.json<OrderReference & SelfShippingDraft>();
        const id = orderId(findOrder(core, reference));
        // The draft is replaced as a whole, with blanks for fields that weren't sent, while the
        // reviewed mark is carried over.
        notes.put({ ...notes.get(id), id, self_draft: { carrier, channel, tracking, goods_ids } });
        return { message: "填写内容已保存到本机，尚未发货" };
      },
      [`POST ${BASE}/execute`]: (request) => {
        // Compared strictly with true, so that "true" or 1 doesn't count as a confirmation.
        if (request.json<{ confirmed: boolean }>().confirmed !== true) refuse(422, "请先确认提交");
        return attempts.execute(attemptId(request));
      },
      // Asks for no confirmation, unlike execute.
      [`POST ${BASE}/check`]: (request) => attempts.check(attemptId(request)),
      [`POST ${BASE}/address-export`]: exportAddresses,
    },
  };
}
