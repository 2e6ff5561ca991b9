/*
 * A toolbar button opens a dialog in which one heat entry is chosen for a whole pack. The dialog
 * reads the selection, filters and pages it locally, and keeps the id of the chosen entry.
 * Confirming sends that id with the fingerprint of the reading on screen, then awaits the owner's
 * callback and closes. After a failure the dialog stays open, shows the reason and reads the
 * selection again.
 */
import { App, Button, Input, Modal } from "antd";
import { useState } from "react";
import { bringIntoView } from "../../shared/document/bring-into-view";
import { errorMessageOr } from "../../shared/requests/error-message";
import { LockedModal } from "../../shared/page/locked-modal";
import { ErrorState } from "../../shared/page/state-view";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReading } from "../use-reading";
import {
  applyHeatSelection,
  heatImageUrl,
  matchingEntries,
  PAGE_SIZE,
  readHeatSelection,
  type HeatEntry,
} from "./heat-selection";
import "./heat-picker.css";

interface Props {
  packId: string;
  /** Awaited after the choice has been saved. */
  onChanged?: () => unknown;
  disabled?: boolean;
}

/** Fills the heat slots of all SKCs of a pack from the market's library. */
export function PackHeatPicker({ packId, onChanged, disabled = false }: Props) {
  // Picker is mounted only while this is true, so each opening starts without an old choice,
  // search or error. Its key does the same when the pack changes while the dialog is open.
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button type="text" className="generator-toolbar-action pack-heat-select-button" disabled={disabled} onClick={() => setOpen(true)}>
        选择热图
      </Button>
      {open && <Picker key={packId} packId={packId} onChanged={onChanged} onClose={() => setOpen(false)} />}
    </>
  );
}

const FAILURE = "操作未完成，请重试";

/**
 * Holds the state of one opening. Reading errors and saving errors are kept apart: the first come
 * from useReading and offer a retry, the second are set by apply.
 */
