/*
 * Lays out one order of a batch in the quote assistant: a header with its low-price verdict, any
 * skip or same-price note, then a table row for each SKU. Nothing is stored here. Amounts, bases
 * and flags are read from the assistant hook, edits go back through that hook's methods, and its
 * new state redraws the view. The last column depends on the mode: an editable target quote for a
 * requote, the effect on the SKU for a rejection.
 */
import { Button } from "antd";
import type { NegotiationRow, NegotiationSku } from "../../../../contracts/core/price-negotiation";
import { DecimalField } from "../../../shared/fields/typed-fields";
import { SkuName } from "../submit/negotiation-price-cells";
import { problemOf } from "../rules/negotiation-texts";
import { basisOf, decimal, lowAssessment, type LowAssessment } from "../rules/price-negotiation-assistant-model";
import { quotedPrice, skuKey } from "../rules/price-negotiation-model";
import type { QuoteAssistantState } from "./use-quote-assistant";

/**
 * Keyed by the kinds of the assessment, so a kind added to that union fails to compile until it
 * has a text here.
 */
const ASSESSMENTS: Readonly<Record<LowAssessment["kind"], string>> = {
  all_low: "全部规格低于采购价",
  mixed: "部分规格低于采购价",
  none: "未低于采购价",
  unknown: "采购价或币种待核对",
};

interface Props {
  row: NegotiationRow;
  isRequote: boolean;
  /**
   * Undefined while the stored rules load, and for a rejection, where nothing is skipped.
   */
  skipReason: string | undefined;
  assistant: QuoteAssistantState;
}

/**
 * The target field stores the raw text as it is typed and leaves the cap to blur, so a partly
 * typed amount is not changed under the cursor. Empty text passes the check and simply counts as
 * no target yet.
 */
export function AssistantOrder({ row, isRequote, skipReason, assistant }: Props) {
  // Stored rules and generated quotes replace the whole map of targets when they arrive, so typing
  // in the meantime would be lost.
  const isHeld = assistant.busy || assistant.loading;
  // Reads the seller's edited bases too, so the verdict follows a change of basis. With below 1
  // and total 3 the header shows 1/3 and is marked negative.
  const assessment = lowAssessment(row, assistant.bases);
  const reference = row.product_reference;
  const skus = row.skus ?? [];
  return (
    <section className="negotiation-assistant-order">
      <header>
        <strong>{row.title || row.skc_name || row.discuss_sn}</strong>
        <span className={assessment.below > 0 ? "is-negative" : ""}>
          {ASSESSMENTS[assessment.kind]}（{assessment.below}/{assessment.total}）
        </span>
        <small>
          {row.store_name || row.credential_id} · {row.discuss_sn} · {skus.length} 个规格
        </small>
      </header>
      {skipReason && <p className="order-warning">本单将跳过：{skipReason}</p>}
      {isRequote && row.same_price && (
        <p className="order-hint">平台要求本单全部尺码同价；请统一目标金额，并且不能超过任一规格的平台建议价。</p>
      )}
      {reference && (
        <p className="negotiation-reference">
          {reference.label}：{reference.currency} {reference.price}
          <Button size="small" disabled={isHeld} onClick={() => assistant.applyReference(row)}>
            将商品参考价用于全部同币种规格
          </Button>
        </p>
      )}
      <div className="negotiation-skus">
        <table>
          <thead>
            <tr>
              <th>规格 / SKU</th>
              <th>原采集价 / 采购基准</th>
              <th>平台建议价</th>
              <th>上次报价</th>
              <th>{isRequote ? "目标新报价" : "拒绝影响"}</th>
            </tr>
          </thead>
          <tbody>
            {skus.map((sku) => (
              <tr key={sku.sku_code}>
                <td>
                  <SkuName sku={sku} />
                </td>
                <td>
                  <BasisField row={row} sku={sku} disabled={isHeld} assistant={assistant} />
                </td>
                <td>
                  {sku.suggest_currency} {sku.suggest_price || "—"}
                </td>
                <td>
                  {sku.last_currency} {sku.last_price || "—"}
                </td>
                <td>
                  {isRequote ? (
                    <DecimalField
                      aria-label={`目标报价 ${row.discuss_sn} ${sku.sku_code}`}
                      placeholder="待生成或人工填写"
                      inputMode="decimal"
                      maxLength={24}
                      disabled={isHeld}
                      limits={(value) => (value ? problemOf(() => quotedPrice(value, sku)) : undefined)}
                      value={assistant.targets[skuKey(row, sku)] ?? ""}
                      onChange={(value) => assistant.changeTarget(row, sku, value)}
                      onBlur={() => assistant.capManual(row, sku)}
                    />
                  ) : (
                    <RejectImpact detail={assessment.details.find((detail) => detail.sku_code === sku.sku_code)} />
                  )}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </section>
  );
}

interface BasisProps {
  row: NegotiationRow;
  sku: NegotiationSku;
  disabled: boolean;
  assistant: QuoteAssistantState;
}

/**
 * Asks basisOf, as the generation of quotes does, so the amount seen here is the one a rule is
 * applied to. Typing stores a manual basis in the currency of the suggested price; clearing the
 * field stores an empty price and does not remove the entry.
 */
function BasisField({ row, sku, disabled, assistant }: BasisProps) {
  const basis = basisOf(row, sku, assistant.bases);
  return (
    <span className="negotiation-prices">
      <DecimalField
        aria-label={`采购基准 ${row.discuss_sn} ${sku.sku_code}`}
        placeholder="缺少来源价，请人工核对"
        inputMode="decimal"
        maxLength={24}
        disabled={disabled}
        limits={(value) => (value ? problemOf(() => decimal(value)) : undefined)}
        value={basis?.price ?? ""}
        onChange={(value) => assistant.changeBasis(row, sku, value)}
      />
      <small>
        {basis?.label ?? "来源价格未匹配"} · {sku.suggest_currency || "币种未知"}
      </small>
    </span>
  );
}

/**
 * The detail is undefined when the assessment has no entry for this SKU. Each of the three texts
 * stands for a SKU that is given up, because a rejection covers the whole order whatever the price
 * of one SKU.
 */
function RejectImpact({ detail }: { detail: LowAssessment["details"][number] | undefined }) {
  if (!detail) return <span className="muted-text">价格未核实，仍将放弃上新</span>;
  return detail.below ? <span className="is-negative">建议价低于采购价</span> : <span>本规格也将放弃上新</span>;
}
