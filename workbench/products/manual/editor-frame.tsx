/*
 * Lays out an open draft: the controls on top, below them the current step with its error message
 * and footer, and the review panel beside it. `step` in the editor state is what connects the
 * parts: it picks the content here and the captions and buttons in the footer, and both the
 * controls and the footer change it.
 */
import { Button } from "antd";
import { useRef, type ComponentType } from "react";
import { REVIEW_STEP, steps } from "./draft-records";
import { EditorControls } from "./editor-controls";
import { ReviewPanel } from "./review-panel";
import { StepBasics } from "./step-basics";
import { StepImages } from "./step-images";
import { StepPrices } from "./step-prices";
import { StepPublish } from "./step-publish";
import { StepStore } from "./step-store";
import { useEditor } from "./use-draft-editor";
import { useStickyOffsets } from "./use-sticky-offsets";

/**
 * One component for each entry of `steps`, in the same order. The `!` at the lookup hides a
 * missing one from the type check, and rendering it would then fail.
 */
const CONTENTS: readonly ComponentType[] = [StepBasics, StepStore, StepImages, StepPrices, StepPublish];

export function EditorFrame() {
  const { rootRef, step, busy, error, setError } = useEditor();
  // Created here because `EditorControls` attaches it while `useStickyOffsets` needs it next to
  // `rootRef`.
  const controlsRef = useRef<HTMLDivElement>(null);
  useStickyOffsets(rootRef, controlsRef);
  const Content = CONTENTS[step]!;
  return (
    <>
      <EditorControls ref={controlsRef} />
      <div className="mp-columns">
        <main className="mp-main">
          {error && (
            <div className="mp-message" role="alert">
              <div>
                <b>请核对后继续</b>
                <p>{error}</p>
              </div>
              <Button size="small" onClick={() => setError("")}>
                关闭提示
              </Button>
            </div>
          )}
          <div className="mp-content" aria-busy={busy}>
            <Content />
          </div>
          <EditorFooter />
        </main>
        <ReviewPanel />
      </div>
    </>
  );
}

function EditorFooter() {
  const { step, busy, saving, goto, next, act, persist } = useEditor();
  // The last step has no following name for a caption, so a save button replaces the forward one.
  // Step 0 shows "1 / 5 · 基本资料" and "下一步：店铺与类目".
  const isReview = step === REVIEW_STEP;
  return (
    <footer className="mp-footer">
      <Button disabled={step === 0 || busy} onClick={() => goto(step - 1)}>
        上一步
      </Button>
      <span>{isReview ? "核对后再提交" : `${step + 1} / ${steps.length} · ${steps[step]}`}</span>
      {/* A button for each step: the page's look puts an icon into it by its caption. */}
      {isReview ? (
        <Button key="save" disabled={busy || saving} onClick={() => void act(persist)}>
          保存草稿
        </Button>
      ) : (
        <Button key={step} type="primary" disabled={busy || saving} onClick={next}>
          {`下一步：${steps[step + 1]}`}
        </Button>
      )}
    </footer>
  );
}
