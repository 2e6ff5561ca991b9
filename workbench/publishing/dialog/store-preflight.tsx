/*
 * Asks the Core whether each chosen store may take the products, and shows the outcome. The
 * preflight sends one request per store, turns each answer into a reason text and splits the ids
 * into allowed and blocked by whether that text is empty. The warning takes the blocked stores,
 * together with the stores already submitted, and lists both in one dialog.
 */
import { Alert, type App } from "antd";
import type { StoreCredential } from "../../../contracts/core/stores";
import { runStorePreflight } from "../../core-api/publication";
import { errorMessageOr } from "../../shared/requests/error-message";
import { storeDisplayName } from "./store-display-name";
import "./store-preflight.css";

export interface BlockedStore {
  storeId: string;
  storeName: string;
  reason: string;
}

export interface SubmittedStore {
  storeId: string;
  storeName: string;
  /**
   * Number of publish tasks submitted for this store, as quoted in the success line.
   */
  submittedCount: number;
}

export interface PreflightResult {
  allowedStoreIds: string[];
  blockedStores: BlockedStore[];
}

/** Asks for every chosen store whether it takes the products; a store that cannot be asked counts as blocked. */
export async function preflightPublishStores(
  stores: readonly StoreCredential[],
  storeIds: readonly string[],
  productCount: number,
  skcCount: number,
): Promise<PreflightResult> {
  // All requests start at once. `blockReason` turns a failed request into a text, so one
  // unreachable store doesn't reject the whole check.
  const reasons = await Promise.all(storeIds.map((storeId) => blockReason(storeId, productCount, skcCount)));
  const result: PreflightResult = { allowedStoreIds: [], blockedStores: [] };
  // `Promise.all` keeps the order of its input, so the index pairs each id with its own reason and
  // both lists follow the order of the choice.
  storeIds.forEach((storeId, index) => {
    const reason = reasons[index];
    // An id without a record is still sorted; it merely appears under its id instead of a name.
    const store = stores.find(({ id }) => id === storeId);
    if (reason) result.blockedStores.push({ storeId, storeName: store ? storeDisplayName(store) : storeId, reason });
    else result.allowedStoreIds.push(storeId);
  });
  return result;
}

/**
 * An empty text means that the store may publish; any other text is the reason shown to the user.
 */
async function blockReason(storeId: string, productCount: number, skcCount: number): Promise<string> {
  try {
    // Both counts are raised to at least 1, so a count of 0 still asks about one product and one
    // SKC.
    const { allowed, reason } = await runStorePreflight({
      store_credential_id: storeId,
      required_product_count: Math.max(1, productCount),
      required_skc_count: Math.max(1, skcCount),
    });
    // Only an explicit true allows. A refusal with an empty reason needs the fallback text, since
    // "" would put the store among the allowed ones.
    return allowed === true ? "" : reason || "店铺当前不可发布";
  } catch (error) {
    return errorMessageOr(error, "店铺发品资格检查失败，请稍后重试");
  }
}

/** `modal` comes from `App.useApp()`. */
export function showBlockedStoresWarning(
  modal: ReturnType<typeof App.useApp>["modal"],
  blockedStores: readonly BlockedStore[],
  submittedStores: readonly SubmittedStore[],
): void {
  // Without blocked stores nothing opens, even when there are submitted stores to report.
  if (!blockedStores.length) return;
  // The close icon, the Escape key and a click on the mask are switched off, so the user has to
  // confirm with the button.
  modal.warning({
    title: "部分店铺未提交发布",
    width: 620,
    centered: true,
    closable: false,
    keyboard: false,
    mask: { closable: false },
    okText: "我知道了",
    content: (
      <div className="store-preflight-results">
        {blockedStores.map(({ storeId, storeName, reason }) => (
          <Alert key={storeId} type="error" title={`店铺 ${storeName} 不可发布，原因：${reason}`} />
        ))}
        {submittedStores.map(({ storeId, storeName, submittedCount }) => (
          <Alert key={storeId} type="success" title={`店铺 ${storeName} 已提交 ${submittedCount} 个发布任务`} />
        ))}
      </div>
    ),
  });
}
