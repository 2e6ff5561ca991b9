/*
 * Draws what `useKeywordPreview` returns: a waiting line, an error, the proposed titles, or a hint
 * while there is no question. It holds no state and asks for nothing itself.
 */
import type { HotKeywordPreview } from "../../../contracts/core/products";

/**
 * Limits the products drawn, not the counts: with 10 ready, the summary says 10 above four
 * articles.
 */
const SHOWN_PRODUCTS = 4;

/**
 * At most one of the three is in effect, since an answer brings either a preview or an error and
 * ends the waiting.
 */
interface Props {
  preview: HotKeywordPreview | undefined;
  previewError: string | undefined;
  previewing: boolean;
}

export function KeywordPreview({ preview, previewError, previewing }: Props) {
  return (
    <section className="catalog-management-preview">
      <strong>准备发布标题预览</strong>
      {previewing && <p role="status">正在核对标题长度…</p>}
      {previewError && (
        <p role="alert" className="catalog-management-error">
          {previewError}
        </p>
      )}
      {preview && <PreviewedTitles preview={preview} />}
      {!previewing && !previewError && !preview && <p className="muted-text">输入热搜词后显示准备发布标题预览。</p>}
    </section>
  );
}

/**
 * The summary takes its figures from the reply. Of the statuses that skip a product,
 * `already_prefixed` gets a wording of its own and others appear as they came.
 */
function PreviewedTitles({ preview }: { preview: HotKeywordPreview }) {
  return (
    <>
      <p>{`可修改 ${preview.ready} 个；将跳过 ${preview.skipped} 个。`}</p>
      {preview.items.slice(0, SHOWN_PRODUCTS).map((item) => (
        <article key={item.product_id}>
          <small>{`采集标题保持不变：${item.source_title}`}</small>
          {item.titles.map((title) => (
            <div key={title.scope}>
              <span>{`${title.scope}：${title.current}`}</span>
              <strong>{`→ ${title.proposed}`}</strong>
              <small className={title.errors.length ? "is-over" : "is-fitting"}>
                {`当前 ${title.current_length} → 添加后 ${title.proposed_length} / ${title.max_length} 字符`}
              </small>
            </div>
          ))}
          {item.status !== "ready" && (
            <em>{`将跳过：${item.status === "already_prefixed" ? "已包含该短语" : item.status}`}</em>
          )}
        </article>
      ))}
    </>
  );
}
