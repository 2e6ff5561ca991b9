/*
 * Gathers the dialogs that work on one slot of a pack. Which slot a dialog is open for is kept in
 * actions: slotOf gives it for a dialog kind, or undefined when that dialog is closed. The mask
 * and replace dialogs receive actions itself, while the others get the slot already looked up and
 * close through closeDialog.
 */
import type { ComponentProps } from "react";
import { ConfirmAction } from "../shared/page/confirm-action";
import { ImageCompareDialog } from "./images/image-compare-dialog";
import { ImageVersionBrowser } from "./images/image-version-browser";
import { MaskEditDialog } from "./images/mask-edit-dialog";
import { ReplaceDialog } from "./replace-dialog";
import type { scopeSelection } from "./scope-selection";
import { slotLabel, versionImageUrl } from "./slots";

/**
 * The two group props are left out because they are filled from selection, so a caller cannot pass
 * groups that disagree with it.
 */
type Props = Omit<ComponentProps<typeof ReplaceDialog>, "groups" | "currentGroup"> & {
  selection: ReturnType<typeof scopeSelection>;
};

/** The dialogs that the tools of a slot card open. */
export function SlotDialogs({ actions, pack, applyPack, assets, setAssets, selection }: Props) {
  const compared = actions.slotOf("compare");
  const browsed = actions.slotOf("versions");
  const deleted = actions.slotOf("delete");
  // Gives an empty address while nothing is compared or when the slot lacks that version id.
  const versionUrl = (versionId: string | undefined) =>
    compared && versionId ? versionImageUrl(pack.id, compared.id, versionId) : "";
  // The compare and version dialogs stay mounted and are switched by open, hence their plain
  // fallback titles. The delete question is mounted only while it has a slot. Its subject line
  // drops an empty scope label, so no " · " is left dangling after the pack title.
  return (
    <>
      <MaskEditDialog actions={actions} applyPack={applyPack} />
      <ReplaceDialog
        actions={actions}
        pack={pack}
        groups={selection.groups}
        currentGroup={selection.group}
        assets={assets}
        setAssets={setAssets}
        applyPack={applyPack}
      />
      <ImageCompareDialog
        open={compared !== undefined}
        title={compared ? `${slotLabel(compared)} 对比预览` : "对比预览"}
        initialUrl={versionUrl(compared?.initial_version_id)}
        latestUrl={versionUrl(compared?.current_version_id)}
        onClose={actions.closeDialog}
      />
      <ImageVersionBrowser
        open={browsed !== undefined}
        packId={pack.id}
        slot={browsed ?? null}
        title={browsed ? `${slotLabel(browsed)} · 图片版本` : "图片版本"}
        onPackUpdate={applyPack}
        onClose={actions.closeDialog}
      />
      {deleted && (
        <ConfirmAction
          title={`删除${slotLabel(deleted)}槽位`}
          confirm="删除"
          failure="删除图片槽位失败"
          action={() => actions.remove(deleted)}
          onClose={actions.closeDialog}
        >
          <p className="question-subject">{[pack.title, deleted.scope_label].filter(Boolean).join(" · ")}</p>
          会删除该槽位及其生成结果，商品原始参考图不会删除。本操作不可恢复。
        </ConfirmAction>
      )}
    </>
  );
}
