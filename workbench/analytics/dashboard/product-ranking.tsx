/*
 * Lists the best-selling products, ranked by quantity or by income. The order is held by the
 * parent: the buttons report a choice through `onSort`, and the next render ranks the snapshot's
 * rows again with `rankProducts`. The same `order` decides the column heading and which value each
 * row shows, so the three stay in step. Clicking a row opens its detail by key.
 */
import type { DashboardProductRow, DashboardSnapshot } from "../../../contracts/core/analytics";
import { FallbackImage } from "../../shared/fallback-image";
import { quantityText, rankProducts, type ProductOrder } from "../analytics-dashboard-model";
import type { OnDetail } from "./detail-content";
import { safeImage } from "./display-text";
import { Icon } from "./icon";
import { Money, MoneyBadge } from "./money";
import { Choice, Empty, PanelTitle, Rank } from "./panel";

interface Props {
  snapshot: DashboardSnapshot | undefined;
  order: ProductOrder;
  onSort: (order: ProductOrder) => void;
  onDetail: OnDetail;
}

/**
 * The values must be valid `ProductOrder` names, as `Choice` passes them on to `onSort` unchanged.
 */
const ORDERS = [["quantity", "按成交件数"], ["income", "按预计收入"]] as const;

export function ProductRanking({ snapshot, order, onSort, onDetail }: Props) {
  // Before a snapshot arrives an empty list is ranked, so the panel shows its empty state instead
  // of failing.
  const rows = rankProducts(snapshot?.product_ranking ?? [], order);
  return (
    <section className="dash-panel dash-products">
      <PanelTitle title="商品热销 TOP10" meta="PRODUCTS" />
      <Choice label="商品排行方式" options={ORDERS} value={order} onChoose={onSort} />
      <div className="dash-list-head">
        <span>商品 / 店铺</span>
        <span>{order === "income" ? "预计收入" : "成交件数"}</span>
      </div>
      {rows.length === 0 && <Empty text="当前范围暂无商品明细" />}
      {rows.length > 0 && (
        <ol className="dash-scroll">
          {rows.map((row, index) => {
            // May still be empty when both fields are; the visible text then falls back to a fixed
            // caption, while the tooltip stays empty.
            const name = row.title || row.product_id;
            return (
              <li key={row.key}>
                <button type="button" className="dash-product" onClick={() => onDetail("product", row)}>
                  <Rank index={index} />
                  <span className="dash-thumb"><FallbackImage src={safeImage(row.image_url)} fallback={<Icon name="box" />} /></span>
                  <span className="dash-stack">
                    <b title={name}>{name || "商品标识待核对"}</b>
                    <small>{row.store_name || "历史店铺"} · {row.market || "站点未返回"}</small>
                  </span>
                  <span className="dash-product-value">{order === "income" ? <Income row={row} /> : <Quantity row={row} />}</span>
                </button>
              </li>
            );
          })}
        </ol>
      )}
      <footer className="dash-footnote">按店铺商品分别统计，件数不等于订单数。</footer>
    </section>
  );
}

/**
 * Shows the amount together with its badge, so a partial or missing income is recognisable in the
 * ranking too.
 */
const Income = ({ row }: { row: DashboardProductRow }) => <><Money amount={row.income} /><MoneyBadge amount={row.income} /></>;

/**
 * The badge warns that the quantity is incomplete as soon as at least one entry lacks its own,
 * i.e. from a `missing_quantity_count` of 1.
 */
const Quantity = ({ row }: { row: DashboardProductRow }) => (
  <>
    {quantityText(row)}
    {row.missing_quantity_count > 0 && <span className="dash-badge">部分数量</span>}
  </>
);
