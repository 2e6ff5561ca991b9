/*
 * Renders the purchasing side of an order row: the collected product behind a line, links to buy
 * it, reference prices and the purchases already recorded. UpstreamSourceFacts is used beside the
 * product facts, while PurchaseSummary builds the purchase cell from the smaller components below
 * it. Nothing here holds state or fetches; the data comes from the order record, and user actions
 * leave through onCopy and onEdit. Suggestions and reference prices follow the row's items,
 * whereas recorded purchases and their totals belong to the whole order.
 */
import type { OrderItem, OrderPurchases, OrderRecord, PublicationReference, PurchaseEntry, UpstreamSource } from "../../../contracts/core/orders";
import type { OrderActions } from "../shared/order-actions";
import { Fact } from "../shared/order-fact";
import { money } from "../shared/order-format";
import { isProductId, procurementSuggestions, upstreamLink, type ProcurementSuggestion } from "../purchases/order-procurement-source";
import { purchaseStates } from "../purchases/purchase-states";
import { safeLink } from "../../../contracts/checks/web-address";

/**
 * Upper limit for each of the three lists in the summary: suggestions, reference prices and
 * recorded purchases. With 5 suggestions, 2 are drawn and a button reads 查看全部 5 项货源, opening the
 * same editor as the caption button.
 */
const SHOWN = 2;
/**
 * Doubles as the list of platforms whose matches are shown: a source from a platform missing here
 * has no name and falls into the unlinked branch of UpstreamSourceFacts, even with status matched.
 */
const PLATFORM_NAMES: Readonly<Record<string, string>> = { SHEIN: "SHEIN", TEMU: "Temu" };
const MATCH_HINTS: Readonly<Record<string, string>> = {
  legacy_varno_code: "按 VARNO 历史货号识别，请核对商品与规格。",
  traceable_supplier_code: "按Corvel追溯货号识别，请核对商品与规格。",
};

interface SourceProps {
  source: UpstreamSource | undefined;
  onCopy: OrderActions["onCopy"];
}

/** The collected product behind an order line, and the way to its page. */
export function UpstreamSourceFacts({ source, onCopy }: SourceProps) {
  const { status, platform = "", product_id = "", match_by = "" } = source ?? { status: "" };
  const platformName = PLATFORM_NAMES[platform];
  // All conditions must hold before an ID is shown, so a match whose ID fails isProductId reads
  // 待关联 instead of offering something to copy. The test on source also narrows its type for
  // upstreamLink below.
  if (!source || status !== "matched" || !platformName || !isProductId(product_id)) {
    return (
      <>
        <Fact label="上家商品 ID" value={status === "conflict" ? "待关联（来源冲突）" : "待关联"} />
        <span className="order-hint">{source?.message || "尚未关联原采集或采购来源，不从订单件 ID、货号猜测。"}</span>
      </>
    );
  }
  // A confirmed ID does not guarantee a link, so the ID and its copy button stay when there is
  // none.
  const link = upstreamLink(source);
  return (
    <>
      <Fact label={`上家商品 ID（${platformName}）`} value={product_id} />
      {MATCH_HINTS[match_by] && <span className="order-hint">{MATCH_HINTS[match_by]}</span>}
      <span className="order-links">
        <button type="button" className="order-link is-quiet" onClick={() => onCopy(String(product_id), "上家商品 ID")}>
          复制上家 ID
        </button>
        {link ? (
          <SourceLink href={link} title="打开原采集商品，按订单颜色尺码核对后采购" />
        ) : (
          <span className="order-hint">未保存可用来源链接</span>
        )}
      </span>
    </>
  );
}

function SourceLink({ href, title }: { href: string; title: string }) {
  return (
    <a className="order-link" href={href} title={title} target="_blank" rel="noreferrer">
      去采购（原链接）
    </a>
  );
}

interface SummaryProps {
  order: OrderRecord;
  /** The row's line; purchases belong to the whole order. */
  items: OrderItem[];
  isOrderWide: boolean;
  onEdit: OrderActions["onPurchase"];
}

