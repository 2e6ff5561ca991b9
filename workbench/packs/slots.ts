// The image slots of a material pack: what they are called and what their kind allows.
import type { PackImage, PackImageStatus } from "../../contracts/core/packs";
import { packImageFileUrl, packImageVersionFileUrl } from "../core-api/packs";

/** The scope of slots that belong to no SKC of their own. The Core calls it "". */
export const DEFAULT_SCOPE = "__default__";

/**
 * Keyed by slot_key. A slot whose key is not listed falls back to its own title and a general
 * description.
 */
const KNOWN_SLOTS: Readonly<Record<string, readonly [label: string, description: string]>> = {
  main: ["主图", "商品主图"],
  showcase: ["细节图 1", "款式展示"],
  scene: ["细节图 2", "场景展示"],
  detail: ["细节图 3", "材质细节"],
  marketing: ["细节图 4", "营销图"],
  ad: ["细节图 5", "广告图"],
  extra: ["细节图 6", "备用补充"],
  heat_1: ["热图 1", "热图素材"],
  heat_2: ["热图 2", "热图素材"],
  heat_3: ["热图 3", "热图素材"],
  heat_4: ["热图 4", "热图素材"],
};

/**
 * The Record type covers the whole status union, so adding a status fails type checking until it
 * has a colour here.
 */
export const SLOT_STATUS_COLORS: Readonly<Record<PackImageStatus, string>> = {
  待生成: "default",
  生成中: "processing",
  已生成: "green",
  已锁定: "green",
  跳过: "default",
  失败: "red",
};

type SlotKind = Pick<PackImage, "slot_key">;
type SlotContent = Pick<PackImage, "file_path" | "asset_id" | "source_url">;

/**
 * The own-property check matters because slot_key is free text: a plain lookup of "constructor"
 * would return a function inherited from Object.prototype instead of undefined.
 */
const known = (slot: SlotKind) => (Object.hasOwn(KNOWN_SLOTS, slot.slot_key) ? KNOWN_SLOTS[slot.slot_key] : undefined);

/**
 * Goes by prefix rather than by the table, so a key such as "heat_5" still counts as a heat slot
 * and cannot be deleted.
 */
export const isHeatSlot = (slot: SlotKind) => slot.slot_key.startsWith("heat_");
export const isCustomSlot = (slot: SlotKind) => slot.slot_key.startsWith("custom_");
export const isDeletableSlot = (slot: SlotKind) => slot.slot_key !== "main" && !isHeatSlot(slot);

/**
 * The title is used only for keys outside the table. Since ?? replaces just null and undefined, an
 * empty title stays empty and does not become "商品图".
 */
export const slotLabel = (slot: SlotKind & { title?: string }) => known(slot)?.[0] ?? slot.title ?? "商品图";
export const slotDescription = (slot: SlotKind) => known(slot)?.[1] ?? (isCustomSlot(slot) ? "自定义补充" : "商品原图");

export const hasImageContent = (slot: SlotContent) => Boolean(slot.file_path || slot.asset_id || slot.source_url);
export const isGenerating = (slot: Pick<PackImage, "status">) => slot.status === "生成中";

/**
 * Together with coreScopeKey this converts both ways: the Core's "" becomes "__default__" here and
 * turns back into "" there. Any other key passes through both unchanged.
 */
export const scopeKeyOf = (slot: Pick<PackImage, "scope_key">) => slot.scope_key || DEFAULT_SCOPE;
export const coreScopeKey = (scopeKey: string | undefined) => (scopeKey === DEFAULT_SCOPE ? "" : (scopeKey ?? ""));

/** Changes whenever the slot's picture may have changed, so that a stale one is never shown from the cache. */
export const imageVersionKey = (slot: SlotContent & Pick<PackImage, "updated_at">) =>
  [slot.updated_at, slot.file_path, slot.asset_id, slot.source_url].filter(Boolean).join("|");

/**
 * An empty key leaves the address alone. Otherwise the separator depends on an existing query:
 * "/f" with "k" gives "/f?v=k", and "/f?w=1" gives "/f?w=1&v=k".
 */
export function withVersionParam(url: string, key: string): string {
  return key ? `${url}${url.includes("?") ? "&" : "?"}v=${encodeURIComponent(key)}` : url;
}

/**
 * A source address is used directly, with no version added, only while the slot has neither a file
 * nor an asset. As soon as either exists, the pack's file route takes over.
 */
export function slotImageUrl(slot: PackImage): string {
  if (slot.source_url && !slot.file_path && !slot.asset_id) return slot.source_url;
  return withVersionParam(packImageFileUrl(slot.pack_id, slot.id), imageVersionKey(slot));
}

/**
 * The version id doubles as the cache key, so each version has an address of its own.
 */
export const versionImageUrl = (packId: string, imageId: string, versionId: string) =>
  withVersionParam(packImageVersionFileUrl(packId, imageId, versionId), versionId);
