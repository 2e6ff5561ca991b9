/*
 * Shows what is about to be submitted and asks the seller to confirm. The dialog is open exactly
 * while a plan is given; its lines, the fitting warning and any error come from the props, and the
 * decision goes back through the two callbacks.
 */
import { LockedModal } from "../../shared/page/locked-modal";
import type { HeldPlan } from "./use-fulfillment";

/**
 * Takes the place of the action's own warning when the plan carries a shipment, since confirming
 * then covers more than one step.
 */
const SELF_SHIPPING_WARNING =
  "你已选择商家自发货：待处理订单将先申请接单，平台确认待发货后继续上传本次物流信息。平台拒绝或结果不确定时立即停止，不会自动重试。";
/**
 * The record type demands a warning for each action, so a new action will not compile without one.
 */
const WARNINGS: Record<HeldPlan["action"], string> = {
  switch: "此操作不可逆。切换成功后不能再用 SHEIN 平台合作物流；平台确认前请勿重复提交。",
  prepare: "此次操作将订单从待处理转为待发货。",
  tracking: "上传单号不代表物流商已揽收，发货状态以平台回传为准。",
  place: "申请后将等待物流商确认，确认成功后可获取面单。",
  label: "确认后将向 SHEIN 请求面单；平台指定物流订单可能由待处理推进至待揽收，实际状态请以平台刷新结果为准。",
};

function costLine({ currency, cost, cost_cny }: HeldPlan["display"]): string {
  // Trimming removes the leading space left by a missing currency. USD with a cost of 12.50 gives
  // "USD 12.50".
  const amount = `${currency ?? ""} ${cost || "未返回，请核对平台费用规则"}`.trim();
  return `平台预估履约费：${amount}${cost_cny ? `（¥${cost_cny}）` : "（¥待设置）"}。申请可能产生物流费用。`;
}

function planLines({ order_no, label, action, display }: HeldPlan): string[] {
  const details: [string, string | number | undefined][] = [
    ["物流商", display.carrier],
    ["运单号", display.tracking],
    ["商品件数", display.goods_count],
    ["平台包裹数", display.package_count],
    ["包裹号", display.package_nos?.join("、")],
    ["运单包裹号", display.delivery_no],
  ];
  // Empty details are dropped, and so is a count of 0. Each line starts with its own label, which
  // lets the dialog use the text as key.
  return [
    `订单：${order_no}`,
    `操作：${label}`,
    ...details.filter(([, value]) => value).map(([name, value]) => `${name}：${value}`),
    ...(action === "place" ? [costLine(display)] : []),
  ];
}

interface Props {
  plan: HeldPlan | undefined;
  busy: boolean;
  error: string;
  onCancel: () => void;
  onConfirm: () => void;
}

/** The last question before anything is written to SHEIN. */
export function FulfillmentConfirm({ plan, busy, error, onCancel, onConfirm }: Props) {
  return (
    <LockedModal
      open={plan !== undefined}
      width={520}
      title="确认提交到 SHEIN"
      busy={busy}
      okText={busy ? "提交中…" : "确认提交"}
      cancelText="取消"
      onCancel={onCancel}
      onOk={onConfirm}
    >
      {plan && (
        <>
          <div className="fulfillment-plan">
            {planLines(plan).map((line) => (
              <p key={line}>{line}</p>
            ))}
          </div>
          <p className="order-warning">{plan.shipment ? SELF_SHIPPING_WARNING : WARNINGS[plan.action]}</p>
        </>
      )}
      {error && (
        <p className="order-problem" role="alert">
          {error}
        </p>
      )}
    </LockedModal>
  );
}
