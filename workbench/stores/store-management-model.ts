// The stores of this computer and those of the member account, merged into the rows of the stores page.
import type { BusinessMode } from "../../contracts/bridge";
import type { CloudBindingSnapshot, CloudStoreBinding, StoreCredential } from "../../contracts/core/stores";
import { dateFormatter } from "../shared/date-formatter";
import { externalStoreId, isFullManagedStore, isRetiredStore, siteIdentity, storeMode, storeSite } from "./store-identity";

export { externalStoreId, isFullManagedStore, isRetiredStore, storeSite } from "./store-identity";

/**
 * "current" lists the active market's stores and those without a known site, but no full-managed
 * ones; "full" lists just the latter.
 */
export type StoreScope = "current" | "all" | "full";

interface RowMarks {
  /**
   * Read from the record before `market_code` is replaced by the resolved site. A lone unsupported
   * "UK" becomes "" in the row, and without this mark the conflict would no longer be visible
   * there.
   */
  _siteConflict: boolean;
  /**
   * True exactly when `_identityReason` is not empty.
   */
  _identityAmbiguous: boolean;
  /** Why the row's identity is in doubt; empty when it is not. */
  _identityReason: string;
  _localRetiredCount: number;
  /** The store belongs to another site than the active market. */
  _crossSite: boolean;
}

export interface LocalStoreRow extends StoreCredential, RowMarks {
  /**
   * Null also when the account does know the store but a conflict kept the two from being paired.
   */
  _cloud: CloudStoreBinding | null;
  _cloudOnly: false;
  /**
   * False when `market_code` was filled in from the account or stayed empty; `canUseLocalActions`
   * then refuses.
   */
  _localSiteKnown: boolean;
}

/** Stands for a store of the account that this computer does not know yet. */
export interface PlaceholderStoreRow extends RowMarks {
  /**
   * Made up from id, site and position, since no local record exists; the position keeps two
   * bindings of the same store apart.
   */
  id: string;
  store_name: string;
  supplier_id: string;
  store_id: string;
  market_code: string;
  supplier_business_mode: BusinessMode | null;
  auth_status: "已授权" | "待授权";
  available: false;
  remark: "";
  _cloud: CloudStoreBinding;
  _cloudOnly: true;
}

/**
 * `_cloudOnly` tells the two kinds apart and narrows the type wherever it is tested.
 */
export type StoreRow = LocalStoreRow | PlaceholderStoreRow;

/** The account's stores in a snapshot: under either name, or none. */
export function boundStores(snapshot: Partial<CloudBindingSnapshot> | null | undefined): CloudStoreBinding[] {
  // An empty `stores` array still wins over `pending`; null or any other value that is not an
  // array is passed over.
  return [snapshot?.stores, snapshot?.pending].find(Array.isArray) ?? [];
}

/**
 * Pairs each current local store with the account's binding of the same SHEIN id, then adds a
 * placeholder for every binding left over. A doubtful identity prevents pairing, so both sides
 * stay visible as separate rows that carry the same reason. Retired records merely contribute a
 * count.
 */
