// What an image layout belongs to, and how a change of it is noticed.
import type { MaterialPack } from "../../../contracts/core/packs";
import { coreScopeKey } from "../slots";

export interface ImageDragContext {
  /** Account and market. */
  identityKey: string;
  pack: MaterialPack | null;
  scopeKey: string;
  /** The page runs another operation on the pack. */
  blocked: boolean;
}

/** Names one account and market, pack and scope. */
export const contextKey = ({ identityKey, pack, scopeKey }: ImageDragContext) =>
  JSON.stringify([identityKey || "", pack?.id ?? "", coreScopeKey(scopeKey)]);

/** Two contexts with the same signature look the same to the seller. */
export const contextSignature = (context: ImageDragContext) =>
  JSON.stringify([
    contextKey(context),
    Boolean(context.blocked),
    context.pack?.updated_at ?? "",
    (context.pack?.images ?? []).map((image) => [
      image.id,
      image.scope_key || "",
      image.slot_key,
      image.sort_order,
      image.status,
      image.current_version_id || "",
      image.initial_version_id || "",
      image.asset_id || "",
      image.file_path || "",
      image.source_url || "",
      image.updated_at || "",
    ]),
  ]);
