/*
 * The confirmation dialog for negotiation plans that are ready to be sent. It is open while there
 * are plans and draws a card for each, followed by the orders left out and any warnings. It sends
 * nothing itself: both buttons report to the caller, which also supplies the plans and the busy
 * state. The wording follows the gravest action among the plans.
 */
import { Button } from "antd";
import { LockedModal } from "../../../shared/page/locked-modal";
import { actionNames, money } from "../rules/negotiation-texts";
import type { SkippedNegotiation } from "../rules/price-negotiation-assistant-model";
import { SkippedList } from "./negotiation-records";
import type { ReviewedPlan } from "./use-negotiation-writes";

interface Props {
  plans: readonly ReviewedPlan[];
  skipped: readonly SkippedNegotiation[];
  storeName: (credentialId: string) => string;
  busy: boolean;
  onBack: () => void;
  onConfirm: () => void;
}

/** The last look before anything is sent: exactly these orders, at exactly these amounts. */
export function NegotiationPlanDialog({ plans, skipped, storeName, busy, onBack, onConfirm }: Props) {
  // One rejection is enough to set the title, the red button and the closing warning for the whole
  // batch, because it can't be taken back.
  const hasReject = plans.some((plan) => plan.action === "reject");
  const hasRequote = plans.some((plan) => plan.action === "requote");
  // Rejection outranks a new quote, and a new quote outranks agreement. One rejection among three
  // new quotes therefore reads as a rejection; the agreement text is left for batches with
  // neither.
  const confirm = hasReject ? "确认拒绝并放弃上架" : hasRequote ? "确认提交新报价" : "确认同意平台建议价";
  return (
    <LockedModal
      open={plans.length > 0}
      width={720}
      className="order-dialog"
      title={hasReject ? "确认拒绝并放弃上架" : "确认本次核价操作"}
      busy={busy}
      mask={{ closable: false }}
      onCancel={onBack}
      footer={
        <>
          <Button disabled={busy} onClick={onBack}>
            返回修改
          </Button>
          <Button type="primary" danger={hasReject} disabled={busy} onClick={onConfirm}>
            {confirm}
          </Button>
        </>
      }
    >
      <p>仅处理下列已冻结的店铺与单号，不会加入刷新后出现的新单。发送前还会核对平台状态、轮次与店铺授权。</p>
      <div className="negotiation-plans">
        {plans.map((plan) => (
          <PlanCard key={plan.plan_id} plan={plan} store={storeName(plan.credential_id)} />
        ))}
      </div>
      {skipped.length > 0 && (
        <div className="order-warning">
          以下 {skipped.length} 单不在本次操作中：
          <SkippedList skipped={skipped} />
        </div>
      )}
      {plans.some((plan) => plan.summary.source_missing) && (
        <p className="order-warning">请核对以上平台报价与来源价格。点击确认后才会提交所列价格；软件不会补造来源价或自动换汇。</p>
      )}
      {hasReject && (
        <p className="order-problem">拒绝将结束议价、不能再报价，并放弃该商品上架。只有点击“确认拒绝并放弃上架”才会发送。</p>
      )}
      <p className="order-hint">请核对以上店铺、单号和金额。只有点击确认才会处理所列单据，不会自动加入新单。</p>
    </LockedModal>
  );
}

/**
 * One plan as it would be sent: store, order number, action and the amount for each SKU. Gaps are
 * shown, not hidden: an action without a known name appears as its raw value, and a missing title,
 * SKU count or expiry gets a text saying so.
 */
function PlanCard({ plan, store }: { plan: ReviewedPlan; store: string }) {
  const { summary } = plan;
  // Present just for plans that carry an assisted review; the others leave the benchmark line out.
  // With 2 below, 5 in total and 1 missing, the line reads 2/5 below the benchmark and 1
  // unverified.
  const assessment = plan.assist_review?.assessment;
  return (
    <section>
      <span>
        {store} · {plan.discuss_sn} · <b>{actionNames[plan.action] ?? plan.action}</b>
      </span>
      <strong>{summary.title || "商品信息未返回"}</strong>
      <small>
        {summary.sku_count ?? "待核实"} 个规格 · 计划有效期：{plan.expires_at || "以服务端校验为准"}
      </small>
      <ul>
        {(summary.prices ?? []).map(({ sku_code, cost, currency }) => (
          <li key={sku_code}>
            {sku_code}：<b>{money(currency, cost)}</b>
          </li>
        ))}
      </ul>
      {assessment && (
        <small>
          采购基准核对：{assessment.below}/{assessment.total} 个规格建议价低于基准；{assessment.missing} 个规格基准未核实。
        </small>
      )}
      {summary.warning && (
        <small className="order-problem">{summary.warning.replace("；来源单位未确认时须人工核对。", "。")}</small>
      )}
    </section>
  );
}
