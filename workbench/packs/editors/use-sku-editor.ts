/*
 * Holds the state of the SKU editor: the pack it was opened on, its rows and groups, and the last
 * refusal. Opening reads the pack again, hands it to the page and derives the rows from that same
 * answer. Saving sends the rows back, and closes the editor once the Core has accepted them. Both
 * run through one guarded operation and so share one busy state.
 */
import { App } from "antd";
import { useState } from "react";
import type { MaterialPack } from "../../../contracts/core/packs";
import { getPack, updatePackVariants } from "../../core-api/packs";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { useReportFailure } from "../../shared/requests/use-report-failure";
import type { PackSkcGroup } from "../skc-groups";
import { openSkuRows, variantUpdate, type SkuEditorRow } from "./sku-editor-rows";

export interface SkuEditing {
  pack: MaterialPack;
  rows: SkuEditorRow[];
  groups: PackSkcGroup[];
}

/** Opens the editor on the pack as the Core has it now, and saves its rows. */
export function useSkuEditor(pack: MaterialPack | null, applyPack: (pack: MaterialPack) => void) {
  const { message } = App.useApp();
  const reportFailure = useReportFailure();
  const { busy, run } = useGuardedOperation();
  const [editing, setEditing] = useState<SkuEditing>();
  /** Why the last save failed. */
  const [refusal, setRefusal] = useState("");
  const followsProduct = pack?.variant_summary.snapshot_status === "live";

  const open = () =>
    run(async () => {
      if (!pack?.variants.length) return;
      if (followsProduct) {
        message.info("请先同步 SKU，生成采集素材包自己的快照后再编辑");
        return;
      }
      try {
        // The page's copy may be older, and rows built from it could overwrite newer values.
        const fresh = await getPack(pack.id);
        applyPack(fresh);
        setRefusal("");
        // The variants may be gone since the page read the pack; then nothing opens.
        if (fresh.variants.length) setEditing({ pack: fresh, ...openSkuRows(fresh) });
      } catch (error) {
        reportFailure("采集素材包 SKU 加载失败", error);
      }
    });

  const save = (rows: readonly SkuEditorRow[]) =>
    run(async () => {
      if (!editing) return;
      setRefusal("");
      try {
        // The id comes from the opened pack, as the page may have switched to another one
        // meanwhile.
        applyPack(await updatePackVariants(editing.pack.id, { variants: rows.map(variantUpdate) }));
        setEditing(undefined);
        message.success("采集素材包 SKC/SKU 已保存");
      } catch (error) {
        // The editor stays open with this text, so the edits can be sent again.
        setRefusal(reportFailure("采集素材包 SKC/SKU 保存失败", error));
      }
    });

  return {
    available: Boolean(pack?.variants.length) && !followsProduct,
    busy,
    editing,
    refusal,
    open,
    save,
    close: () => setEditing(undefined),
  };
}
