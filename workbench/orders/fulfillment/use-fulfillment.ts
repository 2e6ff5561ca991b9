/*
 * Keeps the state of one order's shipping screen and hands it out together with the operations
 * that change it. The returned operations that call the server go through run, which admits one at
 * a time and turns a thrown error into the shown text. A shipping action takes two steps: a
 * preview stores a plan, and execute sends that plan's attempt id. Each load refills the form and
 * package choice from the reply and drops the plan and quote, which were made from the earlier
 * state. After an attempt is executed or checked, finish normally reads the order again and tells
 * the caller through onUpdated.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type {
  ExecutionReply,
  FulfillmentAction,
  FulfillmentOptions,
  FulfillmentPlan,
  FulfillmentQuote,
  OfficialLabelFile,
  RecipientRecord,
  SelfShipment,
} from "../../../contracts/core/order-fulfillment";
import { plainCode } from "../../../contracts/checks/plain-code";
import type { OrderReference } from "../../../contracts/core/orders";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import { checkNotice, executionNotice, failedItemsText } from "./attempt-texts";
import {
  checkAttempt,
  executeAttempt,
  previewFulfillment,
  previewSelfShipment,
  quoteShipping,
  readFulfillmentOptions,
  readRecipients,
  reviewOrders,
  saveSelfShipmentDraft,
  type FulfillmentView,
  type PackageMeasures,
} from "./fulfillment-api";
import type { Notice } from "../shared/page-messages";
import { failure } from "../shared/order-format";

/** A plan of the seller's own shipping carries what it was made from: its acceptance is followed by the tracking upload. */
export type HeldPlan = FulfillmentPlan & { shipment?: SelfShipment };

const NO_SHIPMENT: SelfShipment = { carrier: "", channel: "", tracking: "", goods_ids: [] };
const NO_PARCEL: PackageMeasures = { warehouse: "", length: "", width: "", height: "", weight: "" };

interface Options {
  order: OrderReference;
  initialView: FulfillmentView;
  onUpdated: () => void;
}

