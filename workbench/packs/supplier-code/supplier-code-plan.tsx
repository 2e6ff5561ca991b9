/*
 * Shows what a previewed main code would change: old and new code, the counts, and the resulting
 * SKC and SKU of each variant. Below the table it either says that nothing needs saving or asks
 * for the confirmation that the save button waits for.
 */
import { Checkbox } from "antd";
import type { SupplierCodePlan } from "./supplier-code-api";
import { SizeTable } from "../sizes/size-table";

/**
 * Limits only the table. With 250 rows the first 100 are drawn and a note gives the full 250; the
 * plan itself is not shortened.
 */
const SHOWN_ROWS = 100;

interface Props {
  plan: SupplierCodePlan;
  busy: boolean;
  /**
   * Held by the parent, which clears it whenever the plan is dropped.
   */
  confirmed: boolean;
  onConfirm: (confirmed: boolean) => void;
}

/** Every code that the new main code gives, for the seller to check. */
export function SupplierCodePlanView({ plan, busy, confirmed, onConfirm }: Props) {
  // An unchanged plan gets no checkbox, so it cannot be confirmed from here.
  return (
    <div className="supplier-code-plan">
      <p>
        <strong>
          {plan.previous_code || "未分配"} → {plan.code} · {plan.skc_count} 个 SKC / {plan.sku_count} 个 SKU
        </strong>
      </p>
      <SizeTable heads={["颜色 / 尺码", "当前包 SKU", "新 SKC", "新 SKU"]}>
        {plan.rows.slice(0, SHOWN_ROWS).map((row) => (
          <tr key={row.variant_id}>
            <td>
              {row.color || "—"} / {row.size || "—"}
            </td>
            <td>{row.previous_sku || "—"}</td>
            <td>{row.skc}</td>
            <td>{row.sku}</td>
          </tr>
        ))}
      </SizeTable>
      {plan.rows.length > SHOWN_ROWS && (
        <p className="muted-text">
          共 {plan.rows.length} 个 SKU，界面展示前 {SHOWN_ROWS} 个；确认保存使用全部已检查规格。
        </p>
      )}
      {plan.unchanged ? (
        <p>与当前自定义设置相同，无需重复保存。</p>
      ) : (
        <Checkbox
          aria-label="确认保留旧记录并采用货号预览"
          checked={confirmed}
          disabled={busy}
          onChange={(event) => onConfirm(event.target.checked)}
        >
          我确认仅修改后续新任务，保留旧记录，并已核对主货号及 SKC/SKU 预览。
        </Checkbox>
      )}
    </div>
  );
}
