/*
 * Joins the drag controller to React and to the browser's drag, click and keyboard events. The
 * controller lives outside React's own updates: its onState forces a redraw, and each render reads
 * a fresh snapshot. Props flow in through configure, by an effect and again by sync at the start
 * of an action, and a changed signature brings a new load. Dragging, clicking and keys end in the
 * same begin and drop calls, so the plan's rules hold for all three.
 */
import { useEffect, useLayoutEffect, useMemo, useReducer, useRef, useState, type DragEvent, type KeyboardEvent, type MouseEvent, type PointerEvent } from "react";
import type { MaterialPack, PackImage } from "../../../contracts/core/packs";
import { getImageLayout, saveImageLayout } from "./image-layout-api";
import { getPack } from "../../core-api/packs";
import { coreScopeKey } from "../slots";
import { contextKey, contextSignature, type ImageDragContext } from "./drag-context";
import { isImageDrag, readDragToken, writeDragToken } from "./drag-data";
import { createImageDragController, type DragRef } from "./image-drag-controller";
import { pendingStorage } from "./pending-storage";

interface Input extends ImageDragContext {
  /** Takes a pack that the Core has answered as the page's current pack. */
  onChanged: (pack: MaterialPack) => void;
}

export type ImageDrag = ReturnType<typeof useImageDrag>;

const INTERACTIVE = "button, a, input, select, textarea, [role='button'], [role='combobox']";
/** A picture enlarges on a click, yet it is what the seller takes hold of. */
const HOLD = "[data-image-drag-handle], .image-slot-media, .image-drag-enlarge";

/**
 * True for a control that is not part of a hold: a press on it starts no drag, and its click stays
 * its own.
 */
const isControl = (target: EventTarget | null) =>
  target instanceof Element && target.closest(INTERACTIVE) !== null && !target.closest(HOLD);

/**
 * With nothing selected left is undefined, and both branches come out false.
 */
const sameRef = (left: DragRef | undefined, right: DragRef) =>
  left?.type === "image" ? right.type === "image" && left.id === right.id : right.type === "source" && left?.key === right.key;

function freshId(): string {
  if (!globalThis.crypto?.randomUUID) throw new Error("当前客户端不支持安全操作编号，请更新客户端。");
  return crypto.randomUUID();
}

