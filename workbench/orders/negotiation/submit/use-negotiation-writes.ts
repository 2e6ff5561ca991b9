import { useState } from "react";
import type { NegotiationFailure, NegotiationItem, NegotiationPlan, QuoteRule } from "../../../../contracts/core/price-negotiation";
import { getNegotiation, prepareNegotiations, reconcileNegotiation, submitNegotiations, type ReconcileReply } from "../rules/negotiation-api";
import type { Notice } from "../../shared/page-messages";
import { failure } from "../rules/negotiation-texts";
import { plansMatchPrices, type LowAssessment, type SkippedNegotiation } from "../rules/price-negotiation-assistant-model";
import {
  operationStates,
  rowKey,
  submissionRequest,
  submissionResults,
  type NegotiationResult,
} from "../rules/price-negotiation-model";

/** What the seller saw of an order while composing its answer. */
export interface OrderReview {
  assessment: LowAssessment;
  rules: QuoteRule[];
}
/** By `rowKey`. */
export type OrderReviews = Readonly<Record<string, OrderReview>>;

export interface ReviewedPlan extends NegotiationPlan {
  assist_review?: OrderReview;
}

interface Collaborators {
  /** One write at a time, for the whole page. */
  run: (write: (isCurrent: () => boolean) => Promise<void>) => Promise<void>;
  showError: (text: string) => void;
  showNotice: (notice: Notice) => void;
  /** The confirmed plans are on their way. */
  onSend: () => void;
  /** The attempt that the order shows now, if any. */
  shownAttempt: (order: NegotiationPlan) => string | undefined;
  onSubmitted: (results: NegotiationResult[]) => void;
  onOutcome: (discussSn: string, reply: ReconcileReply) => void;
}

/** The one road of every write: prepare, let the seller confirm exactly those plans, submit, look the outcome up. Nothing is sent twice. */
export function useNegotiationWrites({ run, showError, showNotice, shownAttempt, onSend, onSubmitted, onOutcome }: Collaborators) {
  const [plans, setPlans] = useState<ReviewedPlan[]>([]);
  /** Newest first. They stay for the page's life, since an open one blocks its store. */
  const [records, setRecords] = useState<NegotiationResult[]>([]);
  const [skipped, setSkipped] = useState<SkippedNegotiation[]>([]);

  /** Answers why the batch was refused, if it was. */
  const prepareItems = async (
    items: readonly NegotiationItem[],
    reviews: OrderReviews = {},
    leftOut: SkippedNegotiation[] = [],
  ): Promise<string | undefined> => {
    let refusal: string | undefined;
    if (plans.length > 0) return refusal;
    await run(async (isCurrent) => {
      showError("");
      showNotice("");
      try {
        const prepared = checkedPlans(items, await prepareNegotiations(items));
        if (!isCurrent()) return;
        setPlans(prepared.plans.map((plan) => withReview(plan, reviews[rowKey(plan)])));
        setSkipped([...leftOut, ...prepared.refused]);
      } catch (error) {
        refusal = failure(error);
        if (isCurrent()) showError(refusal);
      }
    });
    return refusal;
  };

  const execute = () =>
    run(async (isCurrent) => {
      const submitted = plans;
      showError("");
      try {
        // The click on the confirming button is the word for both.
        const body = submissionRequest(submitted, { confirmed: true, rejectAcknowledged: true });
        if (submitted.some((plan) => plan.summary.source_missing)) body.source_acknowledged = true;
        setPlans([]);
        onSend();
        const earlier = new Map(submitted.map((plan) => [plan.plan_id, shownAttempt(plan)]));
        const { results: answered, problem } = await send(submitted, body);
        if (!isCurrent()) return;
        const results = answered.map((result) => ({ ...result, earlier_attempt: earlier.get(result.plan_id) }));
        setRecords((known) => [...results, ...known]);
        if (!problem) showNotice(submissionReport(results, skipped.length));
        showError(problem || unsentReasons(results));
        onSubmitted(results);
      } catch (error) {
        showError(failure(error));
      }
    });

  const reconcile = (record: NegotiationResult) =>
    run(async (isCurrent) => {
      showError("");
      try {
        const attempt_id = record.attempt_id || (await findAttempt(record));
        const reply = await reconcileNegotiation(record.credential_id, attempt_id);
        const isAnswer =
          reply.credential_id === record.credential_id &&
          reply.attempt_id === attempt_id &&
          operationStates.includes(reply.state);
        if (!isAnswer) throw new Error("核对结果归属或状态不一致，保留原未决记录");
        if (!isCurrent()) return;
        setRecords((known) => withOutcome(known, record, reply));
        onOutcome(record.discuss_sn, reply);
      } catch (error) {
        if (isCurrent()) showError(failure(error));
      }
    });

  return { plans, dropPlans: () => setPlans([]), records, skipped, prepareItems, execute, reconcile };
}

const withReview = (plan: NegotiationPlan, review: OrderReview | undefined): ReviewedPlan => ({
  ...plan,
  summary: { ...plan.summary },
  ...(review && { assist_review: review }),
});

