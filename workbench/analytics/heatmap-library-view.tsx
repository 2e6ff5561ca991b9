/*
 * Shows the heat image library with its filters, selection, cards and page control. Search and
 * sort are kept here and work on the items already read, whereas market, status, tag and page come
 * from the parent and change through its callbacks. `displayList` narrows and orders the items,
 * and a slice of the result becomes the page. `useSelection` holds the ticks over all pages and
 * runs the batch actions, whose progress and report come back into this view.
 */
import { Alert, Button, Checkbox, Input, Pagination, Select } from "antd";
import { useEffect, useState } from "react";
import { Link } from "react-router-dom";
import type { HeatMapItem } from "../../contracts/core/heat-maps";
import { ConfirmAction } from "../shared/page/confirm-action";
import { StaleListAlert } from "../shared/page/stale-list-alert";
import { EmptyState, ErrorState, LoadingState } from "../shared/page/state-view";
import { lastPage } from "../shared/requests/existing-page";
import { HeatMapCard } from "./heat-maps/heat-map-card";
import { HeatSubject } from "./heat-maps/heat-subject";
import { displayList, SORTS, type HeatMapSort } from "./heat-maps/library-rules";
import type { LibraryFilter } from "./heat-maps/use-heat-library";
import { useSelection } from "./heat-maps/use-selection";

interface Props {
  items: readonly HeatMapItem[];
  loading: boolean;
  /** Of the last reading; "" when it went well. */
  failure: string;
  market: string;
  tags: readonly string[];
  status: LibraryFilter["status"];
  tag: string;
  /**
   * Counted from 1, and held by the parent together with `pageSize`.
   */
  page: number;
  pageSize: number;
  onPageChange: (page: number, pageSize: number) => void;
  onStatusChange: (status: LibraryFilter["status"]) => void;
  onTagChange: (tag: string) => void;
  onAdd: () => void;
  onBatchEdit: () => void;
  onEdit: (item: HeatMapItem) => void;
  onToggle: (item: HeatMapItem) => void;
  onDelete: (item: HeatMapItem) => void;
  /** Resolves when list and tags have been read anew. */
  onChanged: () => Promise<void>;
}

const STATUS_OPTIONS: { value: LibraryFilter["status"]; label: string }[] = [
  { value: "", label: "全部状态" },
  { value: "启用", label: "启用" },
  { value: "禁用", label: "禁用" },
];
/**
 * The options follow the order of the keys in `SORTS`. The cast is needed because `Object.entries`
 * types keys as plain strings.
 */
const SORT_OPTIONS = Object.entries(SORTS).map(([value, label]) => ({ value: value as HeatMapSort, label }));

/**
 * The order of the checks decides what fills the body: cards whenever the page has some, even
 * while loading; then the loading state; then the failure, if there are no items at all; last the
 * empty state, also for a search without matches.
 */
