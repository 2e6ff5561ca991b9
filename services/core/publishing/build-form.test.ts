/*
 * Runs one small pack through publishableVariants under three sets of options and compares the ids
 * that go out.
 */
import { expect, test } from "vitest";
import type { StoredPack } from "../records";
import { publishableVariants, type PublishOptions } from "./build-form";

const sku = (id: string, stock_quantity: number | null, status = "快照") => ({ id, stock_quantity, status });
/**
 * The last two must be missing from every expected list: one is stopped, and the other is marked
 * sold out although 5 are counted.
 */
const pack = { variants: [sku("known", 5), sku("unknown", null), sku("none", 0), sku("stopped", null, "disabled"), sku("sold out", 5, "sold_out")] };

test.each<[string, PublishOptions, string[]]>([
  ["the seller's stock", { publish_inventory: 100 }, ["known", "unknown"]],
  ["the collected stock", { publish_inventory: null }, ["known"]],
  ["the seller's stock, and a least one at the source", { publish_inventory: 100, minimum_source_stock: 1 }, ["known"]],
])("with %s go out: %o → %j", (_, options, ids) => {
  expect(publishableVariants(pack as StoredPack, options).map(({ id }) => id)).toEqual(ids);
});
