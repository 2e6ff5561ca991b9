/*
 * Runs the creation of a delivery order as a sequence: read the options, fill in the form, ask for
 * a preview, confirm it, and look up the outcome if no clear answer came. Everything about the
 * current delivery sits in one draft, and any edit to the order, form or quantities removes the
 * preview and its confirmation. The attempt id is kept outside the draft and remembered per store,
 * so an outcome can still be looked up after a new draft or a later visit. While the receipt locks
 * the draft, options cannot be read again.
 */
import { useState } from "react";
import { safeHttpsLink } from "../../../contracts/checks/web-address";
import type {
  FullManagedDeliveryHistory,
  FullManagedDeliveryOptions,
  FullManagedDeliveryPreview,
  FullManagedDeliveryReceipt,
} from "../../../contracts/core/full-managed";
import { fullManagedDeliveries } from "./full-managed-api";
import { isOutcomeUnknown } from "../../core-api/client";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { allRemaining, type BatchQuantities, deliveryInput, type DeliveryForm, EMPTY_FORM } from "./delivery-form";
import {
  assertHistory,
  assertPreview,
  assertReceipt,
  isAttemptId,
  locksDraft,
  rememberAttempt,
  rememberedAttempt,
  unknownReceipt,
  withOlder,
  withReceipt,
} from "./delivery-receipt";
import { onlyNumber } from "./procurement-query";

interface Draft {
  orderNo: string;
  options?: FullManagedDeliveryOptions | undefined;
  form: DeliveryForm;
  /** Typed by the seller; the other lines take all that remains. */
  quantities: BatchQuantities;
  /** Set while a further batch of the same order is prepared. */
  previousAttemptId: string;
  preview?: FullManagedDeliveryPreview | undefined;
  isConfirmed: boolean;
  receipt?: FullManagedDeliveryReceipt | undefined;
  labelUrl: string;
  historyOrder: string;
  history?: FullManagedDeliveryHistory | undefined;
}

const EMPTY_DRAFT: Draft = {
  orderNo: "", form: EMPTY_FORM, quantities: {}, previousAttemptId: "", isConfirmed: false, labelUrl: "", historyOrder: "",
};

/** What an edit makes untrue. */
const UNCHECKED = { preview: undefined, isConfirmed: false, labelUrl: "" };

