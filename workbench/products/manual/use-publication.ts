/*
 * Builds a publication preview from the saved draft and queues that preview for publishing. Both
 * run through `act`, so a failure in either becomes the editor's error text.
 */
import { useNavigate } from "react-router-dom";
import { prepareManualProduct, publishManualProduct } from "./manual-products-api";
import { REVIEW_STEP } from "./draft-records";
import { isSameData } from "./draft-saves";
import { useEditor } from "./use-draft-editor";

export function usePublication() {
  const { draft, newest, rootRef, missing, preview, takePreview, persist, act, setError, show, goto, message } = useEditor();
  const navigate = useNavigate();

  const makePreview = async () => {
    // The message counts all missing entries, but the jump goes to the first one only.
    const [first] = missing;
    if (first) {
      show({ showMissing: true });
      setError(`还有 ${missing.length} 项资料需要补充，请先完成下方检查项`);
      goto(first.step, first.field);
      return;
    }
    await act(async () => {
      const saved = await persist();
      if (!saved) return;
      const prepared = await prepareManualProduct(saved);
      const { draft: current } = newest.current;
      // `newest` is read after both waits: if the draft was switched or edited meanwhile, the
      // prepared preview describes old data and is refused.
      if (current?.id !== saved.id || !isSameData(current.data, saved.data)) {
        throw new Error("资料在检查期间发生变化，请保存后重新生成预览");
      }
      takePreview(prepared);
      goto(REVIEW_STEP);
    });
  };

  const publish = () =>
    act(async () => {
      // Without a preview nothing is sent.
      if (!preview) return;
      await publishManualProduct(draft.id, preview);
      message.success("已加入普通发布队列");
      // The seller may have gone elsewhere while the Core worked.
      if (rootRef.current) await navigate("/publish");
    });

  return { makePreview, publish };
}
