/*
 * Puts the dashboard page together: it holds the choices made on screen, derives the filters from
 * them, and hands the snapshot read for those filters to the panels. Data runs one way, from
 * account and market to an identity, from identity and filters to `useSnapshot`, and from there to
 * the panels, which report choices back through callbacks. The key returned by `useSnapshot` ties
 * the open detail and the export to the figures they were made from. One set of states serves both
 * the normal and the wall layout, so sort orders and the chosen metric survive a switch between
 * them.
 */
import { useEffect, useRef, useState } from "react";
import type { DashboardFilters, DashboardMarketRow } from "../../contracts/core/analytics";
import { useAccount } from "../account/account-session";
import { useActiveMarket } from "../market/active-market";
import { DialogGuard } from "../shared/page/dialog-guard";
import { presetDates, type DatePreset, type ProductOrder, type TrendMetric } from "./analytics-dashboard-model";
import { useToday } from "./dashboard/clock";
import { dashboardIdentity } from "./dashboard/dashboard-identity";
import { DashboardHeader } from "./dashboard/dashboard-header";
import type { DashboardDetail, OnDetail } from "./dashboard/detail-content";
import { DetailDialog } from "./dashboard/detail-dialog";
import { Filters } from "./dashboard/filters";
import { Globe } from "./dashboard/globe";
import { Money, MoneyBadge } from "./dashboard/money";
import { ProductRanking } from "./dashboard/product-ranking";
import { RecentOrders } from "./dashboard/recent-orders";
import { ScopeLine } from "./dashboard/scope-line";
import { Stats } from "./dashboard/stats";
import { StatusLines } from "./dashboard/status-lines";
import { StoreRanking } from "./dashboard/store-ranking";
import { Trend } from "./dashboard/trend";
import { useBrand } from "./dashboard/use-brand";
import { useDisplayMode } from "./dashboard/use-display-mode";
import { useExport } from "./dashboard/use-export";
import { useSnapshot } from "./dashboard/use-snapshot";

/**
 * One shared array, so the globe gets the same `rows` reference on each render while there is no
 * snapshot; a literal in the JSX would be a new array each time.
 */
const NO_MARKETS: DashboardMarketRow[] = [];