export function mergeStoreRows(
  localStores: readonly StoreCredential[] | null | undefined,
  snapshot: Partial<CloudBindingSnapshot> | null | undefined,
  activeMarket: string,
  scope: StoreScope = "current",
): StoreRow[] {
  const local = Array.isArray(localStores) ? (localStores as readonly StoreCredential[]) : [];
  const current = local.filter((store) => !isRetiredStore(store));
  const bindings = boundStores(snapshot);
  const currentById = indexByIdentity(current);
  const bindingsById = indexByIdentity(bindings);
  const retiredById = indexByIdentity(local.filter(isRetiredStore));
  const market = activeMarket.trim().toUpperCase();

  const reasonOf = (id: string) => conflictReason(id, currentById.get(id) ?? [], bindingsById.get(id) ?? []);
  const marksOf = (id: string, record: StoreCredential | CloudStoreBinding, site: string): RowMarks => {
    const reason = reasonOf(id);
    // The account may report its own count of retired records. The larger count is taken, not the
    // sum: one record here and three reported give 3. A reported value that is not an integer
    // counts as 0.
    const reported = bindingsById.get(id)?.[0]?.localRetiredCount;
    return {
      _siteConflict: siteIdentity(record).conflict,
      _identityAmbiguous: reason !== "",
      _identityReason: reason,
      _localRetiredCount: Math.max(retiredById.get(id)?.length ?? 0, Number.isInteger(reported) ? Number(reported) : 0),
      _crossSite: !isFullManagedStore(record) && site !== "" && site !== market,
    };
  };

  // Holds the binding objects themselves, not their ids, so of several bindings with one id each
  // is judged separately.
  const used = new Set<CloudStoreBinding>();
  const localRows = current.map((store): LocalStoreRow => {
    const id = externalStoreId(store);
    // With a reason the binding is neither attached nor marked as used, which is what makes it
    // turn up as a placeholder below.
    const binding = reasonOf(id) ? undefined : bindingsById.get(id)?.[0];
    if (binding) used.add(binding);
    const ownSite = storeSite(store);
    // The local site comes first; the account's fills a gap. An unpaired store has no binding to
    // ask and keeps "".
    const site = ownSite || storeSite(binding);
    return {
      ...store,
      market_code: site,
      _cloud: binding ?? null,
      _cloudOnly: false,
      _localSiteKnown: ownSite !== "",
      ...marksOf(id, store, site),
    };
  });
  // Must run after the local rows, which fill `used`. `position` counts through all bindings,
  // paired ones included.
  const placeholders = bindings.flatMap((binding, position): PlaceholderStoreRow[] => {
    if (used.has(binding)) return [];
    const id = externalStoreId(binding);
    const site = storeSite(binding);
    return [
      {
        id: `cloud:${id}:${site}:${position}`,
        store_name: binding.localName || binding.displayName || "待接入店铺",
        supplier_id: id,
        store_id: id,
        market_code: site,
        supplier_business_mode: binding.businessMode,
        auth_status: binding.configured ? "已授权" : "待授权",
        available: false,
        remark: "",
        _cloud: binding,
        _cloudOnly: true,
        ...marksOf(id, binding, site),
      },
    ];
  });
  // The scope is applied last. Filtering the local stores earlier would leave their bindings
  // unpaired and show stores of other sites as not yet connected.
  return [...localRows, ...placeholders].filter((row) => isInScope(row, scope, market));
}

function isInScope(row: StoreRow, scope: StoreScope, market: string): boolean {
  if (scope === "all") return true;
  if (scope === "full") return isFullManagedStore(row);
  // A row without a known site passes in every market, so it does not vanish from the default
  // list.
  return !isFullManagedStore(row) && ["", market].includes(storeSite(row));
}

function indexByIdentity<Item extends StoreCredential | CloudStoreBinding>(records: readonly Item[]): Map<string, Item[]> {
  const index = new Map<string, Item[]>();
  for (const record of records) {
    const id = externalStoreId(record);
    // Records without a valid id are left out, or unrelated stores would be grouped under "".
    // `conflictReason` gives them a reason of their own.
    if (!id) continue;
    const same = index.get(id);
    if (same) same.push(record);
    else index.set(id, [record]);
  }
  return index;
}

/** Why the records of one store id cannot be taken for one store, or "". */
function conflictReason(id: string, stores: readonly StoreCredential[], bindings: readonly CloudStoreBinding[]): string {
  if (!id) return "店铺ID无效，请同步核对后再操作。";
  if (stores.length > 1) return "本机存在多条当前店铺记录，请核对后再操作。";
  if (bindings.length > 1) return "云端存在多条同ID店铺记录，请核对后再操作。";
  // The checks above leave at most one record on each side, and either may be undefined from here
  // on.
  const [store] = stores;
  const [binding] = bindings;
  if (siteIdentity(store).conflict || siteIdentity(binding).conflict) return "店铺站点信息冲突或不受支持，请同步核对后再操作。";
  // The account's own doubt about the match counts even when there is no local store to compare.
  if (binding?.localMatchAmbiguous || binding?.localMatchKind === "ambiguous") {
    return binding.localMatchReason || "店铺对应关系不唯一，请同步核对。";
  }
  // With one side missing there is nothing to contradict, so a store known to one side alone is
  // not in doubt.
  if (!store || !binding) return "";
  const matched = String(binding.localStoreId ?? "");
  // A blank `localStoreId` says nothing about the match; a filled one must equal the local
  // record's `id`, not the SHEIN id.
  if (matched.trim() && matched !== store.id) return "云端对应的本机店铺记录不一致，请同步核对。";
  if (differ(storeSite(store), storeSite(binding))) return "本机与云端店铺站点不一致，请核对后再操作。";
  if (differ(storeMode(store), storeMode(binding))) return "本机与云端店铺经营模式不一致，请核对后再操作。";
  return "";
}

