/*
 * Runs the tools of the slot cards against the Core and tracks which are at work and which dialog
 * is open. Each change comes back as a whole pack and goes to applyPack, so no copy of a slot is
 * kept here. Locking and clearing run through runOnSlot, which marks the slot meanwhile; deleting
 * and adding have flags of their own. Locking, clearing and adding report their failures
 * themselves, while remove and runOnSlot pass a rejection on to the caller.
 */
import { App } from "antd";
import { useState } from "react";
import type { MaterialPack, PackImage } from "../../contracts/core/packs";
import { addPackImages, clearPackImage, deletePackImage, lockPackImage, unlockPackImage } from "../core-api/packs";
import { errorMessageOr } from "../shared/requests/error-message";
import { coreScopeKey, hasImageContent, isGenerating } from "./slots";

export type SlotAction = "mask" | "replace" | "lock" | "clear";
export type SlotDialog = "mask" | "replace" | "compare" | "versions" | "delete";
export type SlotActions = ReturnType<typeof useSlotActions>;

interface Input {
  pack: MaterialPack | null;
  /**
   * Undefined blocks adding. An empty string does not: add tests for undefined alone and hands ""
   * to coreScopeKey.
   */
  scopeKey: string | undefined;
  applyPack: (pack: MaterialPack) => void;
}

/** What the tools of the slot cards do, and which of them are at work. */
export function useSlotActions({ pack, scopeKey, applyPack }: Input) {
  const { message } = App.useApp();
  // Maps a slot's id to its running action; a missing id means idle. There is room for one action
  // per slot, and a second one would overwrite the mark of the first.
  const [pending, setPending] = useState<Readonly<Record<string, SlotAction>>>({});
  const [deletingId, setDeletingId] = useState("");
  const [adding, setAdding] = useState(false);
  // Holds the image's id and not the slot, so slotOf looks it up in the pack of each render and
  // gives undefined once the image has left the pack.
  const [opened, setOpened] = useState<{ dialog: SlotDialog; imageId: string }>();

  /** Marks the slot while its action runs; other slots stay free. */
  const runOnSlot = async (slot: PackImage, action: SlotAction, operation: () => Promise<void>) => {
    // Built from the present map, so two slots started in the same render both keep their marks.
    setPending((running) => ({ ...running, [slot.id]: action }));
    try {
      await operation();
    } finally {
      // Drops this slot's mark alone: {a: "lock", b: "clear"} becomes {b: "clear"} when "a" ends.
      // It stands in a finally because a slot whose action failed would otherwise stay blocked.
      setPending(({ [slot.id]: _finished, ...running }) => running);
    }
  };

  const openDialog = (dialog: SlotDialog, slot: PackImage) => {
    // Only the mask dialog needs a picture to work on; the others open for an empty slot too.
    if (dialog === "mask" && !hasImageContent(slot)) message.warning("请先生成或替换图片");
    else setOpened({ dialog, imageId: slot.id });
  };

  const toggleLock = async (slot: PackImage) => {
    if (!hasImageContent(slot)) {
      message.warning("请先生成或替换图片");
      return;
    }
    // Read once before the request, so that the call and its success or failure message speak of
    // the same direction.
    const locked = slot.status === "已锁定";
    // The failure is caught inside the operation, so runOnSlot resolves and callers need no catch
    // of their own for it.
    await runOnSlot(slot, "lock", async () => {
      try {
        applyPack(await (locked ? unlockPackImage : lockPackImage)(slot.pack_id, slot.id));
        message.success(locked ? "图片已解除锁定，可以再次使用智能生成" : "图片已锁定，智能生成不会再覆盖此槽位");
      } catch (error) {
        message.error(errorMessageOr(error, locked ? "解除锁定失败" : "图片锁定失败"));
      }
    });
  };

  const clear = (slot: PackImage) =>
    runOnSlot(slot, "clear", async () => {
      try {
        applyPack(await clearPackImage(slot.pack_id, slot.id));
        message.success("当前槽位图片已清除");
      } catch (error) {
        message.error(errorMessageOr(error, "清除图片失败"));
      }
    });

  /** Fails with the Core's reason. */
  const remove = async (slot: PackImage) => {
    setDeletingId(slot.id);
    try {
      // The dialog closes only after the Core has answered. When the request fails it stays open,
      // and the caller can show the reason there.
      applyPack(await deletePackImage(slot.pack_id, slot.id));
      setOpened(undefined);
      message.success("图片槽位已删除");
    } finally {
      setDeletingId("");
    }
  };

  const add = async () => {
    if (!pack || scopeKey === undefined) return;
    setAdding(true);
    try {
      applyPack(await addPackImages(pack.id, { scope_key: coreScopeKey(scopeKey) }));
      message.success("已新增图片槽位");
    } catch (error) {
      message.error(errorMessageOr(error, "新增图片槽位失败"));
    } finally {
      setAdding(false);
    }
  };

  // For isTaken, a slot with "lock" pending is taken for "clear" and for a call without an action,
  // but not for "lock". A generating slot with nothing pending here is taken for every action; if
  // its own "mask" is pending, "mask" is not taken.
  return {
    /** True when the slot is at work with something else than `action`. */
    isTaken: (slot: PackImage, action?: SlotAction) =>
      (isGenerating(slot) && !pending[slot.id]) || (pending[slot.id] !== undefined && pending[slot.id] !== action),
    isRunning: (slot: PackImage, action: SlotAction) => pending[slot.id] === action,
    isDeleting: (slot: PackImage) => deletingId === slot.id,
    adding,
    busy: adding || deletingId !== "" || Object.keys(pending).length > 0,
    /** The slot whose dialog is open; always the pack's present record of it. */
    slotOf: (dialog: SlotDialog) =>
      opened?.dialog === dialog ? pack?.images.find((image) => image.id === opened.imageId) : undefined,
    openDialog,
    closeDialog: () => setOpened(undefined),
    runOnSlot,
    toggleLock,
    clear,
    remove,
    add,
  };
}
