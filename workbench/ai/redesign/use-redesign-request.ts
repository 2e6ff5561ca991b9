/*
 * Gathers what a redesign order needs: the images in range, those ticked, the source each starts
 * from and the instruction text. The scope, written as JSON, is the key of the target reader, so a
 * change to the heat setting or a source asks the Core again, and the reply is merged into the
 * selection. Starting keeps the draft first, then builds the order from the ticked targets and
 * sends it under a name made from its content.
 */
import { useState } from "react";
import type { RedesignEntry, RedesignScope, RedesignTarget } from "../../../contracts/core/redesign";
import { findRedesignTargets, getImageConnection, GLOBAL_INSTRUCTION, imageInstruction, packInstruction, startRedesign } from "../../core-api/redesign";
import { sendOnce } from "../../shared/requests/send-once";
import { useGuardedOperation } from "../../shared/requests/use-guarded-operation";
import { isHeat, isInRange, selectedByRange, type ImageRange } from "../batch-image-selection";
import { isInstructionComplete } from "./instruction-rules";
import { notify } from "./redesign-signals";
import { emptySelection, packIdsOf, withRange, withTargets } from "./request-selection";
import { errorText, useData } from "./use-data";
import { useInstructionEditor } from "./use-instruction-editor";

export interface RequestOrigin {
  entry: RedesignEntry;
  productIds: readonly string[];
  packId?: string | undefined;
  /** Empty: the whole pack. */
  imageIds: readonly string[];
}

/**
 * Picks whose instruction is edited: the global one, that of the first image for a single entry,
 * or else the pack's. A missing pack or image id becomes an empty text.
 */
function instructionAddress({ entry, packId = "", imageIds }: RequestOrigin): string {
  if (entry === "global") return GLOBAL_INSTRUCTION;
  return entry === "single" ? imageInstruction(packId, imageIds[0] ?? "") : packInstruction(packId);
}

const NO_TARGETS: readonly RedesignTarget[] = [];

/** There may be one for each of hundreds of products. */
const someIssues = (issues: readonly string[]): string =>
  issues.slice(0, 3).join("；") + (issues.length > 3 ? `；共 ${issues.length} 个商品有问题` : "");