function Picker({ packId, onChanged, onClose }: { packId: string; onChanged: Props["onChanged"]; onClose: () => void }) {
  const { message } = App.useApp();
  const { busy, run } = useGuardedOperation();
  const { data: selection, error: unread, loading, retry } = useReading(packId, () => readHeatSelection(packId), FAILURE);
  const [error, setError] = useState("");
  // Only the id is kept, so the choice outlives a new search, a page change and a repeated
  // reading, even when its tile is not on the page shown.
  const [chosenId, setChosenId] = useState("");
  // Search and page share one state because a new search must also return to page 1. With 60
  // entries on page 3, a search that leaves 5 would otherwise slice from index 48 and show an
  // empty grid.
  const [{ search, page }, setView] = useState({ search: "", page: 1 });
  const [enlarged, setEnlarged] = useState<HeatEntry>();

  const apply = () =>
    run(async () => {
      // The OK button is disabled in the same cases; the check also narrows selection for the
      // lines below.
      if (!selection || !chosenId) return;
      // The message of the previous attempt goes before the new one starts.
      setError("");
      try {
        // The fingerprint comes from the same reading as the entries on screen, so the server gets
        // the state on which the choice was based.
        await applyHeatSelection(packId, chosenId, selection.fingerprint);
        // Runs before the success message and the closing, so both wait until the owner has
        // finished with the change.
        await onChanged?.();
        message.success("所选热图已保存到当前采集素材包");
        onClose();
      } catch (failure) {
        setError(errorMessageOr(failure, FAILURE));
        retry(); // The pack may have changed since: the choice goes on from how it is now.
      }
    });

  // Before the first reading arrives there are no items, so the count is 0 and the grid is empty.
  const matches = matchingEntries(selection?.items ?? [], search);
  // A partly filled last page counts: 25 matches with 24 to a page make 2 pages, and page 2 shows
  // the slice from index 24, which is one tile. With no match this is 0, but the pager is rendered
  // only above PAGE_SIZE.
  const pages = Math.ceil(matches.length / PAGE_SIZE);
  return (
    <LockedModal
      open
      width={980}
      className="pack-dialog"
      title="选择采集素材包热图"
      cancelText="取消"
      okText="应用到本采集素材包"
      okButtonProps={{ className: "pack-heat-apply", disabled: !chosenId || !selection }}
      busy={busy}
      onOk={() => void apply()}
      onCancel={onClose}
    >
      <div className="ph-picker">
        <p>
          从当前站点的已启用热图库选择一组素材，应用到本采集素材包全部 {selection?.scope_count || "—"} 个 SKC 的 4
          个热图位。原有热图保留在图片版本记录中。
        </p>
        <div className="ph-filter">
          <Input
            allowClear
            aria-label="搜索可选热图"
            placeholder="搜索标签或图片名称"
            value={search}
            onChange={(event) => setView({ search: event.target.value, page: 1 })}
          />
          <span className="muted-text">
            共 <b>{matches.length}</b> 组
          </span>
        </div>
        {error && (
          <p key={error} ref={bringIntoView} className="ph-error" role="alert">
            {error}
          </p>
        )}
        {unread && <ErrorState message={unread} onRetry={retry} />}
        {loading && <p role="status">正在读取当前站点热图库…</p>}
        <div className="ph-grid">
          {matches.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map((entry) => (
            <Tile
              key={entry.id}
              entry={entry}
              chosen={entry.id === chosenId}
              disabled={busy || !entry.ready}
              onChoose={() => setChosenId(entry.id)}
              onEnlarge={() => setEnlarged(entry)}
            />
          ))}
        </div>
        {selection && !matches.length && <p className="muted-text">当前没有可选素材，请先在热图库为此站点启用热图。</p>}
        {matches.length > PAGE_SIZE && (
          <div className="ph-page">
            <Button size="small" disabled={page === 1} onClick={() => setView({ search, page: page - 1 })}>
              上一页
            </Button>
            <span>
              {page} / {pages}
            </span>
            <Button size="small" disabled={page >= pages} onClick={() => setView({ search, page: page + 1 })}>
              下一页
            </Button>
          </div>
        )}
      </div>
      <Modal
        centered
        className="pack-dialog"
        width={850}
        footer={null}
        open={enlarged !== undefined}
        title={`${enlarged?.tag ?? ""} · 热图素材`}
        onCancel={() => setEnlarged(undefined)}
      >
        <div className="ph-zoom">
          {enlarged?.images.map((image) => (
            <img key={image.id} src={heatImageUrl(image.url)} alt={image.name || enlarged.tag} />
          ))}
        </div>
      </Modal>
    </LockedModal>
  );
}

interface TileProps {
  entry: HeatEntry;
  chosen: boolean;
  /**
   * Blocks the choice only; the enlarge button stays usable, so an entry with missing files can
   * still be looked at.
   */
  disabled: boolean;
  onChoose: () => void;
  onEnlarge: () => void;
}

/**
 * The whole tile is a label, so a click on its picture or text chooses the entry through the radio
 * button. The tile keeps no state: chosen comes from the Picker, and the shared radio name makes
 * the tiles one group for the keyboard.
 */
function Tile({ entry: { tag, images, usage_count, ready }, chosen, disabled, onChoose, onEnlarge }: TileProps) {
  // Undefined for an entry without images; the tile then has no preview and the count reads 0.
  const [first] = images;
  return (
    <label className={`ph-tile${chosen ? " is-chosen" : ""}${disabled ? " is-disabled" : ""}`}>
      <span className="ph-tile-head">
        <input
          type="radio"
          name="pack-heat-choice"
          aria-label={`选择热图 ${tag}`}
          checked={chosen}
          disabled={disabled}
          onChange={onChoose}
        />
        <strong title={tag}>{tag}</strong>
      </span>
      {first && <img src={heatImageUrl(first.url)} alt={first.name || tag} loading="lazy" />}
      <small>
        {images.length} 张素材 · 已使用 {usage_count} 次{!ready && " · 文件缺失"}
      </small>
      <Button
        size="small"
        onClick={(event) => {
          event.preventDefault(); // A click inside the label would choose the entry.
          onEnlarge();
        }}
      >
        放大查看素材
      </Button>
    </label>
  );
}
