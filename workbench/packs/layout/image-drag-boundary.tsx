/*
 * Wraps the pack page, reports the state of an image move above it and blocks input while the move
 * is busy. The lock works twice: through a disabled fieldset and through handlers in the capture
 * phase. The feedback stands outside the fieldset, so its buttons for checking, reading again and
 * cancelling remain usable during the lock.
 */
import { Button } from "antd";
import type { ReactNode, SyntheticEvent } from "react";
import type { ImageDragState } from "./image-drag-controller";
import type { ImageDrag } from "./use-image-drag";
import "./image-drag.css";

interface Props {
  drag: ImageDrag;
  /** The whole pack page, its dialogs included. */
  children: ReactNode;
}

/** Tells how a move of pictures goes, and locks the page until its outcome is settled. */
export function ImageDragBoundary({ drag, children }: Props) {
  const { state, busy } = drag;
  // A disabled field set does not reach dialogs and the kit's own controls; events that pass through here do.
  const lock = (event: SyntheticEvent) => {
    // Tab is let through so that the keyboard focus can still travel, for instance to the feedback
    // buttons.
    if (!busy || ("key" in event && event.key === "Tab")) return;
    event.preventDefault();
    // Stopping in the capture phase keeps the event from the React handlers of the children.
    event.stopPropagation();
  };
  return (
    <div className="image-drag-boundary" data-image-drag-busy={busy}>
      <Feedback drag={drag} />
      <fieldset
        className="image-drag-fieldset"
        disabled={busy}
        aria-busy={state.working}
        onClickCapture={lock}
        onMouseDownCapture={lock}
        onKeyDownCapture={lock}
      >
        {children}
      </fieldset>
    </div>
  );
}

/**
 * Renders nothing when there is no text. Errors are announced as an alert, everything else as a
 * status.
 */
function Feedback({ drag: { state, controller } }: { drag: ImageDrag }) {
  const text = feedbackText(state);
  if (!text) return null;
  // While a move is unconfirmed, only checking its outcome is offered; reading again has to wait
  // until that is settled.
  const unread = !state.pending && (state.error || state.refreshRequired);
  // Compares with the text actually shown, so a notice hidden behind a more urgent message does
  // not lend it its look.
  const look = state.error ? " image-drag-error" : text === state.notice ? " image-drag-notice" : "";
  return (
    <div className={`image-drag-feedback${look}`} role={state.error ? "alert" : "status"}>
      <span>{text}</span>
      {state.pending && (
        <Button size="small" disabled={state.working} onClick={() => void controller.retry()}>
          {state.working ? "正在核对…" : "核对保存结果"}
        </Button>
      )}
      {unread && (
        <Button size="small" disabled={state.working || state.loading} onClick={() => void controller.refresh()}>
          重新读取图片
        </Button>
      )}
      {state.drag && (
        <Button size="small" onClick={controller.cancel}>
          取消选择
        </Button>
      )}
    </div>
  );
}

/**
 * The order is the priority: a running save hides an unconfirmed one, which hides errors and
 * notices, and these hide the hints for a selected picture. The request to read again comes last,
 * when nothing else is to be said.
 */
function feedbackText({ working, pending, error, notice, refreshRequired, drag }: ImageDragState): string {
  if (working) return "正在保存图片调整，请稍候…";
  if (pending) return "有一项图片调整尚未确认，请先核对保存结果。";
  if (error || notice) return error || notice;
  if (drag?.ref.type === "source") return "已选择采集原图，请拖入目标图位，或在目标图位按回车。";
  if (drag) return "已选择图片，请拖到另一图位换位，或在目标图位按回车。";
  return refreshRequired ? "当前图片尚未刷新，请重新读取。" : "";
}