export function HeatLibraryView(props: Props) {
  const { items, loading, failure, market, tags, status, tag, page, pageSize, onPageChange, onChanged } = props;
  const [search, setSearch] = useState("");
  const [sort, setSort] = useState<HeatMapSort>("updated");
  /** The images that the question is about; none without one. The selection changes while they are deleted. */
  const [deleting, setDeleting] = useState<readonly HeatMapItem[]>([]);
  // Ticks last as long as this string stays the same: a new market, status, tag or search drops
  // them, while sort and page are left out and keep them. As JSON the parts cannot run together:
  // tag "a" with search "b" differs from tag "ab" without one.
  const selection = useSelection({ items, loading, scope: JSON.stringify([market, status, tag, search]), onChanged });
  const { selected, busy } = selection;

  // Filtering makes a new array, so sorting leaves the parent's `items` in their order.
  const listed = displayList(items, search, sort);
  // Page 2 at 12 a page takes the indexes 12 to 23.
  const shown = listed.slice((page - 1) * pageSize, page * pageSize);
  // Compares by object identity, which works because `selected` and `shown` are both filtered from
  // the same `items`.
  const onPage = shown.filter((item) => selected.includes(item)).length;
  // While loading, the cards may still be those of the former filter, so they must not be ticked
  // or changed.
  const locked = busy || loading;
  // A count of 0 would claim an empty library when the list has merely not been read.
  const isUnread = !items.length && (loading || failure !== "");

  const last = lastPage(listed.length, pageSize);
  // A list that shrinks can leave the current page behind the last: 25 images at 12 a page need
  // three pages, 24 only two. The parent is then asked for the last page, but not during loading,
  // when the length may still change.
  useEffect(() => {
    if (page > last && !loading) onPageChange(last, pageSize);
  }, [last, loading, onPageChange, page, pageSize]);

  return (
    <>
      <Overview items={isUnread ? undefined : listed} />
      <section className="table-page-card heat-library">
        <div className="table-page-toolbar">
          <div className="table-page-toolbar-filters">
            <Input
              allowClear
              aria-label="搜索素材标签"
              placeholder="搜索素材标签"
              value={search}
              onChange={(event) => {
                // Matches are shown from the first page on, as a shorter list may not reach the
                // current one.
                setSearch(event.target.value);
                onPageChange(1, pageSize);
              }}
            />
            <Select aria-label="素材状态" value={status} options={STATUS_OPTIONS} onChange={props.onStatusChange} />
            <Select
              aria-label="素材标签"
              value={tag}
              options={[{ value: "", label: "全部标签" }, ...tags.map((name) => ({ value: name, label: name }))]}
              onChange={props.onTagChange}
            />
            <Select
              aria-label="素材排序"
              value={sort}
              options={SORT_OPTIONS}
              onChange={(value) => {
                setSort(value);
                onPageChange(1, pageSize);
              }}
            />
          </div>
          <div className="table-page-toolbar-actions">
            <Button loading={loading} onClick={() => void onChanged()}>刷新</Button>
            <Button disabled={locked} onClick={props.onBatchEdit}>按标签批量修改</Button>
            <Button type="primary" disabled={locked} onClick={props.onAdd}>批量新增</Button>
          </div>
        </div>

        <div className="heat-selection">
          <Checkbox
            checked={shown.length > 0 && onPage === shown.length}
            indeterminate={onPage > 0 && onPage < shown.length}
            disabled={locked || !shown.length}
            onChange={() => selection.toggle(shown.map(({ id }) => id), onPage < shown.length)}
          >
            全选本页
          </Checkbox>
          <span className="muted-text">{selected.length ? `已选 ${selected.length} 张` : "点击图片可查看完整大图"}</span>
          {selected.length > 0 && (
            <div>
              <Button size="small" type="text" disabled={locked} onClick={selection.clear}>清空选择</Button>
              <Button size="small" disabled={locked} onClick={() => void selection.run("启用")}>批量启用</Button>
              <Button size="small" disabled={locked} onClick={() => void selection.run("禁用")}>批量禁用</Button>
              <Button size="small" danger disabled={locked} onClick={() => setDeleting(selected)}>批量删除</Button>
            </div>
          )}
          {busy && <span role="status">{selection.progress}</span>}
        </div>

        {failure && items.length > 0 && <StaleListAlert failure={failure} onRetry={() => void onChanged()} />}
        {selection.report && <Report {...selection.report} />}

        {shown.length ? (
          <div className={`heat-grid ${loading ? "is-loading" : ""}`}>
            {shown.map((item) => (
              <HeatMapCard
                key={item.id}
                item={item}
                selected={selected.includes(item)}
                disabled={locked}
                onSelect={(on) => selection.toggle([item.id], on)}
                onEdit={() => props.onEdit(item)}
                onToggle={() => props.onToggle(item)}
                onDelete={() => props.onDelete(item)}
              />
            ))}
          </div>
        ) : loading ? (
          <LoadingState text="正在加载素材…" />
        ) : failure && !items.length ? (
          <ErrorState message={failure} onRetry={() => void onChanged()} />
        ) : (
          <EmptyState
            title="当前筛选下暂无素材"
            text="可更换筛选条件，或批量上传本地图片。"
            action={<Button onClick={props.onAdd}>批量新增</Button>}
          />
        )}

        <footer className="heat-library-foot">
          <span className="muted-text">筛选和排序仅影响列表展示</span>
          <Pagination
            current={page}
            pageSize={pageSize}
            total={listed.length}
            pageSizeOptions={[12, 24, 48]}
            showSizeChanger
            showTotal={(total) => (isUnread ? null : `共 ${total} 张素材`)}
            onChange={onPageChange}
          />
        </footer>
      </section>
      {deleting.length > 0 && (
        <ConfirmAction
          title="删除所选素材"
          confirm="删除"
          failure="操作失败"
          action={async () => {
            // `run` catches each failed deletion and puts it in the report, so the question closes
            // even then and the failed images stay ticked for another try.
            await selection.run("delete");
            setDeleting([]);
          }}
          onClose={() => setDeleting([])}
        >
          <HeatSubject items={deleting} />
          确认删除勾选的 {deleting.length} 张素材及其本地图片文件？
        </ConfirmAction>
      )}
    </>
  );
}

/**
 * Counts the images of all pages, not just the one shown, and puts a dash for each number when
 * `items` is undefined. A `usage_count` of 0 or none counts as not yet used.
 */
const Overview = ({ items }: { items: readonly HeatMapItem[] | undefined }) => (
  <div className="heat-overview">
    <div><span>当前筛选</span><strong>{items?.length ?? "—"}</strong><small>张素材</small></div>
    <div><span>已启用</span><strong>{items?.filter(({ status }) => status === "启用").length ?? "—"}</strong><small>可供采集素材包使用</small></div>
    <div><span>尚未使用</span><strong>{items?.filter(({ usage_count }) => !usage_count).length ?? "—"}</strong><small>便于补充新的素材</small></div>
    <Link to="/settings?section=store"><b>使用设置 ↗</b><small>启用热图 · 多款色分配规则</small></Link>
  </div>
);

/**
 * The type is taken from what `useSelection` returns, so the two cannot drift apart. Failures are
 * keyed by id because several may share a tag.
 */
const Report = ({ succeeded, failed }: NonNullable<ReturnType<typeof useSelection>["report"]>) => (
  <Alert
    className="heat-report"
    showIcon
    type={failed.length ? "warning" : "success"}
    title={`已完成 ${succeeded} 张${failed.length ? `，${failed.length} 张未成功，请确认后重试。` : ""}`}
    description={failed.length ? failed.map(({ id, tag, reason }) => <div key={id}>{tag}：{reason}</div>) : undefined}
  />
);
