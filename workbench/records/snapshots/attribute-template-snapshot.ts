/*
 * Reads the facts around a template snapshot: its id, the list it came in, its store and category,
 * its source and its export name. Replies and snapshots vary in shape, so each reader tries
 * several keys and ends in an empty or default result instead of throwing.
 */
import { isRecord } from "../../../contracts/checks/contract-values";
import { firstPrimitive, primitiveText, type LooseRecord } from "./loose-record";

/**
 * Accepts ids such as 20260101T010203000000Z-0a1b2c3d; the anchors rule out any text around them.
 */
const SNAPSHOT_ID_PATTERN = /^\d{8}T\d{12,18}Z-[0-9a-f]{8}$/;

export const isSnapshotId = (id: string) => SNAPSHOT_ID_PATTERN.test(id);
export const validSnapshotMetadata = (item: unknown): item is LooseRecord => isRecord(item) && isSnapshotId(primitiveText(item["id"]));

/**
 * Takes a bare array or the first array under the three keys. Items are not checked here;
 * validSnapshotMetadata does that.
 */
export function snapshotListFrom(reply: unknown): unknown[] {
  if (Array.isArray(reply)) return reply;
  const lists = isRecord(reply) ? [reply["items"], reply["snapshots"], reply["data"]] : [];
  return lists.find((list): list is unknown[] => Array.isArray(list)) ?? [];
}

/** For which store and category the template was read. */
export function contextOf(snapshot: LooseRecord) {
  const context = isRecord(snapshot["context"]) ? snapshot["context"] : {};
  const find = (...keys: string[]) => firstPrimitive(context, keys) || firstPrimitive(snapshot, keys);
  // A store name on the snapshot itself comes first; then the nested context is asked for a name
  // or an id, and the snapshot last.
  return {
    store: firstPrimitive(snapshot, ["store_name", "storeName"]) || find("store_name", "storeName", "store_id", "storeId"),
    supplierId: find("supplier_id", "supplierId"),
    market: find("market_code", "marketCode", "market", "site", "country"),
    categoryId: find("category_id", "categoryId", "cate_id", "cateId"),
    productTypeId: find("product_type_id", "productTypeId"),
  };
}

export const dataSourceText = (snapshot: LooseRecord): string =>
  firstPrimitive(snapshot, ["source", "provider", "capture_source", "captureSource"]) || "SHEIN 属性模板接口";

/** A name that every file system takes. */
export function safeFileName(snapshot: LooseRecord): string {
  const wanted = primitiveText(snapshot["export_file_name"]) || `机会属性模板-${primitiveText(snapshot["id"])}`;
  // "a/b" becomes "a-b". Cutting comes before the ending is added, so a long name cannot lose it.
  const name = wanted.replace(/[<>:"/\\|?*\u0000-\u001f]/g, "-").slice(0, 180) || "机会属性模板快照";
  return /\.json$/i.test(name) ? name : `${name}.json`;
}