/** The delivery order of one purchase order: nothing is created that the seller has not seen, and nothing twice. */
export function useDelivery(credentialId: string) {
  const core = fullManagedDeliveries(credentialId);
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const [attemptId, setAttemptId] = useState(() => rememberedAttempt(credentialId));
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();
  // Merges into the latest draft and not the one this render saw, so several changes within one
  // operation add up.
  const change = (changes: Partial<Draft>) => setDraft((previous) => ({ ...previous, ...changes }));
  const locked = locksDraft(draft.receipt);
  // Typed quantities are spread last and win. If 5 of A remain and "3" was typed, A is "3";
  // untouched lines keep what allRemaining gives. A cleared field holds "" and does not fall back
  // to the remainder.
  const quantities = { ...(draft.options && allRemaining(draft.options)), ...draft.quantities };

  // Common frame of all requests: it does nothing without a store, clears the old error and turns
  // a thrown error into a message. Operations must ask isCurrent after each await, so that an
  // outdated answer changes neither the draft nor the error.
  const task = (operation: (isCurrent: () => boolean) => Promise<void>) =>
    run(async (isCurrent) => {
      if (!credentialId) return;
      setError("");
      try {
        await operation(isCurrent);
      } catch (cause) {
        if (isCurrent()) setError(errorMessageOr(cause, "发货服务暂不可用"));
      }
    });

  function holdAttempt(id: string) {
    setAttemptId(id);
    rememberAttempt(credentialId, id);
  }

  // Takes an unchecked reply, and assertReceipt throws before anything is stored. Storing a
  // receipt also clears the preview, so the same one cannot be confirmed again, and updates a
  // history that is already loaded.
  function acceptReceipt(reply: Partial<FullManagedDeliveryReceipt>) {
    assertReceipt(reply);
    setDraft((previous) => ({ ...previous, ...UNCHECKED, receipt: reply, history: previous.history && withReceipt(previous.history, reply) }));
    holdAttempt(reply.attemptId);
  }

  const readOptions = (addressId = "") =>
    task(async (isCurrent) => {
      if (locked) return;
      const orderNo = onlyNumber(draft.orderNo);
      // The chosen warehouse and carrier came from the lists about to be replaced, so they are
      // blanked. The other entries and the typed quantities stay.
      const form = { ...draft.form, addressId, supplierWarehouseId: "", expressId: "" };
      // The old options go before the request is sent. If it fails, no form is left that belongs
      // to another address or order.
      change({ ...UNCHECKED, options: undefined, form });
      const options = await core.options(orderNo, addressId ? Number(addressId) : undefined);
      if (!isCurrent()) return;
      const { order, basic } = options;
      // The optional chaining lets incomplete answers get this far: a missing list becomes
      // undefined, fails Array.isArray and leads to the error below instead of a crash while
      // rendering.
      const lists = [order?.orderExtends, basic?.addressList, basic?.supplierWarehouseList, basic?.expressCompanyList];
      if (options.credential_id !== credentialId || order?.orderNo !== orderNo || !lists.every(Array.isArray)) {
        throw new Error("发货资料与当前店铺或采购单不一致");
      }
      change({ options, historyOrder: orderNo });
    });

  const askPreview = () =>
    task(async (isCurrent) => {
      const { options, form, previousAttemptId } = draft;
      if (!options) return;
      change({ labelUrl: "" });
      const reply = await core.preview(deliveryInput(options, form, quantities, previousAttemptId));
      if (!isCurrent()) return;
      // Only a receipt has a status. When the Core answers a preview request with one, it is
      // stored as the outcome and there is nothing to confirm.
      if ("status" in reply) {
        acceptReceipt(reply);
        return;
      }
      assertPreview(reply, options.order.orderNo);
      change({ preview: reply, receipt: undefined, isConfirmed: false });
      // Held as soon as the preview exists. confirm holds it again, because editAttemptId may have
      // changed the field in between.
      holdAttempt(reply.attemptId);
    });

  const confirm = () =>
    task(async (isCurrent) => {
      const { preview, isConfirmed } = draft;
      change({ labelUrl: "" });
      // Checked before anything is sent. A preview that expires at this very moment is already
      // refused.
      if (!preview || !isConfirmed || Date.parse(preview.expiresAt) <= Date.now()) throw new Error("请重新生成预览并核对发货信息");
      // Kept before anything is sent, so that the outcome can be looked up whatever happens.
      holdAttempt(preview.attemptId);
      // acceptReceipt is inside the try as well, so a reply that fails its check is treated like a
      // failed request and the outcome is recorded as unknown.
      try {
        const reply = await core.confirm(preview.previewId);
        if (isCurrent()) acceptReceipt(reply);
      } catch (cause) {
        // Every failure stores the unknown receipt, whatever its cause; isOutcomeUnknown decides
        // only which message is shown. The receipt must be stored before the throw, since it is
        // what locks the draft.
        if (isCurrent()) acceptReceipt(unknownReceipt(preview));
        // Nothing is read by itself here: the seller asks for the attempt.
        if (isOutcomeUnknown(cause)) throw new Error("没有收到处理结果，请点“查询发货结果”核对", { cause });
        throw cause;
      }
    });

  const queryAttempt = (id = attemptId) =>
    task(async (isCurrent) => {
      change({ labelUrl: "" });
      if (!isAttemptId(id)) throw new Error("请填写有效的发货核对编号");
      const reply = await core.attempt(id);
      if (isCurrent()) acceptReceipt(reply);
    });

  const askLabel = () =>
    task(async (isCurrent) => {
      const { receipt } = draft;
      change({ labelUrl: "" });
      // A label exists only for a created delivery, so both the succeeded status and the delivery
      // code are needed before asking.
      if (receipt?.status !== "succeeded" || !receipt.deliveryCode) throw new Error("请先核对已成功创建的发货单");
      const { url } = await core.label(receipt.deliveryCode);
      if (!isCurrent()) return;
      // An address that is not accepted as an https link never reaches the draft; the test shows
      // plain http being refused.
      const labelUrl = safeHttpsLink(url);
      if (!labelUrl) throw new Error("面单地址无效");
      change({ labelUrl });
    });

  const readHistory = (more = false) =>
    task(async (isCurrent) => {
      const orderNo = onlyNumber(draft.historyOrder);
      const cursor = more ? draft.history?.nextCursor : undefined;
      // Returns without a message if there is no order number, or if older entries are wanted but
      // the last page gave no valid cursor.
      if (!orderNo || (more && !isAttemptId(cursor))) return;
      const reply = await core.history(orderNo, cursor ?? undefined);
      if (!isCurrent()) return;
      assertHistory(reply, orderNo);
      // Older entries are joined to the loaded ones; a fresh read replaces them.
      change({ history: more && draft.history ? withOlder(draft.history, reply) : reply });
    });

  /** Another purchase order, or the next batch of the one that a receipt belongs to. */
  function startDraft(previous?: FullManagedDeliveryReceipt) {
    // Does nothing while a request runs. A further batch may start only from a succeeded receipt
    // that says canContinue, whereas no receipt at all means an empty draft.
    if (busy || (previous && !(previous.canContinue === true && previous.status === "succeeded"))) return;
    const { orderNo = "", attemptId: previousAttemptId = "" } = previous ?? {};
    // Replaces the whole draft, receipt included, which also ends a lock. attemptId is separate
    // state and survives, so the earlier outcome can still be queried.
    setDraft({ ...EMPTY_DRAFT, orderNo, previousAttemptId, historyOrder: orderNo });
    setError("");
  }

  // The address is set aside because readOptions writes it; choosing one alone does not count as
  // entered input.
  const { addressId: _read, ...typed } = draft.form;

  return {
    draft,
    quantities,
    /** Something was entered for a delivery that has not been created. */
    hasInput: !locked && (Object.values(typed).some(Boolean) || Object.keys(draft.quantities).length > 0),
    attemptId,
    error,
    busy,
    locked,
    closeError: () => setError(""),
    // Options and typed quantities belong to the SKUs of the former order and are dropped. The
    // other form entries remain.
    editOrderNo: (orderNo: string) => change({ ...UNCHECKED, orderNo, options: undefined, quantities: {} }),
    editForm: (changes: Partial<DeliveryForm>) =>
      setDraft((previous) => ({ ...previous, ...UNCHECKED, form: { ...previous.form, ...changes } })),
    editQuantity: (skuCode: string, text: string) =>
      setDraft((previous) => ({ ...previous, ...UNCHECKED, quantities: { ...previous.quantities, [skuCode]: text } })),
    // With nothing typed, every line falls back to what allRemaining gives.
    fillRemaining: () => change({ ...UNCHECKED, quantities: {} }),
    setConfirmed: (isConfirmed: boolean) => change({ isConfirmed }),
    // Changes only the field. The id is remembered for the store once a receipt for it has been
    // accepted.
    editAttemptId(text: string) {
      setAttemptId(text);
      change({ labelUrl: "" });
    },
    // The loaded history belongs to the former number, and its cursor must not be used for another
    // order.
    editHistoryOrder: (historyOrder: string) => change({ historyOrder, history: undefined }),
    readOptions,
    askPreview,
    confirm,
    queryAttempt,
    askLabel,
    readHistory,
    startDraft,
  };
}

export type Delivery = ReturnType<typeof useDelivery>;
