/*
 * Renders the bar and the step navigation above an open draft. The state comes from `useEditor`; a
 * manual save runs as `act(persist)`, and the check starts with `makePreview`. The ref lands on
 * the outer element, so that `EditorFrame` can pass it to `useStickyOffsets`.
 */
import { Button } from "antd";
import type { Ref } from "react";
import { REVIEW_STEP, steps } from "./draft-records";
import { useEditor } from "./use-draft-editor";
import { usePublication } from "./use-publication";

export function EditorControls({ ref }: { ref: Ref<HTMLDivElement> }) {
  // `busy` and `saving` both lock the buttons that leave, save or check. The step buttons wait for
  // `busy` alone, so the seller can move between steps while a save is running.
  const { data, busy, saving, dirty, storeName, currency, step, stepIssues, goto, closeDraft, act, persist } = useEditor();
  const { makePreview } = usePublication();
  const title = data.title || "未命名自主商品";
  // Shown only when no save is running; until then the caption for `saving` takes its place.
  const saveState = dirty ? "待保存" : "✓ 已自动保存";
  return (
    <div ref={ref} className="mp-controls">
      <div className="mp-bar">
        <Button disabled={busy || saving} onClick={() => void closeDraft()}>
          ← 商品列表
        </Button>
        <div className="mp-name">
          <b title={title}>{title}</b>
          <small>{`${storeName ?? "尚未选择店铺"}${currency && ` · ${currency}`}`}</small>
        </div>
        <span className={`mp-save-state${dirty && !saving ? " pending" : ""}`} role="status">
          {saving ? "正在保存…" : saveState}
        </span>
        <Button disabled={busy || saving || !dirty} onClick={() => void act(persist)}>
          保存草稿
        </Button>
        {/* Made anew for each caption: the page's look puts an icon into it by its caption. */}
        <Button key={busy ? "busy" : "ready"} type="primary" disabled={busy || saving} onClick={() => void makePreview()}>
          {busy ? "处理中…" : "检查并预览"}
        </Button>
      </div>
      <nav className="mp-steps" aria-label="编辑步骤">
        {steps.map((label, index) => {
          // With 0 issues the step gets a tick; with 3 it keeps its number and shows "待补 3". A
          // step without an issue list gives undefined, which isn't 0, so it keeps its number.
          const count = stepIssues[index]?.length;
          return (
            <button
              key={label}
              type="button"
              disabled={busy}
              onClick={() => goto(index)}
              {...(index === step && { className: "active", "aria-current": "step" })}
            >
              <i className={count === 0 ? "done" : ""}>{count === 0 ? "✓" : index + 1}</i>
              <b>{label}</b>
              {index < REVIEW_STEP && <small>{count ? `待补 ${count}` : "已就绪"}</small>}
            </button>
          );
        })}
      </nav>
    </div>
  );
}