export default function AnalyticsDashboardPage() {
  const { session } = useAccount();
  const { activeMarket } = useActiveMarket();
  const { identity, account, mixed } = dashboardIdentity(session, activeMarket);
  const brand = useBrand();
  // The outermost element of the page, handed to `useDisplayMode` and attached in the JSX below.
  const root = useRef<HTMLDivElement>(null);
  const mode = useDisplayMode(root);

  const today = useToday();
  const [preset, setPreset] = useState<DatePreset>("7d");
  // Holds market, store and the custom dates. Its dates count only while the preset is "custom".
  const [chosen, setFilters] = useState<DashboardFilters>(() => ({ ...presetDates("7d"), market: "", store_key: "" }));
  // Preset dates are worked out on each render from `today`, not stored, so a page left open moves
  // to the new range when the day changes. Custom dates stay as chosen.
  const filters = preset === "custom" ? chosen : { ...chosen, ...presetDates(preset, today) };
  const [metric, setMetric] = useState<TrendMetric>("income");
  const [productOrder, setProductOrder] = useState<ProductOrder>("quantity");
  const [storeOrder, setStoreOrder] = useState<TrendMetric>("income");
  // Reads the system's wish for reduced motion once, as the starting value; after that only the
  // switch in the header changes it.
  const [motion, setMotion] = useState(() => !window.matchMedia("(prefers-reduced-motion: reduce)").matches);
  // The key of the figures is stored with the choice, so that a detail opened on one scope can be
  // told from the scope now on screen.
  const [detail, setDetail] = useState<DashboardDetail & { contextKey: string }>();

  const { controller, key, ...state } = useSnapshot(identity, filters, account);
  const { exporting, notice, closeNotice, exportData } = useExport(controller, key);
  // Turns the controller's `null` into `undefined`, the form in which the panels below receive a
  // snapshot that is not there.
  const snapshot = state.data ?? undefined;

  // Other figures: what was open belongs to the earlier ones.
  if (detail && detail.contextKey !== key) setDetail(undefined);

  // Another account: its markets and stores are others, and the wall screen is no longer this seller's.
  const shownIdentity = useRef(identity);
  // Taken out of `mode` so that the effect depends on this function alone and not on the whole
  // object.
  const { leave } = mode;
  useEffect(() => {
    // On mount the ref already equals the identity, so the filters and the display mode are reset
    // only by a later change.
    if (shownIdentity.current === identity) return;
    shownIdentity.current = identity;
    leave();
    // Dates and preset carry over to the next account; only market and store are dropped. The
    // updater form keeps `chosen` out of the dependencies.
    setFilters((current) => ({ ...current, market: "", store_key: "" }));
  }, [identity, leave]);

  const showDetail: OnDetail = (kind, item) => setDetail({ kind, item, contextKey: key });
  // Choosing the selected market again lifts the filter: "MX" while "MX" is set gives "". The
  // store is cleared too, since it may not belong to the new market. Spreading `filters` rather
  // than `chosen` also stores the dates now in force.
  const toggleMarket = (code: string) =>
    setFilters({ ...filters, market: code === filters.market ? "" : code, store_key: "" });

  // Built once here because both layouts use it, in different places.
  const products = <ProductRanking snapshot={snapshot} order={productOrder} onSort={setProductOrder} onDetail={showDetail} />;
  const lists = (
    <div className="dash-row is-lists">
      <StoreRanking snapshot={snapshot} order={storeOrder} onSort={setStoreOrder} onDetail={showDetail} />
      <RecentOrders snapshot={snapshot} onDetail={showDetail} />
    </div>
  );

  // The detail dialog needs both a selection and a snapshot, so it disappears as soon as the
  // figures are cleared. Its key joins kind, item and scope, which mounts a fresh guard and dialog
  // when one of them changes instead of reusing the state of the last one.
  return (
    <div
      ref={root}
      className={[
        "analytics-dashboard",
        mode.isFullScreen && "is-full-screen",
        !motion && "is-still",
        !snapshot && "is-waiting",
      ].filter(Boolean).join(" ")}
      data-branding-preserve="true"
      data-analytics-mode={mode.view}
      data-window-full={mode.fillsWindow}
    >
      <div className="dash-frame">
        <DashboardHeader brand={brand} mode={mode} motion={motion} onMotion={() => setMotion(!motion)} />
        <div className="dash-bar">
          <Filters
            filters={filters}
            onFilters={setFilters}
            preset={preset}
            onPreset={setPreset}
            options={snapshot?.options}
            disabled={!identity}
          />
          <ScopeLine
            filters={filters}
            snapshot={snapshot}
            exporting={exporting}
            loading={state.loading}
            canRead={identity !== ""}
            onDefinitions={() => showDetail("definitions")}
            onExport={(kind) => void exportData(kind)}
            onRefresh={() => void controller.load()}
          />
        </div>
        <StatusLines state={state} mixed={mixed} notice={notice} onCloseNotice={closeNotice} onCoverage={() => showDetail("coverage")} />

        {mode.view === "normal" ? (
          <>
            <Stats snapshot={snapshot} onDetail={showDetail} />
            <div className="dash-row is-overview">
              {products}
              <Globe rows={snapshot?.markets ?? NO_MARKETS} selected={filters.market} onSelect={toggleMarket} motion={motion} />
              <Trend snapshot={snapshot} metric={metric} onMetric={setMetric} />
            </div>
            {lists}
          </>
        ) : (
          <>
            <div className="dash-row is-wall">
              <Stats snapshot={snapshot} onDetail={showDetail} withIncome={false} />
              <section className="dash-hero">
                <p>所选范围预计收入</p>
                <strong><Money amount={snapshot?.metrics.income} /></strong>
                <p>平台预计 · 非实际到账或利润 {snapshot && <MoneyBadge amount={snapshot.metrics.income} />}</p>
                <Trend snapshot={snapshot} metric={metric} onMetric={setMetric} wide />
              </section>
              {products}
            </div>
            {lists}
          </>
        )}
        <footer className="dash-footer">
          <span>按真实店铺和订单号去重 · 预计收入与订单金额分开 · 空心点：已知部分 · 缺失处断开</span>
          <span>{brand} / COMMERCE INTELLIGENCE</span>
        </footer>
      </div>
      {detail && snapshot && (
        <DialogGuard key={`${detail.kind}/${detail.item?.key}/${snapshot.scope_key}`} onClose={() => setDetail(undefined)}>
          <DetailDialog selection={detail} snapshot={snapshot} onClose={() => setDetail(undefined)} />
        </DialogGuard>
      )}
    </div>
  );
}
