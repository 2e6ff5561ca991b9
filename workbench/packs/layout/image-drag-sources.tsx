/*
 * Shows the collected pictures of the current plan as tiles that can be dragged or selected to
 * replace a slot. Plan, loading state and errors come from the drag hook; the one state held here
 * is which picture is enlarged and under which context key. A tile takes its drag handlers from
 * sourceProps, and its button calls select for use without dragging. previewUrl decides for tile
 * and dialog alike what address an image gets.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { safeHttpsLink } from "../../../contracts/checks/web-address";
import type { ImageLayoutSource } from "../../../contracts/core/packs";
import { API_BASE } from "../../core-api/client";
import type { DragRef } from "./image-drag-controller";
import type { ImageDrag } from "./use-image-drag";

/** Only the Core's own pictures and plain https addresses are loaded. */
export function previewUrl(address: string | null | undefined): string {
  // An empty result means no preview: the tile then shows a placeholder and disables its button.
  if (!address) return "";
  // /api/x becomes API_BASE followed by /api/x; other addresses have to pass safeHttpsLink.
  if (address.startsWith("/api/")) return API_BASE + address;
  return safeHttpsLink(address);
}

/** The collected pictures of the chosen colour, to be dragged into its slots. */
export function ImageDragSources({ drag }: { drag: ImageDrag }) {
  const { state } = drag;
  const [enlarged, setEnlarged] = useState<{ contextKey: string; source: ImageLayoutSource }>();
  // While the controller still holds the former context, its plan would show the pictures of
  // another colour.
  const plan = state.inContext ? state.plan : null;
  // Tied to the key it was opened under, so a move to another key hides the preview without an
  // effect.
  const preview = enlarged?.contextKey === state.key ? enlarged.source : undefined;
  return (
    <section className="image-drag-originals" aria-label="当前款色采集原图">
      <header>
        <strong>采集原图</strong>
        <span>拖到右侧替换指定图位</span>
      </header>
      {!plan && (
        <p className="image-drag-note" role="status">
          {state.loading || !state.inContext ? "正在读取当前款色原图…" : state.error || "原图暂不可用，请重新读取图片。"}
        </p>
      )}
      {plan?.can_edit === false && (
        <p className="image-drag-note">{plan.issues?.join("；") || "当前暂不能调整图片。"}</p>
      )}
      {plan && !plan.sources.length && <p className="image-drag-note">当前款色没有可拖入的采集原图。</p>}
      {plan && plan.sources.length > 0 && (
        <div className="reference-asset-grid">
          {plan.sources.map((source) => (
            <SourceTile
              key={source.key}
              drag={drag}
              source={source}
              onEnlarge={() => setEnlarged({ contextKey: state.key, source })}
            />
          ))}
        </div>
      )}
      {preview && <SourcePreview source={preview} onClose={() => setEnlarged(undefined)} />}
    </section>
  );
}

interface TileProps {
  drag: ImageDrag;
  source: ImageLayoutSource;
  onEnlarge: () => void;
}

function SourceTile({ drag, source, onEnlarge }: TileProps) {
  const ref: DragRef = { type: "source", key: source.key };
  const selected = drag.state.drag?.ref;
  const isSelected = selected?.type === "source" && selected.key === source.key;
  // draggable is taken out because the tile uses it as it stands, while the button also needs a
  // preview address.
  const { draggable, ...dragProps } = drag.sourceProps(ref);
  const url = previewUrl(source.preview_url);
  const name = source.title || "采集原图";
  return (
    <div
      className={`reference-asset-tile image-drag-source-tile${isSelected ? " image-drag-source" : ""}`}
      data-original-key={source.key}
      draggable={draggable}
      {...dragProps}
    >
      {url ? (
        <button type="button" className="image-drag-enlarge" aria-label={`放大 ${name}`} onClick={onEnlarge}>
          <img src={url} alt={name} draggable={false} loading="lazy" />
        </button>
      ) : (
        <span className="image-drag-no-preview">原图待准备</span>
      )}
      <button
        type="button"
        className="image-drag-original-handle"
        data-image-drag-handle="true"
        title={source.reason || "拖动到右侧指定图位替换"}
        aria-label={`拖入 ${name}`}
        disabled={!draggable || !url}
        draggable={draggable && url !== ""}
        onClick={(event) => {
          // Keeps the click from also reaching click handlers further out.
          event.stopPropagation();
          drag.select(ref);
        }}
      >
        拖入替换
      </button>
    </div>
  );
}

/** A modal of the browser's: nothing of the page lies above it or can be reached. */
function SourcePreview({ source, onClose }: { source: ImageLayoutSource; onClose: () => void }) {
  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    // The cleanup closes the very element that was opened, whatever the ref holds by then.
    const shown = dialog.current;
    shown?.showModal();
    return () => shown?.close(); // Before it leaves the page, so that the focus returns.
  }, []);
  return (
    <dialog
      ref={dialog}
      className="image-drag-preview"
      aria-label="采集原图预览"
      onClick={onClose}
      onCancel={(event) => {
        // Escape would close the dialog by itself and leave enlarged set; closing goes through the
        // state instead.
        event.preventDefault();
        onClose();
      }}
    >
      <img src={previewUrl(source.preview_url)} alt={source.title || "采集原图"} onClick={(event) => event.stopPropagation()} />
      <button type="button" aria-label="关闭原图预览" onClick={onClose}>
        ×
      </button>
    </dialog>
  );
}
