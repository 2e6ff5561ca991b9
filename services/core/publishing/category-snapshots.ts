/*
 * Records the platform's answers about a chosen category and later reads category names back from
 * them. keepCategorySnapshots asks three questions at once and hands the answers to
 * storeCategorySnapshots, which writes one attribute record and one tree record under a shared id,
 * then trims both collections. The tree is normalised first, because counting leaves depends on a
 * leaf having no children key. categoryNames needs no request to the platform: it searches the
 * stored trees, so it can name a category only while a kept tree still contains it.
 */
import { randomBytes } from "node:crypto";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { newestFirst } from "../paging";
import { storeCommand } from "../stores/credentials";

export interface CategoryMatch {
  category_id: string;
  product_type_id: number;
  category_name_path: string[];
  score: number;
}

export interface CategoryNode {
  category_id: string;
  category_name: string;
  children?: CategoryNode[] | undefined;
}

interface TemplateAttribute {
  attribute_id: number;
  attribute_name: string;
  is_color: boolean;
  attribute_value_info_list: unknown[];
}

export interface AttributeSnapshot {
  id: string;
  captured_at: string;
  store_name: string;
  context: { store_id: string; supplier_id: string; market_code: string; category_id: string; product_type_id: number };
  attribute_count: number;
  color_fixed_value_count: number;
  custom_permission: boolean;
  custom_permission_source: string;
  attribute_index: { id: number; name: string; is_color: boolean; custom_permission: boolean }[];
  template: { attribute_infos: TemplateAttribute[] };
}

export interface CategorySnapshot {
  id: string;
  captured_at: string;
  provider: string;
  supplier_id: string;
  category_node_count: number;
  leaf_node_count: number;
  third_level_category_id: string;
  leaf_category_id: string;
  tree: CategoryNode[];
}

/**
 * The limit applies to each of the two collections by itself, so up to 100 attribute records and
 * 100 tree records remain after a write.
 */
const KEPT = 100;

export const attributeSnapshotsOf = (core: Core) => core.store.collection<AttributeSnapshot>("attribute-snapshots");
export const categorySnapshotsOf = (core: Core) => core.store.collection<CategorySnapshot>("category-snapshots");

/** Keeps what the platform said about a category, for a seller who wants to know why a field was demanded. */
export async function keepCategorySnapshots(core: Core, store: StoreCredential, match: CategoryMatch): Promise<void> {
  // The three queries don't depend on each other, so they run together. If one rejects, the whole
  // call rejects before anything is stored, which keeps the two records of a pair complete.
  const [templates, categories, permissions] = await Promise.all([
    storeCommand<{ items: { attribute_infos: TemplateAttribute[] }[] }>(core, store, "query_attribute_template", { product_type_id_list: [match.product_type_id] }),
    storeCommand<{ categories: CategoryNode[] }>(core, store, "query_category_tree", {}),
    storeCommand<{ permissions: { attribute_id: number; has_permission: boolean }[] }>(core, store, "get_custom_attribute_permission_config", { category_id_list: [match.category_id] }),
  ]);
  // A product type without a template yields an empty attribute list rather than an error. One
  // permission entry that grants own values is enough to set the flag for the category.
  storeCategorySnapshots(core, store, match, {
    attributes: templates.items[0]?.attribute_infos ?? [],
    categories: categories.categories,
    allowsOwnValues: permissions.permissions.some((entry) => entry.has_permission),
  });
}

interface CategoryAnswers {
  attributes: TemplateAttribute[];
  categories: CategoryNode[];
  allowsOwnValues: boolean;
}

export function storeCategorySnapshots(core: Core, store: StoreCredential, match: Pick<CategoryMatch, "category_id" | "product_type_id">, answers: CategoryAnswers): void {
  const { attributes } = answers;
  const tree = answers.categories.map(withoutEmptyChildren);
  // Parents and leaves end up in one flat list, taken from the normalised tree. With the raw
  // answer, an empty children array would be truthy and its node would be missing from the leaf
  // count below.
  const nodes = tree.flatMap(allNodes);
  const captured_at = core.now();
  // Punctuation is dropped and the milliseconds are padded to six digits: 2024-01-02T03:04:05.678Z
  // becomes 20240102T030405678000Z, followed by a hyphen and eight random hex digits. The random
  // part keeps two snapshots of the same millisecond apart.
  const id = `${captured_at.replaceAll(/[-:.]/g, "").replace("Z", "000Z")}-${randomBytes(4).toString("hex")}`;
  // The fixed colour count adds up values over all colour attributes: two of them with 3 and 5
  // values give 8, and other attributes add nothing.
  attributeSnapshotsOf(core).put({
    id,
    captured_at,
    store_name: store.store_name,
    context: {
      store_id: store.id, supplier_id: store.supplier_id, market_code: store.market_code, category_id: match.category_id, product_type_id: match.product_type_id,
    },
    attribute_count: attributes.length,
    color_fixed_value_count: attributes.filter((entry) => entry.is_color).reduce((sum, entry) => sum + entry.attribute_value_info_list.length, 0),
    custom_permission: answers.allowsOwnValues,
    custom_permission_source: "permission-config",
    // The platform asks about values of the seller's own only for colours.
    attribute_index: attributes.map(({ attribute_id, attribute_name, is_color }) => ({
      id: attribute_id, name: attribute_name, is_color, custom_permission: is_color && answers.allowsOwnValues,
    })),
    template: { attribute_infos: attributes },
  });
  categorySnapshotsOf(core).put({
    id,
    captured_at,
    provider: "SHEIN 开放平台",
    supplier_id: store.supplier_id,
    category_node_count: nodes.length,
    leaf_node_count: nodes.filter((node) => !node.children).length,
    third_level_category_id: match.category_id,
    leaf_category_id: match.category_id,
    tree,
  });
  for (const collection of [attributeSnapshotsOf(core), categorySnapshotsOf(core)]) {
    // Sorting by capture time puts the newest first, so the slice holds what lies beyond the first
    // 100. With 101 records exactly the oldest is removed; with 100 or fewer the slice is empty.
    for (const old of newestFirst<{ id: string; captured_at: string }>(collection.all(), (entry) => entry.captured_at).slice(KEPT)) collection.remove(old.id);
  }
}

/** A leaf has no list of children at all: an empty one reads as a branch. */
function withoutEmptyChildren({ children, ...node }: CategoryNode): CategoryNode {
  return children?.length ? { ...node, children: children.map(withoutEmptyChildren) } : node;
}

/**
 * Lists a node ahead of its descendants, so a root with two leaves gives three entries.
 */
const allNodes = (node: CategoryNode): CategoryNode[] => [node, ...(node.children ?? []).flatMap(allNodes)];

function pathTo(nodes: CategoryNode[], id: string): string[] | undefined {
  for (const { category_id, category_name, children = [] } of nodes) {
    // A match returns an empty array, which is truthy, so the caller still adds this node's name.
    // Undefined alone means that the branch lacks the id. For a root A with child B, looking up B
    // gives [] at B, then [B], then [A, B].
    const below = category_id === id ? [] : pathTo(children, id);
    if (below) return [category_name, ...below];
  }
  return undefined;
}

/** The names of a category as the platform last gave them; empty for one that it never named. */
export function categoryNames(core: Core, id: string): string[] {
  // Goes through the trees from the end of the collection and stops at the first that contains the
  // id, so a category missing from the latest tree can still get its names from an earlier one.
  for (const { tree } of categorySnapshotsOf(core).all().reverse()) {
    const names = pathTo(tree, id);
    if (names) return names;
  }
  return [];
}