export function PurchaseSummary({ order, items, isOrderWide, onEdit }: SummaryProps) {
  const { purchases } = order;
  const entries = purchases?.entries ?? [];
  // Counted on the order, not on the items prop, which holds at most one line when a board row
  // passes it. It decides whether the wording speaks of the whole order.
  const multiLine = (order.items?.length ?? 0) > 1;
  const suggestions = procurementSuggestions({ items });
  const conflicts = items.filter((item) => item.upstream_source?.status === "conflict").length;
  const edit = () => onEdit(order);

  return (
    <>
      <button type="button" className="order-link" onClick={edit}>
        {editCaption(isOrderWide, multiLine, entries.length > 0)}
      </button>
      {suggestions.slice(0, SHOWN).map((suggestion) => (
        <Suggestion key={suggestion.key} suggestion={suggestion} />
      ))}
      {suggestions.length > SHOWN && (
        <button type="button" className="order-link" onClick={edit}>
          查看全部 {suggestions.length} 项货源
        </button>
      )}
      <span className="order-hint">
        {suggestions.length > 0 ? "仅关联货源，未自动下单；请核对颜色尺码。" : "未找到可确认的原采集链接，请同步发布历史或手动填写货源"}
      </span>
      {conflicts > 0 && <span className="order-problem">{conflicts} 条商品明细来源冲突，未自动选择采购链接</span>}
      <ReferencePrices items={items} />
      {isOrderWide && (
        <>
          {entries.slice(0, SHOWN).map((entry, index) => (
            <Purchase key={index} entry={entry} number={index + 1} />
          ))}
          {entries.length === 0 && <span className="order-hint">尚未登记采购</span>}
          {entries.length > SHOWN && (
            <button type="button" className="order-link" onClick={edit}>
              查看全部 {entries.length} 笔采购
            </button>
          )}
          {purchases && entries.length > 0 && <PurchaseTotals purchases={purchases} label={multiLine ? "整单已记金额" : "已记金额"} />}
        </>
      )}
    </>
  );
}

/**
 * The order of the tests matters: a row that is not order-wide gets the viewing caption whatever
 * else is true, and a multi-line order gets the whole-order caption even before it has entries.
 */
function editCaption(isOrderWide: boolean, multiLine: boolean, hasEntries: boolean): string {
  if (!isOrderWide) return "查看整单采购记录";
  if (multiLine) return "登记 / 编辑整单采购记录";
  return hasEntries ? "编辑采购记录" : "＋ 手动添加采购";
}

function Suggestion({ suggestion }: { suggestion: ProcurementSuggestion }) {
  const { source_label, matched_code, title, order_spec, quantity, source_url } = suggestion;
  return (
    <div className="order-source">
      <strong>{source_label}</strong>
      <span>{matched_code || title || "订单商品"}</span>
      <span>
        订单规格：{order_spec || "未返回，请核对"} · {quantity === null ? "数量待核对" : `${quantity} 件`}
      </span>
      <SourceLink href={source_url} title="打开原商品，请按订单规格核对颜色尺码后下单" />
    </div>
  );
}

function ReferencePrices({ items }: { items: OrderItem[] }) {
  const matched = new Map<string, PublicationReference>();
  for (const { publication_reference: reference } of items) {
    if (reference?.status !== "matched") continue;
    // Two lines can point to the same publication, so record ID and matched code together form the
    // identity. JSON keeps the pair unambiguous where plain joining would make "a", "bc" and "ab",
    // "c" equal. The first line met wins.
    const key = JSON.stringify([reference.record_id, reference.matched_code]);
    if (!matched.has(key)) matched.set(key, reference);
  }
  if (matched.size === 0) return <span className="order-hint">暂无精确匹配的采集参考价，不影响原链接关联</span>;
  return [...matched].slice(0, SHOWN).map(([key, reference], index) => (
    <div key={key} className="order-reference">
      <strong>原采集价格 {reference.matched_code || `商品 ${index + 1}`}</strong>
      <Fact label="采集参考价" value={money(reference.source_currency, reference.source_price, reference.source_price_cny, "未返回")} />
    </div>
  ));
}

function Purchase({ entry, number }: { entry: PurchaseEntry; number: number }) {
  const { status = "", source_url, purchase_no, tracking_no } = entry;
  // The link uses the checked address, not the stored one. The hostname is read in the branch
  // where a link exists, because new URL throws on text that is not an absolute address.
  const link = safeLink(source_url);
  return (
    <div className="order-purchase">
      <strong>
        <span className={`order-purchase-state is-${status}`}>{purchaseStates[status] ?? status}</span>采购 {number}
      </strong>
      {link ? (
        <a className="order-link" href={link} title={link} target="_blank" rel="noreferrer">
          打开货源 · {new URL(link).hostname}
        </a>
      ) : (
        <span className="order-hint">未填写货源链接</span>
      )}
      <Fact label="采购单号" value={purchase_no} />
      <Fact label="采购物流" value={tracking_no} />
    </div>
  );
}

function PurchaseTotals({ purchases, label }: { purchases: OrderPurchases; label: string }) {
  const { totals, totals_cny_by_currency, totals_cny, conversion_incomplete, missing_amount_count } = purchases;
  // Amounts in different currencies are not added together: each total becomes its own text,
  // paired with the yuan value under the same currency key, and the texts are joined with a slash.
  const sums = Object.entries(totals ?? {}).map(([currency, sum]) => money(currency, sum, totals_cny_by_currency?.[currency]));
  return (
    <div>
      <Fact label={label} value={sums.join(" / ") || "未填写"} />
      {totals_cny && <Fact label="采购折合人民币" value={`¥${totals_cny}`} />}
      {conversion_incomplete && <span className="order-hint">部分采购币种尚未设置人民币汇率</span>}
      {missing_amount_count > 0 && <span className="order-hint">{missing_amount_count} 笔尚未填写金额</span>}
    </div>
  );
}
