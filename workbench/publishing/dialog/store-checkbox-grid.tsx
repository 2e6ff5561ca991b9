/*
 * Draws the stores as a group of checkboxes whose selection lives outside, in the form item that
 * passes `value` and `onChange`. Each checkbox carries a caption and a tooltip with the store's
 * facts. The quota lines are worked out from the required product count and serve as information
 * only: no store is disabled because of them.
 */
import { Checkbox, Spin, Tooltip } from "antd";
import type { StoreCredential } from "../../../contracts/core/stores";
import { businessModeLabel } from "../../shared/business-mode";
import { marketLabel } from "../../shared/markets";
import { storeDisplayName } from "./store-display-name";
import { optionalBoolean, publishBlockReason, quotaLabel } from "./store-quota";
import "./store-checkbox-grid.css";

interface Props {
  stores: readonly StoreCredential[];
  loading?: boolean;
  /** How many products each store is to take; a quota too small for them is told, not enforced. */
  requiredProductCount?: number;
  /**
   * When false, the count is not passed on, and the tooltip drops both quota lines and the hint.
   */
  showQuota?: boolean;
  /** Given by the form item around the grid. */
  id?: string;
  value?: string[];
  /**
   * Receives the whole new selection, not just the store that was toggled; the ids are turned to
   * text because the group's values may be of other types.
   */
  onChange?: (storeIds: string[]) => void;
}

/** The choice of stores in every publish form. */
export function StoreCheckboxGrid({
  stores, loading = false, requiredProductCount = 1, showQuota = true, id, value = [], onChange,
}: Props) {
  return (
    <Spin spinning={loading}>
      <Checkbox.Group
        {...(id && { id })}
        className="shein-store-checkbox-grid"
        value={value}
        onChange={(storeIds) => onChange?.(storeIds.map(String))}
      >
        {stores.map((store) => (
          <Checkbox key={store.id} value={store.id}>
            <Tooltip title={<StoreFacts store={store} quotaFor={showQuota ? requiredProductCount : undefined} />}>
              <span className="shein-store-checkbox-name">{caption(store)}</span>
            </Tooltip>
          </Checkbox>
        ))}
      </Checkbox.Group>
    </Spin>
  );
}

/**
 * A remark of blanks alone counts as none. The display name follows in brackets, so stores with
 * the same remark can still be told apart.
 */
function caption(store: StoreCredential): string {
  const remark = store.remark?.trim();
  return remark ? `${remark}（${storeDisplayName(store)}）` : storeDisplayName(store);
}

function StoreFacts({ store, quotaFor }: { store: StoreCredential; quotaFor: number | undefined }) {
  const remark = store.remark?.trim();
  // With `quotaFor` 3 and an `availableLimit` of 2 the hint says that 3 are needed and 2 remain;
  // with 3 remaining it is empty and its line is left out.
  const hint = quotaFor === undefined ? "" : publishBlockReason(store, quotaFor);
  return (
    <div className="shein-store-checkbox-tooltip">
      <div>店铺：{storeDisplayName(store)}</div>
      {remark && <div>备注：{remark}</div>}
      <div>业务类型：{businessModeLabel(store.supplier_business_mode)}</div>
      <div>地区：{marketLabel(store.market_code) || "-"}</div>
      <div>币种：{store.site_currency || "-"}</div>
      {quotaFor !== undefined && (
        <>
          <div>发品额度：{quotaLabel(store.product_quota, "availableLimit", "totalLimit")}</div>
          <div>在架额度：{shelfQuotaText(store.shelf_quota)}</div>
        </>
      )}
      {hint && <div>额度提示：{hint}</div>}
    </div>
  );
}

/**
 * Only a `need` that reads as false, such as false, 0 or "0", means unlimited. A missing or
 * unreadable flag falls through to the numbers, which give "-" when the remaining count can't be
 * read.
 */
function shelfQuotaText(quota: StoreCredential["shelf_quota"]): string {
  return optionalBoolean(quota?.need) === false ? "不限" : quotaLabel(quota, "remain_count", "total_quota_count");
}
