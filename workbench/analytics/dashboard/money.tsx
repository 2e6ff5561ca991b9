/*
 * Displays an amount as text with an explaining tooltip, and beside it a badge when the amount is
 * partial or missing. The two are separate so that callers can place them freely.
 */
import type { DashboardAmount } from "../../../contracts/core/analytics";
import { moneyNote, moneyText } from "../analytics-dashboard-model";

type Amount = Partial<DashboardAmount> | undefined;

export function Money({ amount, prefix = true }: { amount: Amount; prefix?: boolean }) {
  const text = moneyText(amount?.value);
  // Null and undefined count as missing, but 0 is a real amount.
  const isMissing = (amount?.value ?? null) === null;
  const tip = isMissing ? moneyNote(amount) : `CNY ${amount?.value}${amount?.status === "partial" ? "（已知部分）" : ""}`;
  return (
    <span className="dash-money" title={tip}>
      {prefix && text !== "—" && <small>¥</small>}
      {text}
    </span>
  );
}

/** Says when an amount covers only part of its orders. */
export function MoneyBadge({ amount }: { amount: Amount }) {
  // Tested before the missing value, so a partial amount without a value still gets the partial
  // badge.
  if (amount?.status === "partial") {
    return (
      <span className="dash-badge" title={`${amount.known_count ?? 0}/${amount.total_count ?? 0} 笔具备可换算金额`}>
        已知部分
      </span>
    );
  }
  return (amount?.value ?? null) === null ? <span className="dash-badge is-missing">待核对</span> : null;
}