/** The pack page's one drag controller, and what cards, handles and source pictures need of it. */
export function useImageDrag({ identityKey, pack, scopeKey, blocked, onChanged }: Input) {
  const context = useMemo(() => ({ identityKey, pack, scopeKey, blocked }), [identityKey, pack, scopeKey, blocked]);
  const signature = useMemo(() => contextSignature(context), [context]);
  // The controller is created once and would otherwise keep the first render's onChanged. The
  // layout effect renews this after every commit, before the effects below run.
  const latest = useRef({ context, onChanged });
  useLayoutEffect(() => {
    latest.current = { context, onChanged };
  });

  const [, redraw] = useReducer((count: number) => count + 1, 0);
  // oxlint-disable-next-line react/refs -- Read when the controller calls back, never while rendering.
  const [controller] = useState(() =>
    createImageDragController({
      readPlan: (asked) => getImageLayout(asked.pack?.id ?? "", coreScopeKey(asked.scopeKey)),
      save: (asked, operation) => saveImageLayout(asked.pack?.id ?? "", operation),
      readPack: (asked) => getPack(encodeURIComponent(asked.pack?.id ?? "")),
      uid: freshId,
      pendingStore: pendingStorage,
      onChange: (changed) => latest.current.onChanged(changed),
      onState: redraw,
    }),
  );

  /** Brings the controller up to date with the page, so that no action works on an older pack. */
  const sync = () => {
    if (controller.configure(latest.current.context)) void controller.load();
  };

  // Has to stand before the effect that loads, as load answers null while the controller is
  // disposed.
  useEffect(() => {
    controller.activate();
    return () => controller.dispose();
  }, [controller]);
  useEffect(() => {
    if (controller.configure(context)) void controller.load();
  }, [controller, context]);

  // dragstart names the draggable element as its target, not the child under the pointer, so the
  // press itself is remembered.
  const pressed = useRef<EventTarget | null>(null);
  // Some web views send a click after a drag; it must neither place the selection nor open a preview.
  const clicksCountFrom = useRef(0);
  const swallowClicks = (milliseconds: number) => {
    // A later call replaces the limit: a start at 1000 ms sets 1800, its end at 1200 ms sets 1700.
    clicksCountFrom.current = performance.now() + milliseconds;
  };
  const isSwallowed = (event: MouseEvent) => {
    if (performance.now() >= clicksCountFrom.current) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  };

  const state = controller.state();
  // False in the render between new props and the effect that configures them; nothing can be
  // dragged then.
  const inContext = state.key === contextKey(context) && state.signature === signature;
  const selected = state.drag;

  const select = (ref: DragRef) => {
    sync();
    if (sameRef(controller.state().drag?.ref, ref)) controller.cancel();
    else controller.begin(ref);
  };

  const place = (imageId: string) => {
    sync();
    void controller.drop(imageId, controller.state().drag?.token);
  };

  /** For any element that can be dragged into a slot. */
  const sourceProps = (ref: DragRef) => ({
    draggable: inContext && controller.canStart(ref),
    onPointerDownCapture(event: PointerEvent) {
      pressed.current = event.target;
    },
    onDragStart(event: DragEvent) {
      sync();
      const token = isControl(pressed.current) ? null : controller.begin(ref);
      // Without a token the browser's own drag is stopped too, or it would run with no selection
      // behind it.
      if (!token) {
        event.preventDefault();
        return;
      }
      swallowClicks(800);
      writeDragToken(event.dataTransfer, token, ref.type === "source" ? "copy" : "move");
    },
    onDragEnd() {
      swallowClicks(500);
      // dragend also follows a good drop. By then execute has cleared the selection, before its
      // first await, so this does nothing.
      controller.cancel();
    },
    onClickCapture(event: MouseEvent) {
      isSwallowed(event);
    },
    onKeyDown(event: KeyboardEvent) {
      if (event.key === "Escape") controller.cancel();
    },
  });

  const cardProps = (image: PackImage) => {
    const ref: DragRef = { type: "image", id: image.id };
    const source = sourceProps(ref);
    // Called without a token, canDrop judges by the current drag, so every allowed slot is marked
    // and not just the hovered one.
    const droppable = inContext && controller.canDrop(image.id);
    return {
      ...source,
      className: [
        "image-slot-card image-drag-card",
        sameRef(selected?.ref, ref) && "image-drag-source",
        droppable && "image-drop-available",
        state.hover === image.id && "image-drop-hover",
      ].filter(Boolean).join(" "),
      "data-image-drag-card": image.id,
      "data-image-drag-drop": droppable ? "ready" : "",
      ...(selected && { tabIndex: 0 }),
      onDragOver(event: DragEvent) {
        event.preventDefault(); // Otherwise a file dropped here would replace the page.
        if (!isImageDrag(event.dataTransfer)) return;
        sync();
        // During dragover the browser hides the transferred data, so the token comes from the
        // controller; the drop handler reads it from the event.
        const { drag } = controller.state();
        const effect = drag?.ref.type === "source" ? "copy" : "move";
        event.dataTransfer.dropEffect = controller.over(image.id, drag?.token) ? effect : "none";
      },
      onDragLeave(event: DragEvent) {
        // dragleave also fires on the way into a child of the card. The empty target names no
        // slot, so over clears the hover.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) controller.over("", undefined);
      },
      onDrop(event: DragEvent) {
        event.preventDefault();
        event.stopPropagation();
        sync();
        const token = readDragToken(event.dataTransfer);
        if (!token || !controller.canDrop(image.id, token)) {
          controller.cancel();
          return;
        }
        swallowClicks(800);
        void controller.drop(image.id, token);
      },
      onClickCapture(event: MouseEvent) {
        // Replaces the handler spread from source, so the swallow check has to be repeated here.
        // With nothing selected the click goes on to the picture.
        if (isSwallowed(event) || !controller.state().drag) return;
        // The handle keeps its click for select. An enlarge button does not: the capture phase
        // places the selection before a preview can open.
        if (isControl(event.target) || (event.target as Element).closest("[data-image-drag-handle]")) return;
        event.preventDefault();
        event.stopPropagation();
        place(image.id);
      },
      onKeyDown(event: KeyboardEvent) {
        // This handler hides the spread one, so the event is passed on by hand to keep Escape
        // working.
        source.onKeyDown(event);
        // A key pressed on an inner button bubbles up to the card and must not place anything.
        if (event.target !== event.currentTarget || !controller.state().drag) return;
        if (event.key !== "Enter" && event.key !== " ") return;
        event.preventDefault();
        place(image.id);
      },
    };
  };

  const handleProps = (image: PackImage) => {
    const ref: DragRef = { type: "image", id: image.id };
    // No drag listeners are handed out here: a drag from the handle relies on bubbling to an
    // element that carries cardProps.
    const enabled = inContext && controller.canStart(ref);
    return {
      draggable: enabled,
      disabled: !enabled,
      title: state.plan?.slots.find((slot) => slot.image_id === image.id)?.reason || "拖动到其他图位换位；也可点击后选择目标图位",
      onClick(event: MouseEvent) {
        event.stopPropagation();
        select(ref);
      },
    };
  };

  return {
    state: { ...state, inContext },
    controller,
    busy: state.working || state.pending !== null || state.refreshRequired,
    select,
    cardProps,
    handleProps,
    sourceProps,
  };
}
