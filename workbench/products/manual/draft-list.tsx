/*
 * Lists the seller's own products page by page, with search, refresh and the actions on each row.
 * Everything comes from the `editor` prop: its `list` holds the page and loads others, while its
 * own methods create, open, copy and archive drafts. `loaded` and `failure` together choose what
 * shows besides the rows: a loading text, an error in its place, an alert above the table once
 * something has been loaded, or an invitation to create the first product.
 */
import { Button } from "antd";
import type { ManualProductDraft } from "../../../contracts/core/manual-products";
import { productAssetThumbnailUrl } from "../../core-api/products";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { formatDateTime } from "../../shared/date-time";
import { RenderGuard } from "../../shared/page/render-guard";
import { StaleListAlert } from "../../shared/page/stale-list-alert";
import { ErrorState, LoadingState } from "../../shared/page/state-view";
import { RowButton } from "../../shared/table/row-button";
import { withoutCode } from "../../shared/requests/without-code";
import { TableTag, type TagColor } from "../../shared/table/table-tag";
import type { DraftEditor } from "./use-draft-editor";
import { PAGE_SIZE } from "./use-draft-list";

/**
 * Keyed by the status text itself. A status that isn't listed, such as the 编辑中 of a draft without
 * a publication, falls back to the default colour.
 */
const STATUS_COLORS: Readonly<Partial<Record<string, TagColor>>> = {
  排队中: "blue",
  发布中: "processing",
  发布成功: "green",
  发布失败: "red",
};

export function DraftList({ editor }: { editor: DraftEditor }) {
  // `error` is also the key of its paragraph: a different message mounts a new element, so the
  // `bringIntoView` ref runs again and scrolls to it.
  const { list, busy, error, createDraft } = editor;
  // A search starts at page 1, because a narrower result may not reach the present page; refresh
  // and retry call `load` without a page. The pager ends where `page * PAGE_SIZE` reaches `total`:
  // with 20 to a page and 45 items, page 3 is the last, as 60 covers 45.
  const { items, total, page, search, setSearch, load, loaded, failure } = list;
  return (
    <section className="table-page-card">
      <div className="mp-list-tools">
        <input
          type="search"
          className="mp-input"
          aria-label="搜索自主商品"
          placeholder="搜索商品标题"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onKeyDown={(event) => {
            // While an input method is composing, Enter confirms the characters and must not start
            // a search with half-typed text.
            if (event.key === "Enter" && !event.nativeEvent.isComposing) void load(1);
          }}
        />
        <Button onClick={() => void load(1)}>搜索</Button>
        <span>{loaded && `共 ${total} 件`}</span>
        <Button onClick={() => void load()}>刷新</Button>
      </div>
      {error && (
        <p key={error} ref={bringIntoView} className="mp-message" role="alert">
          {error}
        </p>
      )}
      {loaded && failure && <StaleListAlert failure={failure} onRetry={() => void load()} />}
      <div className="mp-table-frame">
        <table className="mp-table mp-drafts">
          <thead>
            <tr>
              {["商品", "规格数量", "发布状态", "最近保存", "操作"].map((caption) => (
                <th key={caption}>{caption}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {items.map((draft) => (
              <RenderGuard key={draft.id} fallback={<OddDraft />}>
                <DraftRow draft={draft} editor={editor} />
              </RenderGuard>
            ))}
          </tbody>
        </table>
      </div>
      {!loaded && !failure && <LoadingState text="正在读取自主商品…" />}
      {!loaded && failure && <ErrorState message={failure} onRetry={() => void load()} />}
      {loaded && !items.length && (
        <div className="state-view">
          <span className="state-view-mark" aria-hidden="true">
            ▧
          </span>
          <strong>建立你的第一件自主商品</strong>
          <p>上传实拍图、选择店铺类目，再填写规格和价格。</p>
          <Button type="primary" disabled={busy} onClick={() => void createDraft()}>
            新建自主商品
          </Button>
        </div>
      )}
      <footer className="mp-pager">
        <Button disabled={page <= 1} onClick={() => void load(page - 1)}>
          上一页
        </Button>
        <span>{`第 ${page} 页`}</span>
        <Button disabled={page * PAGE_SIZE >= total} onClick={() => void load(page + 1)}>
          下一页
        </Button>
      </footer>
    </section>
  );
}

/**
 * Fallback for a row whose draft can't be rendered. Each row has its own guard, so one odd record
 * needn't take the table with it. The `colSpan` has to match the five captions of the head.
 */
const OddDraft = () => (
  <tr>
    <td colSpan={5} className="muted-text">
      这条数据不完整，暂时无法显示
    </td>
  </tr>
);

function DraftRow({ draft, editor }: { draft: ManualProductDraft; editor: DraftEditor }) {
  // `busy` locks the actions of all rows at once. Opening and copying need only the id, but
  // archiving gets the whole draft, whose `revision` the delete request carries.
  const { busy, openDraft, copyDraft, archiveDraft } = editor;
  const { data, assets, publications } = draft;
  // Just the first image and the first publication are shown. Both lists may be empty, hence the
  // placeholder for the cover and the `?.` below.
  const [cover] = assets;
  const [publication] = publications;
  // `||` and not `??`, so that a blank status also reads as 编辑中.
  const status = publication?.status || "编辑中";
  // Two styles with 3 and 2 SKUs are shown as "2 款 / 5 个规格".
  const skuCount = data.skcs.reduce((sum, { skus }) => sum + skus.length, 0);
  return (
    <tr>
      <td>
        <div className="mp-product">
          {cover ? (
            <img
              className="product-row-thumb"
              src={productAssetThumbnailUrl(draft.product_id, cover.id)}
              alt=""
              width={48}
              height={48}
              loading="lazy"
            />
          ) : (
            <span className="product-row-thumb product-row-thumb-empty" aria-hidden="true">
              ▧
            </span>
          )}
          <div className="table-text-stack">
            <b className="table-primary-line" title={data.title}>
              {data.title || "未命名自主商品"}
            </b>
            <span className="table-secondary-line">{data.merchant_code || "待分配自主商品货号"}</span>
          </div>
        </div>
      </td>
      <td>{`${data.skcs.length} 款 / ${skuCount} 个规格`}</td>
      <td>
        <TableTag color={STATUS_COLORS[status] ?? "default"}>{status}</TableTag>
        {publication?.error_message && <small className="mp-failure">{withoutCode(publication.error_message)}</small>}
      </td>
      <td>{formatDateTime(draft.updated_at)}</td>
      <td>
        <div className="table-actions">
          <RowButton look="primary" disabled={busy} onClick={() => void openDraft(draft.id)}>
            编辑
          </RowButton>
          <RowButton disabled={busy} onClick={() => void copyDraft(draft.id)}>
            复制
          </RowButton>
          <RowButton disabled={busy} onClick={() => void archiveDraft(draft)}>
            归档
          </RowButton>
        </div>
      </td>
    </tr>
  );
}
