/*
 * Serves the stored category snapshots. The lists come newest first and leave out the bulky
 * template, index and tree, which are returned only when a single snapshot is asked for by its id.
 */
import { found } from "../api-error";
import type { Core } from "../core";
import { newestFirst } from "../paging";
import type { Routes } from "../router";
import { attributeSnapshotsOf, categorySnapshotsOf } from "./category-snapshots";

/** The platform's answers about categories, as they stood when a product was published. */
export function snapshotRoutes(core: Core): Routes {
  const attributes = attributeSnapshotsOf(core);
  const categories = categorySnapshotsOf(core);
  // A limit that is missing, zero or not a number becomes 100. Sorting comes before the cut, so
  // the newest snapshots are the ones kept.
  const latest = <T extends { captured_at: string }>(all: T[], query: URLSearchParams) =>
    newestFirst(all, (entry) => entry.captured_at).slice(0, Number(query.get("limit")) || 100);
  return {
    "GET /api/shein/attribute-template-snapshots": ({ query }) => latest(attributes.all(), query).map(({ attribute_index: _index, template: _whole, ...summary }) => summary),
    "GET /api/shein/attribute-template-snapshots/:id": (request) => found(attributes.get(request.param("id")), "属性模板快照不存在"),
    "GET /api/shein/opportunity-category-tree-snapshots": ({ query }) => latest(categories.all(), query).map(({ tree: _whole, ...summary }) => summary),
    "GET /api/shein/opportunity-category-tree-snapshots/:id": (request) => found(categories.get(request.param("id")), "类目树快照不存在"),
  };
}