/** The plans when they are exactly what was asked for. An order that the platform refuses is left out with its reason; the others go on. */
function checkedPlans(
  items: readonly NegotiationItem[],
  answer: Awaited<ReturnType<typeof prepareNegotiations>>,
): { plans: NegotiationPlan[]; refused: SkippedNegotiation[] } {
  const plans = answer.plans ?? [];
  const errors = answer.errors ?? [];
  const refused = items.flatMap(({ credential_id, discuss_sn }) => {
    const error = errors.find((entry) => entry.credential_id === credential_id && (entry.discuss_sn ?? discuss_sn) === discuss_sn);
    const reason = error?.message || error?.error || "请刷新核对";
    return error ? [{ credential_id, store_name: error.store_name || credential_id, discuss_sn, reason }] : [];
  });
  const isAttributed = errors.length === 0 || refused.length > 0;
  if (plans.length === 0 || plans.length !== items.length - refused.length || !isAttributed) {
    throw new Error(`部分计划未通过预检，整批未提交：${refusalReasons(refused, errors) || "请刷新核对"}`);
  }
  const identity = ({ credential_id, discuss_sn, action }: NegotiationItem | NegotiationPlan) =>
    JSON.stringify([credential_id, discuss_sn, action]);
  const accepted = items.filter((item) => !refused.some((order) => rowKey(order) === rowKey(item)));
  const planned = new Set(plans.map(identity));
  if (planned.size !== accepted.length || !accepted.every((item) => planned.has(identity(item)))) {
    throw new Error("准备计划与确认范围不一致，已停止");
  }
  if (!plansMatchPrices(accepted, plans)) throw new Error("平台确认计划的目标金额与预览不一致，已停止，未提交");
  return { plans, refused };
}

/** Each reason once, with the orders that it concerns. */
function refusalReasons(refused: readonly SkippedNegotiation[], errors: readonly NegotiationFailure[]): string {
  if (refused.length === 0) return errors.map((error) => error.message || error.error).filter(Boolean).join("；");
  return [...new Set(refused.map(({ reason }) => reason))]
    .map((reason) => `${refused.filter((order) => order.reason === reason).map(({ discuss_sn }) => discuss_sn).join("、")}：${reason}`)
    .join("；");
}

/** The attempt of a submission whose answer was lost, as the order itself shows it; until it does, the Core knows the attempt by its plan. */
async function findAttempt(record: NegotiationResult): Promise<string> {
  const { operation } = await getNegotiation(record);
  return operation?.attempt_id && operation.attempt_id !== record.earlier_attempt ? operation.attempt_id : record.plan_id;
}

/** A request without a usable answer may still have reached the platform, so each of its plans is open from then on. */
async function send(
  submitted: readonly NegotiationPlan[],
  body: ReturnType<typeof submissionRequest>,
): Promise<{ results: NegotiationResult[]; problem: string }> {
  try {
    return { results: submissionResults(submitted, await submitNegotiations(body)), problem: "" };
  } catch (error) {
    const message = "请求结果无法确认，请刷新本地记录或在平台核对；不自动重发";
    const results = submitted.map(({ credential_id, plan_id, discuss_sn }) => ({
      credential_id,
      plan_id,
      discuss_sn,
      attempt_id: "",
      state: "unknown" as const,
      message,
    }));
    return { results, problem: `提交结果待核对：${failure(error)}` };
  }
}

function submissionReport(results: readonly NegotiationResult[], skipped: number): Notice {
  const count = (...states: NegotiationResult["state"][]) => results.filter(({ state }) => states.includes(state)).length;
  const text =
    `本次确认完成 ${count("confirmed")} 单，跳过 ${skipped} 单，未发送 ${count("not_sent", "stale")} 单，` +
    `平台未接受 ${count("rejected")} 单，结果待核对 ${count("unknown", "platform_handled_unattributed")} 单。` +
    "未发送不等于提交结果未知；不会自动重发。";
  return count("confirmed") === results.length && skipped === 0 ? text : { warning: text };
}

const unsentReasons = (results: readonly NegotiationResult[]): string =>
  [...new Set(results.filter(({ state }) => state === "not_sent").map(({ message }) => message))].join("；");

function withOutcome(known: NegotiationResult[], asked: NegotiationResult, { attempt_id, state, message }: ReconcileReply): NegotiationResult[] {
  /** The order's details name the attempt of a submission whose answer was lost here. */
  const isLost = ({ state: open, discuss_sn, earlier_attempt, ...record }: NegotiationResult) =>
    open === "unknown" && !record.attempt_id && discuss_sn === asked.discuss_sn && earlier_attempt !== attempt_id;
  const isSame = (record: NegotiationResult) =>
    record === asked || (record.credential_id === asked.credential_id && (record.attempt_id === attempt_id || isLost(record)));
  const outcome = { attempt_id, state, message };
  if (!known.some(isSame)) return [{ ...asked, ...outcome }, ...known];
  return known.map((record) => (isSame(record) ? { ...record, ...outcome } : record));
}
