/*
 * Renders the dialog in which heat pictures are picked by SKC and sent off for deletion. The data
 * and the actions come from the session: the components read session.state while rendering and
 * answer clicks by calling its methods. Nothing here subscribes to the session, so new state shows
 * when the owner renders again.
 */
import { RowButton } from "../../shared/table/row-button";
import { CleanupRowCard } from "./cleanup-row-card";
import { isCorrection, pendingProducts, rowsOf, type CleanupProduct } from "./cleanup-rows";
import type { CleanupSession } from "./cleanup-session";
import "./heat-cleanup.css";

interface Props {
  session: CleanupSession;
  onClose: () => void;
}

/**
 * While busy, the close button is disabled and a stop button appears, which is itself disabled
 * once stopping is set. Submitting needs three things: no run under way, the tick of
 * acknowledgement and at least one pending row.
 */
export function CleanupDialog({ session, onClose }: Props) {
  const { products, summary, busy, stopping, acknowledged } = session.state;

  // Counts rows and not products: two pending products with three rows and one row give 4.
  const pending = pendingProducts(products).reduce((count, { rows }) => count + rows.length, 0);
  return (
    <>
      <header className="heat-cleanup-head">
        <div>
          <h2>按 SKC 删除热图</h2>
          <p>逐款核对 · 同商品合并提交 · 保留未完成项</p>
        </div>
        <RowButton aria-label="关闭热图处理" disabled={busy} onClick={onClose}>×</RowButton>
      </header>
      <Tools session={session} />
      <p className="heat-cleanup-summary" role="status">{summary}</p>
      <div className="heat-cleanup-body">
        {products.map((product) => <ProductSection key={product.spu_name} product={product} session={session} />)}
      </div>
      <footer className="heat-cleanup-foot">
        <label>
          <input
            type="checkbox"
            className="row-tick"
            checked={acknowledged}
            disabled={busy}
            onChange={(event) => session.acknowledge(event.target.checked)}
          />
          我已核对选中的图片，确认它们是需要删除的热图。
        </label>
        {busy && <RowButton disabled={stopping} onClick={session.stop}>停止后续处理</RowButton>}
        <RowButton look="primary" disabled={busy || !acknowledged || !pending} onClick={() => void session.submit()}>
          {busy ? "处理中…" : <span>确认处理 <span>{pending}</span> 个 SKC</span>}
        </RowButton>
      </footer>
    </>
  );
}

/**
 * These buttons act across all products. Besides being locked while busy, those that select or
 * retry are disabled when there is no row for them.
 */
function Tools({ session }: { session: CleanupSession }) {
  const { products, busy, batchArmed } = session.state;
  const rows = rowsOf(products);
  const corrections = rows.filter(isCorrection);
  // Gates both clearing and retrying. The retry button calls the same session method before and
  // after batchArmed is set, and only its label changes here, so the two-step confirmation rests
  // with the session.
  const chosen = corrections.filter(({ correctionSelected }) => correctionSelected).length;
  return (
    <div className="heat-cleanup-tools">
      <RowButton disabled={busy} onClick={() => void session.load()}>重新检查未完成项</RowButton>
      <RowButton disabled={busy || !rows.some(({ editable }) => editable)} onClick={session.selectCandidates}>为待确认款选前4张</RowButton>
      <RowButton disabled={busy || !corrections.length} onClick={session.selectCorrections}>全选可重新检查项</RowButton>
      <RowButton disabled={busy || !chosen} onClick={session.clearCorrections}>清空重新检查选择</RowButton>
      <RowButton disabled={busy || !chosen} onClick={() => void session.retrySelected()}>
        {batchArmed
          ? <span>确认已修正，重新检查 <span>{chosen}</span> 项</span>
          : <span>批量资料已修正（<span>{chosen}</span>）</span>}
      </RowButton>
      <p>红框图片将被删除；方形图与色块图请谨慎核对。已修正商品资料的失败项，可勾选后批量重新检查。</p>
    </div>
  );
}

/**
 * An error replaces the text for an empty product but does not hide rows that are present. Rows
 * are keyed by skc_name, which must therefore be unique within a product.
 */
const ProductSection = ({ product, session }: { product: CleanupProduct; session: CleanupSession }) => (
  <section className="heat-cleanup-product">
    <h3>{product.title || product.spu_name}</h3>
    <p className="muted-text">{product.spu_name}</p>
    {product.error && <p className="heat-cleanup-error" role="alert">{product.error}</p>}
    {!product.error && !product.items.length && <p className="muted-text">没有可处理的 SKC 图片组</p>}
    {product.items.map((row) => <CleanupRowCard key={row.skc_name} row={row} session={session} />)}
  </section>
);