/** The shipping of one order: one operation at a time, and no write that the seller has not confirmed. */
export function useFulfillment({ order, initialView, onUpdated }: Options) {
  const [view, setView] = useState(initialView);
  const [options, setOptions] = useState<FulfillmentOptions>();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const [notice, setNotice] = useState<Notice>("");
  const [recipients, setRecipients] = useState<RecipientRecord[]>([]);
  const [labels, setLabels] = useState<{ files: OfficialLabelFile[]; receivedAt: string }>({ files: [], receivedAt: "" });
  const [plan, setPlan] = useState<HeldPlan>();
  const [parcel, setParcel] = useState(NO_PARCEL);
  const [quote, setQuote] = useState<FulfillmentQuote>();
  const [platformChannel, setPlatformChannel] = useState("");
  const [shipment, setShipment] = useState(NO_SHIPMENT);
  /** Typed, but neither kept as a draft nor sent. */
  const hasInput = useRef(false);
  const [packageNos, setPackageNos] = useState<string[]>([]);
  // A ref beside the busy state, because state changes only with the next render: two clicks
  // before it would both still see busy as false.
  const running = useRef(false);
  const loads = useLatestRequestController();

  // A call that arrives while another operation runs is dropped, not queued. The old error is
  // cleared at the start, but the notice stays, so operations that need it gone clear it
  // themselves.
  const run = useCallback(async (operation: () => Promise<void>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    setError("");
    try {
      await operation();
    } catch (cause) {
      setError(failure(cause));
    } finally {
      running.current = false;
      setBusy(false);
    }
  }, []);

  // A channel belongs to the quote that listed it, so both go together; otherwise a "place"
  // preview could pair an old channel with a new quote.
  const dropQuote = () => {
    setQuote(undefined);
    setPlatformChannel("");
  };

  // The view comes as an argument because show calls setView just before: the view variable of the
  // current render still holds the previous one.
  const load = async (shown: FulfillmentView) => {
    const ticket = loads.begin();
    const fresh = await readFulfillmentOptions(order, shown);
    // A reply whose ticket is no longer current is discarded whole, before it touches any state.
    if (!ticket.isCurrent()) return;
    const { eligible_goods } = fresh.capabilities;
    const { carrier, channel = "", tracking, goods_ids } = fresh.self_draft ?? {};
    setOptions(fresh);
    // Every package that has a number starts out selected; the seller narrows the choice
    // afterwards.
    setPackageNos((fresh.label_packages ?? []).map(({ packageNo }) => packageNo).filter(Boolean));
    // Typed input wins over the stored draft and loses only goods that are no longer eligible:
    // chosen [1, 2] with eligible [2, 3] leaves [2]. Without typed input the draft fills the form.
    // A draft without a carrier leaves carrier and channel as they were, and one without a goods
    // list selects all eligible goods.
    setShipment((previous) =>
      hasInput.current
        ? { ...previous, goods_ids: previous.goods_ids.filter((id) => eligible_goods.includes(id)) }
        : {
            ...previous,
            ...(carrier && { carrier, channel }),
            tracking: tracking ?? previous.tracking,
            goods_ids: goods_ids?.filter((id) => eligible_goods.includes(id)) ?? eligible_goods,
          },
    );
    setPlan(undefined);
    dropQuote();
  };

  // The confirmation stays as it is: confirming again sends the same attempt, which is carried out once.
  useLostAnswers(async () => {
    // A failed read is swallowed here and the known options stay. Before the first load there are
    // none, and the reply is then not used, since only load also fills the form.
    const fresh = await readFulfillmentOptions(order, view).catch(() => undefined);
    setOptions((known) => known && (fresh ?? known));
  });

  // The ref keeps the first render's function, so the effect needs no dependencies and loads the
  // initial view. The void keeps the promise from being returned to React, which expects a cleanup
  // function or nothing.
  const opening = useRef(() => run(() => load(initialView)));
  useEffect(() => void opening.current(), []);

  // One order is sent, so only the first item counts, and a missing item fails like a refused one.
  // The reviewed mark is set locally and lets later previews skip this step until a load replaces
  // the options.
  const review = async () => {
    const [item] = (await reviewOrders([order])).items;
    if (!item?.ok) throw new Error(item?.error || "订单核对未完成");
    setOptions((known) => known && { ...known, reviewed: true });
    setNotice("已完成本地核对，尚未向 SHEIN 提交发货");
  };

  // Package numbers are sent only for labels on the platform_assigned route; other label requests
  // carry no details. The throw happens inside run, so its message reaches the seller as the
  // error.
  const previewDetails = (action: FulfillmentAction): object => {
    if (action === "place") return { quote_id: quote?.quote_id ?? "", channel: platformChannel };
    if (action !== "label" || options?.capabilities.route !== "platform_assigned") return {};
    if (packageNos.length === 0) throw new Error("请至少选择一个官方面单包裹");
    return { package_nos: packageNos };
  };

  /** Accepted by SHEIN: the tracking number follows only when the order is now ready for it. */
  const uploadTracking = async (accepted: SelfShipment): Promise<ExecutionReply | undefined> => {
    // The status is read afresh because the options in state date from before the acceptance.
    // Undefined tells execute that nothing was uploaded.
    const fresh = await readFulfillmentOptions(order, "shipping");
    setOptions(fresh);
    if (String(fresh.order.status_code) !== "2" || !fresh.capabilities.self_entry?.enabled) return undefined;
    // The review is repeated on the accepted order, and a failure stops here, before a tracking
    // attempt is even previewed.
    const [item] = (await reviewOrders([order])).items;
    if (!item?.ok) throw new Error("平台接单后订单核对未通过，尚未上传单号");
    const next = await previewSelfShipment(order, "tracking", accepted);
    // Executed without showing a second plan: the seller's confirmation of the first plan covers
    // this step too.
    return executeAttempt(next.attempt_id);
  };

  // A reply without labels leaves the files received earlier in place. The time comes from this
  // computer's clock, as UTC text.
  const keepLabels = ({ labels: files }: ExecutionReply) => {
    if (files) setLabels({ files, receivedAt: new Date().toISOString() });
  };

  const finish = async () => {
    try {
      await load(view);
    } finally {
      // The order has changed, whether or not it could be read again here.
      onUpdated();
    }
  };

  // The input mark is cleared only after the save has succeeded, so a failed save still counts as
  // unsaved typing. The returned input holds the normalised tracking number, so the plan is made
  // from exactly what the draft holds.
  const keepShipment = async () => {
    // A draft kept by an older version holds the number as it was typed.
    const input = { ...shipment, tracking: plainCode(shipment.tracking) };
    const { message } = await saveSelfShipmentDraft(order, input);
    hasInput.current = false;
    return { input, message };
  };

  return {
    view, options, busy, error, notice, recipients, labels, plan, parcel, quote, platformChannel, shipment, packageNos,
    setPlatformChannel,
    /** For the question before closing. */
    hasInput: () => hasInput.current,
    changeShipment(changes: Partial<SelfShipment>) {
      hasInput.current = true;
      setShipment((known) => ({ ...known, ...changes }));
    },
    changeParcel(changes: Partial<PackageMeasures>) {
      hasInput.current = true;
      setParcel((known) => ({ ...known, ...changes }));
      // The quote was asked for with the old measures and no longer applies to the changed ones.
      dropQuote();
    },
    choosePackages(selected: string[]) {
      setPackageNos(selected);
      // A plan covers the packages chosen at its preview, so another choice needs a new one.
      setPlan(undefined);
    },
    dropPlan: () => setPlan(undefined),
    refresh: () => run(() => load(view)),
    show(next: FulfillmentView) {
      setView(next);
      setPlan(undefined);
      void run(() => load(next));
    },
    readRecipients: () =>
      run(async () => {
        // An earlier address must not pass for the answer when this reading fails.
        setRecipients([]);
        setNotice("");
        const { recipients, message } = await readRecipients(order);
        const found = recipients ?? [];
        setRecipients(found);
        setNotice(
          found.length > 0
            ? message || "已读取本地保存的收件信息"
            : { warning: "平台没有返回收件信息，请核对当前履约方式和店铺权限" },
        );
      }),
    askQuote: () =>
      run(async () => {
        const fresh = await quoteShipping(order, parcel);
        setQuote(fresh);
        // The earlier channel may not be among the new ones, so the seller has to choose again.
        setPlatformChannel("");
        if (fresh.channels.length === 0) setNotice({ warning: "当前仓库、尺寸和重量没有可用的物流渠道" });
      }),
    preview: (action: FulfillmentAction) =>
      run(async () => {
        // The review comes first; if it throws, no preview is requested and the plan in state
        // stays as it was.
        if (!options?.reviewed) await review();
        setPlan(await previewFulfillment(order, action, previewDetails(action)));
      }),
    saveDraft: () =>
      run(async () => {
        const { message } = await keepShipment();
        setNotice(message);
      }),
    previewShipment: () =>
      run(async () => {
        // Saving first means that the typed shipment survives when the review or the preview
        // fails.
        const { input } = await keepShipment();
        if (!options?.reviewed) await review();
        const action = String(options?.order.status_code) === "1" ? "prepare" : "tracking";
        // The shipment travels with the plan, so a later edit of the form cannot change what
        // execute uploads after the acceptance.
        setPlan({ ...(await previewSelfShipment(order, action, input)), shipment: input });
      }),
    execute: () =>
      run(async () => {
        if (!plan) return;
        // What the notice says of the time before the confirmation is no longer true.
        setNotice("");
        // If this throws, the plan is still there and can be confirmed again. Once a reply has
        // arrived, the plan is dropped.
        let reply = await executeAttempt(plan.attempt_id);
        setPlan(undefined);
        hasInput.current = false;
        setNotice(executionNotice(reply));
        if (plan.shipment && plan.action === "prepare" && reply.status === "succeeded") {
          const uploaded = await uploadTracking(plan.shipment);
          if (!uploaded) {
            setNotice({ warning: "接单申请已处理，但平台尚未确认可自发货的待发货状态；没有上传单号。" });
            return finish();
          }
          // From here on the tracking reply stands for the whole operation: recipients, labels and
          // failed items are taken from it.
          reply = uploaded;
          setNotice(executionNotice(reply));
        }
        setRecipients(reply.recipients ?? []);
        keepLabels(reply);
        // Set before finish, so the failed items stay visible after a good reload; if the reload
        // throws, run replaces them with that error.
        setError(failedItemsText(reply));
        await finish();
      }),
    check: (attemptId: string) =>
      run(async () => {
        const reply = await checkAttempt(attemptId);
        keepLabels(reply);
        setNotice(checkNotice(reply));
        setError(failedItemsText(reply));
        await finish();
      }),
  };
}

export type Fulfillment = ReturnType<typeof useFulfillment>;
