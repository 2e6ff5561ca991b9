/*
 * Renders two cells of facts about a store: its authorization state, as the model words it, and a
 * fold-out list of details with fallbacks for what is missing.
 */
import { authorizationDisplay, expiryDisplay, externalStoreId, type StoreRow } from "./store-management-model";

export function StoreAuthorizationCell({ store }: { store: StoreRow }) {
  const { color, label, detail } = authorizationDisplay(store);
  return (
    <div className="store-authorization">
      <span className={`store-tag is-${color}`}>{label}</span>
      <small>{detail}</small>
    </div>
  );
}

export function StoreDetails({ store }: { store: StoreRow }) {
  // `authorized_at` belongs to local rows; testing `_cloudOnly` first narrows the union so that
  // the field can be read. A placeholder therefore shows "未返回".
  const authorizedAt = store._cloudOnly ? undefined : store.authorized_at;
  return (
    <details className="store-details">
      <summary>店铺详情</summary>
      <dl>
        <dt>备注</dt>
        <dd>{store.remark || "暂无备注"}</dd>
        <dt>本机授权记录时间</dt>
        <dd>{authorizedAt ? expiryDisplay(authorizedAt).date : "未返回"}</dd>
        <dt>平台授权到期</dt>
        <dd>平台未返回，不能据此判定长期有效。</dd>
        <dt>店铺 ID</dt>
        <dd>{externalStoreId(store) || "待核对"}</dd>
        {store._localRetiredCount > 0 && (
          <>
            <dt>历史授权记录</dt>
            <dd>保留 {store._localRetiredCount} 条已停用记录供历史核对，不计入当前店铺。</dd>
          </>
        )}
      </dl>
    </details>
  );
}
