/*
 * Shows the head of the store page: figures about the account and the list, the button that syncs
 * the account's stores, and the choices of scope and view. It keeps no state of its own; choices
 * go up through callbacks, and the figures are worked out from the workspace and rows on each
 * render.
 */
import { Alert, Button } from "antd";
import type { ReactNode } from "react";
import { boundStores, expiryDisplay, storeNeedsAttention, type StoreRow, type StoreScope } from "./store-management-model";
import type { StoreWorkspace } from "./use-store-workspace";

export type StoreView = "all" | "issues" | "pending";

interface Props {
  workspace: StoreWorkspace;
  /** Every row of the scope, whatever the filters below hide; absent until they are known. */
  rows: readonly StoreRow[] | undefined;
  scope: StoreScope;
  onScope: (scope: StoreScope) => void;
  activeMarket: string;
  view: StoreView;
  onView: (view: StoreView) => void;
}

/**
 * Every scope must have a caption, whereas hints are optional: the current scope has none, and its
 * hint line is left out.
 */
const SCOPE_FIGURES: Readonly<Record<StoreScope, string>> = { current: "当前站点列表", all: "全部站点列表", full: "全托管店铺" };
const SCOPE_HINTS: Readonly<Partial<Record<StoreScope, string>>> = {
  full: "全托管按平台供货模式管理，不随左下角销售站点切换",
  all: "其他站点的店铺仅供查看。执行商品或本机环境操作前，请先切换左下角站点。",
};

export function StoreWorkspaceSummary({ workspace, rows, scope, onScope, activeMarket, view, onView }: Props) {
  const { snapshot, loading, busy, error, notice } = workspace;
  // Counted from the account snapshot, so this figure does not move with the scope or the filters.
  const bound = boundStores(snapshot).length;
  // A dash stands for "not known" and 0 for a real count. While loading or after an error, a bound
  // count of 0 is shown as a dash, but a count of 5 from an earlier snapshot stays visible. The
  // other three figures show a dash as long as the rows are undefined.
  return (
    <section className="store-workspace" aria-label="账号店铺概况">
      <div className="store-workspace-head">
        <div>
          <h3>账号店铺</h3>
          <p>SHEIN授权、平台额度和本机环境分别核对。</p>
        </div>
        <dl className="store-workspace-figures">
          <Figure caption="账号店铺记录" value={(loading || error) && !bound ? "—" : bound} />
          <Figure caption={SCOPE_FIGURES[scope]} value={rows?.length ?? "—"} />
          <Figure caption="待接入本机" value={rows?.filter((row) => row._cloudOnly).length ?? "—"} />
          <Figure caption="需要核对" value={rows?.filter(storeNeedsAttention).length ?? "—"} />
        </dl>
        <Button type="primary" disabled={busy} onClick={() => void workspace.sync()}>
          {busy ? "同步中…" : "同步账号店铺"}
        </Button>
      </div>
      <div className="store-workspace-choices">
        <Choice
          label="店铺站点范围"
          chosen={scope}
          onChoose={onScope}
          options={[["current", `当前站点 · ${activeMarket}`], ["all", "全部站点"], ["full", "全托管店铺"]]}
        />
        <Choice label="店铺接入筛选" chosen={view} onChoose={onView} options={[["all", "全部记录"], ["issues", "需要核对"], ["pending", "待接入本机"]]} />
        <span className="store-workspace-synced">最近同步：{snapshot.synced_at ? expiryDisplay(snapshot.synced_at).date : "尚未同步"}</span>
      </div>
      {SCOPE_HINTS[scope] && <p className="store-workspace-hint">{SCOPE_HINTS[scope]}</p>}
      {error && <p className="store-workspace-error" role="alert">{error}</p>}
      {notice && <Alert type="success" role="status" title={notice} closable={{ "aria-label": "关闭提示" }} />}
    </section>
  );
}

const Figure = ({ caption, value }: { caption: string; value: ReactNode }) => (
  <div>
    <dt>{caption}</dt>
    <dd>{value}</dd>
  </div>
);

interface ChoiceProps<Value extends string> {
  label: string;
  chosen: Value;
  onChoose: (value: Value) => void;
  options: readonly (readonly [Value, string])[];
}

/**
 * The type parameter ties the options to the callback, so a scope choice cannot be given view
 * values. The chosen option is told to assistive technology by aria-pressed; pressing it again
 * simply reports the same value once more.
 */
function Choice<Value extends string>({ label, chosen, onChoose, options }: ChoiceProps<Value>) {
  return (
    <div className="store-workspace-choice" role="group" aria-label={label}>
      {options.map(([value, caption]) => (
        <button key={value} type="button" aria-pressed={value === chosen} onClick={() => onChoose(value)}>
          {caption}
        </button>
      ))}
    </div>
  );
}
