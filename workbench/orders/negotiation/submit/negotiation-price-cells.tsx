/*
 * Renders the prices of a negotiation order and its SKUs: a range for each currency, a summary of
 * the source prices, and a table that sets each SKU's suggested price against its source.
 * PriceSummary builds on PriceRange for the order as a whole, while SkuTable hands each SKU to
 * SkuName, SourcePrice and Comparison. No state is held here; the cells follow from their props,
 * and the comparing and URL checking is left to the rules modules.
 */
import type { NegotiationRow, NegotiationSku } from "../../../../contracts/core/price-negotiation";
import { isCurrency } from "../rules/micro-money";
import { grouped, isAmount, money } from "../rules/negotiation-texts";
import { lowAssessment } from "../rules/price-negotiation-assistant-model";
import { compareSkuPrices, safeSourceUrl } from "../rules/price-negotiation-model";

const MANUAL_COST = "manual_cost_snapshot";

/**
 * Each entry gives a currency and price pair, and its key is a `kind` that PriceRange accepts. A
 * SKU without a source yields two undefined values, which PriceRange then counts as missing.
 */
const PRICES = {
  last: (sku: NegotiationSku) => [sku.last_currency, sku.last_price],
  suggest: (sku: NegotiationSku) => [sku.suggest_currency, sku.suggest_price],
  source: (sku: NegotiationSku) => [sku.source?.source_currency, sku.source?.source_price],
};

interface RangeProps {
  skus: readonly NegotiationSku[];
  kind: keyof typeof PRICES;
  empty?: string;
}

/** Lowest and highest price of an order, one line for each currency. */
export function PriceRange({ skus, kind, empty = "暂无价格" }: RangeProps) {
  const byCurrency = new Map<string, `${number}`[]>();
  let missing = 0;
  for (const sku of skus) {
    const [currency, price] = PRICES[kind](sku);
    // A price counts only together with a valid currency. With CNY 12, CNY 9.5 and one SKU without
    // a currency, CNY holds both amounts and `missing` is 1. Amounts of different currencies are
    // never compared.
    if (isCurrency(currency) && isAmount(price)) byCurrency.set(currency, [...(byCurrency.get(currency) ?? []), price]);
    else missing += 1;
  }
  // Also taken when there are SKUs but none has a usable price; the count of missing ones is then
  // not shown.
  if (byCurrency.size === 0) return <span className="muted-text">{empty}</span>;
  return (
    <span className="negotiation-prices">
      {[...byCurrency].map(([currency, prices]) => {
        // Prices are strings, so they are compared as numbers; as text, "10" would come before
        // "9". A currency enters the map only with a price, so the first and last entries exist.
        const ordered = prices.toSorted((a, b) => Number(a) - Number(b));
        const lowest = ordered[0]!;
        const highest = ordered.at(-1)!;
        return (
          <strong key={currency}>
            <span>{money(currency, lowest)}</span>
            {Number(lowest) !== Number(highest) && (
              <>
                {" – "}
                <span>{grouped(highest)}</span>
              </>
            )}
          </strong>
        );
      })}
      {missing > 0 && <small>{missing} 个规格未返回价格</small>}
    </span>
  );
}

/** What the goods cost at their source, and how far that can be trusted. */
export function PriceSummary({ row }: { row: NegotiationRow }) {
  const skus = row.skus ?? [];
  const { below, total } = lowAssessment(row);
  const reference = row.product_reference;
  return (
    <span className="negotiation-prices">
      <PriceRange skus={skus} kind="source" />
      <small>{sourceCaption(skus)}</small>
      {reference && <small>商品参考价 {money(reference.currency, reference.price)} · 待确认用于规格</small>}
      {below > 0 && (
        <small className="is-negative">
          {below}/{total} 个规格建议价低于采购基准
        </small>
      )}
    </span>
  );
}

/**
 * The first matching test wins, so a single manual cost captions the whole order. The comparison
 * is reached only when no SKU is manual and each has a source.
 */
function sourceCaption(skus: readonly NegotiationSku[]): string {
  if (skus.some((sku) => sku.source?.evidence_basis === MANUAL_COST)) return "手工成本参考价";
  if (skus.some((sku) => !sku.source)) return "部分规格未匹配来源";
  if (skus.every((sku) => compareSkuPrices(sku).status === "comparable")) return "建议供货价－来源规格单价";
  return "历史采集参考价 · 请查看规格明细";
}

export function SourcePrice({ sku: { source } }: { sku: NegotiationSku }) {
  if (!source) return <span className="muted-text">来源待核对</span>;
  // The link is drawn only from what `safeSourceUrl` gives back; the raw `source_url` must not
  // reach `href`.
  const link = safeSourceUrl(source.source_url);
  // Used for collected prices only: an unverified time is replaced by a text, even if one was
  // recorded. A manual cost shows `captured_at` as the time it was saved.
  const captured = source.time_verified && source.captured_at ? source.captured_at : "原始采集时间未核实";
  return (
    <span className="negotiation-prices">
      <strong>{money(source.source_currency, source.source_price)}</strong>
      <small>
        {source.evidence_basis === MANUAL_COST
          ? `手工成本参考价 · 保存于 ${source.captured_at || "时间未记录"}`
          : `${source.source_market || "站点待核实"} · ${captured}`}
      </small>
      {link && (
        <a href={link} target="_blank" rel="noopener noreferrer">
          打开原采集链接
        </a>
      )}
    </span>
  );
}

export function Comparison({ sku }: { sku: NegotiationSku }) {
  // `delta` and `percent` count only once the status is "comparable". `delta` is text, so its sign
  // is read from the leading "-"; a zero difference takes the positive style.
  const { status, delta, percent, message } = compareSkuPrices(sku);
  if (status !== "comparable") return <span className="muted-text">{message || "无法比较：来源规格或币种尚未确认"}</span>;
  return (
    <span className="negotiation-prices">
      <strong className={delta.startsWith("-") ? "is-negative" : "is-positive"}>{money(sku.suggest_currency, delta)}</strong>
      <small>{percent}% · 以来源单价为分母</small>
    </span>
  );
}

export function SkuTable({ skus: listed }: { skus?: readonly NegotiationSku[] | undefined }) {
  const skus = listed ?? [];
  // The heading needs every SKU to be manual, unlike `sourceCaption`, where one is enough. In a
  // mixed table the general heading stays and SourcePrice marks the manual rows.
  const isManual = skus.every((sku) => sku.source?.evidence_basis === MANUAL_COST);
  return (
    <div className="negotiation-skus">
      <table>
        <thead>
          <tr>
            <th>规格 / 平台 SKU</th>
            <th>建议供货价</th>
            <th>报价记录</th>
            <th>{isManual ? "手工成本参考价" : "来源规格单价（采集时）"}</th>
            <th>核价价差</th>
          </tr>
        </thead>
        <tbody>
          {skus.map((sku) => (
            <tr key={sku.sku_code}>
              <td>
                <SkuName sku={sku} />
              </td>
              <td>{money(sku.suggest_currency, sku.suggest_price)}</td>
              <td>{money(sku.last_currency, sku.last_price)}</td>
              <td>
                <SourcePrice sku={sku} />
              </td>
              <td>
                <Comparison sku={sku} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

export function SkuName({ sku }: { sku: Pick<NegotiationSku, "label" | "sku_code"> }) {
  return (
    <span className="negotiation-prices">
      <strong>{sku.label || "规格未返回"}</strong>
      <small>{sku.sku_code}</small>
    </span>
  );
}