/** What a redesign will cover and ask for, until the Core has taken it up. */
export function useRedesignRequest(origin: RequestOrigin, onStarted: (runId: string) => void) {
  const { entry, productIds, packId, imageIds } = origin;
  const editor = useInstructionEditor(instructionAddress(origin), { preferDraft: entry !== "global" });
  const [selection, setSelection] = useState(() => emptySelection(entry === "single"));
  const [overrides, setOverrides] = useState<Record<string, string>>({});
  const [error, setError] = useState("");
  const { busy, run } = useGuardedOperation();

  // Built anew on each render; that is harmless because the reader compares only its JSON text.
  const scope: RedesignScope = {
    entry,
    pack_ids: packId ? [packId] : [],
    product_ids: [...productIds],
    image_ids: [...imageIds],
    include_heat: selection.range.includeHeat,
    source_overrides: overrides,
  };
  const reader = useData(async (signal) => {
    const reply = await findRedesignTargets(scope, signal);
    // The reader drops late answers for its own data only. This update is made inside the load, so
    // it needs its own check, or targets of an old scope would alter the selection.
    if (!signal.aborted) setSelection((current) => withTargets(current, reply.targets));
    return reply;
  }, JSON.stringify(scope));

  const targets = reader.data?.targets ?? NO_TARGETS;
  const { range } = selection;
  const visible = targets.filter((target) => isInRange(target, range));
  // A ticked image whose pack has left the range stays in the selection but is not part of the
  // order.
  const chosen = targets.filter((target) => selection.imageIds.includes(target.image_id) && range.packIds.includes(target.pack_id));
  const instructionReady = editor.server !== undefined && !editor.loading;
  // Four conditions: the instruction has been read, the targets belong to the present scope, at
  // least one image is chosen and the text is complete.
  const ready = instructionReady && !reader.loading && chosen.length > 0 && isInstructionComplete(editor.value);

  const selectRange = (change: Partial<ImageRange>) => setSelection((current) => withRange(current, targets, change));
  const selectImages = (ids: readonly string[]) => setSelection((current) => ({ ...current, imageIds: ids }));

  const setIncludeHeat = (includeHeat: boolean) => {
    setSelection((current) => ({ ...current, range: { ...current.range, includeHeat }, page: 0 }));
    if (includeHeat) return;
    // Sources picked for heat images go as well, because the overrides are part of the scope. With
    // h1 a heat image, {h1: a, p1: b} becomes {p1: b}. The targets at hand still include the heat
    // images at this point.
    const heat = new Set(targets.filter(isHeat).map((target) => target.image_id));
    setOverrides((current) => Object.fromEntries(Object.entries(current).filter(([id]) => !heat.has(id))));
  };

  const start = (tryOne: boolean) =>
    run(async () => {
      if (!ready) return;
      setError("");
      try {
        // Kept before the order is built, because the order names the revision this returns. If
        // nothing is returned, the editor's present revision is used.
        const kept = await editor.flush();
        const ids = chosen.map((target) => target.image_id);
        const { instruction, negative_instruction, mode } = editor.value;
        const wording = { instruction, negative_instruction, mode };
        // The images are named one by one, so the product list stays empty. Overrides are cut down
        // to the images sent: with {1: a, 2: b} and only image 1 chosen, {1: a} goes out.
        const order = {
          entry,
          include_heat: range.includeHeat,
          pack_ids: packIdsOf(chosen),
          product_ids: [],
          image_ids: ids,
          source_overrides: Object.fromEntries(Object.entries(overrides).filter(([id]) => ids.includes(id))),
          instruction_revision: kept?.revision ?? editor.value.revision,
          // The global instruction counts as it was saved.
          ...(entry !== "global" && wording),
          try_one: tryOne,
        };
        // The order in which a list was ticked, and the revision that kept drafts move, make no other pictures.
        const pictures = chosen.map((target) => `${target.image_id} ${target.selected_source_asset_id}`).sort();
        // Read at the moment of sending, so the same order after a change of provider gets another
        // name. If this read fails, nothing is started.
        const { provider } = await getImageConnection();
        // Sorting the pictures makes ticking A then B give the same name as B then A. A different
        // source, wording or try-one setting changes it.
        const name = `redesign:${JSON.stringify([provider, entry, tryOne, wording, pictures])}`;
        onStarted(await sendOnce(name, (request_id) => startRedesign({ ...order, request_id })));
        notify();
      } catch (cause) {
        // Any failed step, from keeping the draft to the start itself, ends here, and the
        // selection is left as it was.
        setError(errorText(cause));
      }
    });

  const reload = () => {
    setError("");
    reader.refresh();
    editor.reload();
  };

  return {
    editor,
    targets,
    visible,
    chosen,
    range,
    page: selection.page,
    loading: reader.loading,
    unread: !reader.data,
    error: error || editor.error || reader.error || someIssues(reader.data?.issues ?? []),
    busy,
    run,
    ready,
    setError,
    setPage: (page: number) => setSelection((current) => ({ ...current, page })),
    selectRange,
    // Replaces the ticks with those the range rule returns, not just the images on the current
    // page.
    selectWholeRange: () => selectImages(selectedByRange(targets, range)),
    clearImages: () => selectImages([]),
    toggleImage: (id: string, checked: boolean) =>
      selectImages(checked ? [...selection.imageIds, id] : selection.imageIds.filter((one) => one !== id)),
    setIncludeHeat,
    overrides,
    // The new source changes the scope and with it the reader's key, so the targets load again and
    // the order is not ready until they arrive.
    chooseSource: (imageId: string, assetId: string) => setOverrides((current) => ({ ...current, [imageId]: assetId })),
    start,
    reload,
  };
}

export type RedesignRequest = ReturnType<typeof useRedesignRequest>;
