/*
 * Draws one sample negotiation as a card: its title and status, a line of identifying facts, and a
 * folded table with a row for each SKU. The card works from the record alone and holds no state,
 * so the stored list and the import preview can both use it. Each row gets its price difference
 * from `compareSkuPrices` and formats its amounts through `money`.
 */
import type { SampleNegotiationRecord, SampleNegotiationSku } from "../../../../contracts/core/price-negotiation";
import { formatDateTime } from "../../../shared/date-time";
import { TableTag } from "../../../shared/table/table-tag";
import { grouped } from "../rules/negotiation-texts";
import { compareSkuPrices } from "../rules/price-negotiation-model";

/** Unlike the pending list's, every amount is grouped here, negative ones too. */
const money = (currency: string | undefined, price: string | undefined): string =>
  price ? `${currency || "币种待核对"} ${grouped(price as `${number}`)}` : "—";

export function SampleNegotiationCard({ record }: { record: SampleNegotiationRecord }) {
  // A record without `skus` still gets a card, with 0 SKUs and an empty table.
  const skus = record.skus ?? [];
  // The keys are the labels on screen and their order is the order shown; a missing or empty value
  // appears as a dash.
  const facts = { SKC: record.skc_name, SPU: record.spu_name, 货号: record.supplier_code, 主规格: record.main_spec };
  return (
    <article className="sample-negotiation">
      <header>
        <strong>{record.title || `商品 ${record.skc_name}`}</strong>
        <TableTag color="blue">{record.status_label}</TableTag>
        <span>议价单 {record.discuss_sn}</span>
      </header>
      <p className="sample-negotiation-facts">
        {Object.entries(facts).map(([label, value]) => (
          <span key={label}>
            {label}：{value || "—"}
          </span>
        ))}
      </p>
      <details>
        <summary>
          {skus.length} 个 SKU · 已匹配 {skus.filter((sku) => sku.source).length} 个来源单价　查看规格价格
        </summary>
        <div className="negotiation-skus">
          <table>
            <thead>
              <tr>
                <th>规格 / SKU</th>
                <th>后台报价记录</th>
                <th>后台平台建议价</th>
                <th>来源规格单价</th>
                <th>参考价差</th>
              </tr>
            </thead>
            <tbody>
              {skus.map((sku) => (
                <SkuRow key={sku.sku_code} sku={sku} />
              ))}
            </tbody>
          </table>
        </div>
      </details>
      {record.captured_at && <small>后台读取时间：{formatDateTime(record.captured_at)}</small>}
    </article>
  );
}

/**
 * A SKU without `source` says so in its cell, by the same test that counts matched sources in the
 * card's summary. An absent price gives a dash, while the string "0" is still shown as an amount.
 */
function SkuRow({ sku }: { sku: SampleNegotiationSku }) {
  const { source } = sku;
  // The difference is a string in the suggested price's currency and is shown for the status
  // "comparable" alone; otherwise the message takes its place. Its colour follows the first
  // character: "-3.20" is negative, while "0.00" counts as positive.
  const { status, delta, message } = compareSkuPrices(sku);
  return (
    <tr>
      <td>
        <span className="negotiation-prices">
          <strong>{sku.label || "—"}</strong>
          <small>{sku.sku_code}</small>
        </span>
      </td>
      <td>{money(sku.quote_currency, sku.quote_price)}</td>
      <td>{money(sku.suggest_currency, sku.suggest_price)}</td>
      <td>
        {source ? (
          <span className="negotiation-prices">
            <strong>{money(source.source_currency, source.source_price)}</strong>
            <small>{source.evidence_basis === "manual_cost_snapshot" ? "发布时手工成本" : "采集时规格单价"}</small>
          </span>
        ) : (
          <span className="muted-text">未匹配到来源规格</span>
        )}
      </td>
      <td>
        {status === "comparable" ? (
          <strong className={delta.startsWith("-") ? "is-negative" : "is-positive"}>{money(sku.suggest_currency, delta)}</strong>
        ) : (
          <span className="muted-text">{message || "暂不可比较"}</span>
        )}
      </td>
    </tr>
  );
}