/**
 * An empty value means unknown, not different: "US" against "" passes, "US" against "GB" differs.
 */
const differ = (left: string, right: string) => left !== "" && right !== "" && left !== right;

/** Whether the row offers what works on this computer: remark, products, browser environment, purchase orders. */
export function canUseLocalActions(row: StoreRow | null | undefined, activeMarket: string): row is LocalStoreRow {
  // The guard also tells the type checker that the row is a local one, which the test of
  // `_cloudOnly` ensures. A site borrowed from the account is not enough for actions on this
  // computer.
  if (!row || row._cloudOnly || isRetiredStore(row) || !externalStoreId(row) || row._identityAmbiguous || !row._localSiteKnown) return false;
  const site = storeSite(row);
  // A full-managed store may be used under any active market; the others must match it.
  return site !== "" && (isFullManagedStore(row) || site === activeMarket.trim().toUpperCase());
}

/** Whether the row offers what works on the account's binding. */
export function canManageCloudBinding(row: StoreRow | null | undefined): boolean {
  // A disabled binding can still be managed. A missing `bindingStatus` counts as bound, while any
  // other value than "bound" refuses.
  const binding = row?._cloud;
  if (!binding || row._identityAmbiguous) return false;
  const id = externalStoreId(row);
  return (
    id !== "" &&
    id === externalStoreId(binding) &&
    ["active", "disabled"].includes(binding.status) &&
    typeof binding.configured === "boolean" &&
    (binding.bindingStatus ?? "bound") === "bound"
  );
}

/** As `storeMode`, with the account's word where this computer has none. */
export const rowMode = (row: StoreRow): BusinessMode | "" =>
  storeMode({ supplier_business_mode: row.supplier_business_mode || row._cloud?.businessMode });

/**
 * Unlike `isFullManagedStore`, this also believes the account when the row itself has no mode.
 */
export const isFullManagedRow = (row: StoreRow): boolean => rowMode(row) === "FULL_MANAGED";

export interface AuthorizationDisplay {
  color: "red" | "orange" | "green" | "default";
  label: string;
  detail: string;
}

/**
 * The order of the checks is the ranking: failure, disabled, missing, then saved. A store that is
 * "已授权" here but "missing" on the platform therefore reads "待授权", not green.
 */
export function authorizationDisplay(row: StoreRow): AuthorizationDisplay {
  const status: string = row.auth_status;
  const platform = row._cloud?.platformAuthorization?.status;
  if (status === "授权失败") return { color: "red", label: "授权需处理", detail: "本机记录授权失败，请重新授权或核查运营能力。" };
  if (status === "已停用" || row._cloud?.status === "disabled") return { color: "default", label: "已停用", detail: "店铺已停用或解除绑定。" };
  if (platform === "missing" || status === "待授权") return { color: "orange", label: "待授权", detail: "请完成SHEIN平台授权。" };
  if (platform === "configured" || status === "已授权") {
    return { color: "green", label: "授权已保存", detail: "平台未返回到期时间；在线可用性请查看运营能力。" };
  }
  return { color: "default", label: "授权待核对", detail: "尚未取得完整授权状态。" };
}

export function storeNeedsAttention(row: StoreRow): boolean {
  // Anything but green counts, so disabled stores and those with an unclear state are included,
  // not just failed ones.
  return row._cloudOnly || row._identityAmbiguous || authorizationDisplay(row).color !== "green";
}

const toTheMinute = dateFormatter({
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
});

export function expiryDisplay(timestamp: string): { date: string } {
  const instant = new Date(timestamp);
  // An unreadable text gives a Date whose time is NaN instead of throwing, so it has to be caught
  // before formatting.
  return { date: Number.isNaN(instant.getTime()) ? "期限格式无效" : toTheMinute(instant) };
}
