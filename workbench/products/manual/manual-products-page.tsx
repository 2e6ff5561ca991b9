/*
 * Shows either the list of drafts or the editor, depending on whether the editor hook holds a
 * draft. The list gets the hook's result as a prop, while the parts of the editor read it from
 * context.
 */
import { Button } from "antd";
import { DraftList } from "./draft-list";
import { EditorFrame } from "./editor-frame";
import { LibraryTabs } from "./library-tabs";
import { DraftEditorContext, useDraftEditor } from "./use-draft-editor";
import "../../shared/table/table-cells.css";
import "./manual.css";
import "./manual-steps.css";

/** Products that the seller builds from their own pictures and data: the list of drafts, or one of them in its editor. */
export default function ManualProductsPage() {
  // Called above both branches, so its state outlives the change between list and editor.
  const editor = useDraftEditor();
  return (
    <div ref={editor.rootRef} className="manual-products">
      {editor.draft ? (
        <DraftEditorContext value={editor}>
          <EditorFrame />
        </DraftEditorContext>
      ) : (
        <>
          <header className="page-header">
            <div>
              <small className="mp-path">商品管理 / 自主建档</small>
              <h2>自主商品</h2>
              <p>使用自己的图片和资料，完成一次完整的商品发布。</p>
            </div>
            <Button type="primary" disabled={editor.busy} onClick={() => void editor.createDraft()}>
              ＋ 新建自主商品
            </Button>
          </header>
          <LibraryTabs manual />
          <DraftList editor={editor} />
        </>
      )}
    </div>
  );
}
