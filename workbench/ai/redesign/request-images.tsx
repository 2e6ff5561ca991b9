/*
 * Shows the visible images as pages of cards, where each can be ticked, enlarged or given another
 * source picture. The lists, the page and the source overrides live in the shared request; only
 * the enlarged picture is held here. A card reports a tick or a source by image id, and the
 * request's new state then redraws the cards and the counter.
 */
import { Alert, Button, Checkbox, Switch } from "antd";
import { useState } from "react";
import type { RedesignTarget } from "../../../contracts/core/redesign";
import { isHeat, isSelectable } from "../batch-image-selection";
import { ImagePager, pageOf } from "./image-pager";
import { Picture, Zoom, type ShownPicture } from "./picture";
import { SourceSelect } from "./source-select";
import type { RedesignRequest } from "./use-redesign-request";

interface Props {
  request: RedesignRequest;
  /** Of a single image there is nothing to pick out. */
  single: boolean;
  /**
   * When set, the cards carry one fixed caption in place of the titles of pack or product.
   */
  packId: string | undefined;
}

export function RequestImages({ request, single, packId }: Props) {
  // The counter and the pager work on the full lists, but cards are built for the current page
  // alone, so chosen can hold images that aren't on screen.
  const { visible, chosen, busy, loading } = request;
  const [zoomed, setZoomed] = useState<ShownPicture>();
  // The page comes from the request and not from state here, so that whatever changes the list can
  // reset the page along with it.
  const pager = <ImagePager page={request.page} total={visible.length} onPage={request.setPage} />;
  return (
    <section className="air-section">
      <div className="air-section-head">
        <h4>选择本次处理的图片</h4>
        {!single && (
          <>
            <label className="air-inline">
              <Switch size="small" disabled={busy} checked={request.range.includeHeat} onChange={request.setIncludeHeat} />
              同时修改额外核价图
            </label>
            <Button size="small" disabled={busy || loading} onClick={request.selectWholeRange}>全选当前范围</Button>
            <Button size="small" disabled={busy || loading} onClick={request.clearImages}>清空选择</Button>
            <span className="muted-text">{`已选 ${chosen.length} / ${visible.length} 张`}</span>
          </>
        )}
      </div>
      <p className="air-hint">使用原始采集图；未缓存的图片会自动下载，不消耗 AI 生成积分。</p>
      {pager}
      {loading && <p className="air-empty">正在读取实际图片范围…</p>}
      {!request.unread && !visible.length && <p className="air-empty">请选择采集素材包后查看图片。</p>}
      <div className="air-images">
        {pageOf(visible, request.page).map((target) => (
          <TargetCard key={target.image_id} target={target} request={request} packId={packId} onZoom={setZoomed} />
        ))}
      </div>
      <Zoom value={zoomed} onClose={() => setZoomed(undefined)} />
    </section>
  );
}

interface CardProps {
  target: RedesignTarget;
  request: RedesignRequest;
  packId: string | undefined;
  onZoom: (picture: ShownPicture) => void;
}

/**
 * An image that can't be selected keeps its card, with the checkbox disabled and a warning that
 * gives the reason. The source picker needs at least two sources, since with one there is nothing
 * to choose.
 */
function TargetCard({ target, request, packId, onZoom }: CardProps) {
  // Compares by object identity: chosen has to hold the very target object that is drawn here. A
  // copy with the same image_id would show as not ticked.
  const checked = request.chosen.includes(target);
  const pack = packId ? "当前素材包" : target.pack_title || target.product_title;
  return (
    <article className={`air-image ${checked ? "is-chosen" : ""}`}>
      <Checkbox
        disabled={request.busy || !isSelectable(target)}
        checked={checked}
        onChange={(event) => request.toggleImage(target.image_id, event.target.checked)}
      >
        <strong>{`${target.scope_label ?? "—"} · ${target.title ?? "—"}`}</strong>
      </Checkbox>
      <span className="air-image-pack muted-text" title={pack}>{`${pack}${isHeat(target) ? " · 额外核价图" : ""}`}</span>
      <Picture url={target.source_url} title="采集原图" onZoom={onZoom} />
      {target.sources.length > 1 && (
        <SourceSelect
          caption="参考原图（同款色）"
          target={target}
          chosenId={request.overrides[target.image_id]}
          disabled={request.busy}
          onChoose={(assetId) => request.chooseSource(target.image_id, assetId)}
        />
      )}
      {!isSelectable(target) && <Alert type="warning" title={target.error || "缺少可用参考图"} />}
    </article>
  );
}
