/*
 * Turns store data of unknown shape into a flat list of options: `choices` walks through nested
 * objects and arrays and collects the entries that have an id. The warehouse and brand versions
 * only supply the key names, in order of preference.
 */
import { filled } from "./draft-records";

export interface Choice {
  value: string;
  label: string;
}

/** The store's catalog wraps its lists differently from platform to platform; the entries are known by their keys. */
export function choices(data: unknown, idKeys: readonly string[], nameKeys: readonly string[]): Choice[] {
  const found = new Map<string, Choice>();
  const walk = (value: unknown): void => {
    if (typeof value !== "object" || value === null) return;
    if (!Array.isArray(value)) {
      const record = value as Record<string, unknown>;
      // Blank keys are passed over: with `warehouseCode` "" and `warehouse_code` "B" the id is
      // "B".
      const first = (keys: readonly string[]) => record[keys.find((key) => filled(record[key])) ?? ""];
      const id = first(idKeys);
      // The first entry with an id wins, and one without a name is labelled by its id.
      if (id !== undefined && !found.has(String(id))) {
        found.set(String(id), { value: String(id), label: String(first(nameKeys) ?? id) });
      }
    }
    Object.values(value).forEach(walk);
  };
  walk(data);
  return [...found.values()];
}

export const warehouseChoices = (warehouses: unknown): Choice[] =>
  choices(
    warehouses,
    ["warehouseCode", "warehouse_code", "supplier_warehouse_id", "supplierWarehouseId", "warehouse_id"],
    ["warehouseName", "warehouse_name", "supplier_warehouse_name", "name"],
  );

export const brandChoices = (brands: unknown): Choice[] =>
  choices(brands, ["brand_code", "brandCode", "brand_id"], ["brand_name", "brandName", "name"]);
