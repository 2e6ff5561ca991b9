/**
 * Turns a category tree of unknown shape into lines such as "女装 [1] > 衬衫 [4]". The walk carries
 * the path above each node downwards and writes it out only at a leaf; a set drops repeated lines.
 * It keeps no record of visited nodes, so the tree must not contain itself, which parsed JSON
 * cannot.
 */
const ID_KEYS = ["category_id", "categoryId", "cate_id", "cateId", "id"];
const NAME_KEYS = ["category_name", "categoryName", "cate_name", "cateName", "name", "title"];
const CHILD_KEYS = [
  "children", "child_list", "childList", "category_list", "categoryList", "first_category_list", "firstCategoryList",
  "second_category_list", "secondCategoryList", "third_category_list", "thirdCategoryList", "last_category_list", "lastCategoryList",
  "nodes", "items", "list", "data",
];

type Node = Readonly<Record<string, unknown>>;

const isBranch = (value: unknown): value is object => typeof value === "object" && value !== null;

function firstValue(node: Node, keys: readonly string[]): string {
  // Zero passes as a value, so a category with the id 0 keeps it.
  const value = keys.map((key) => node[key]).find((candidate) => candidate !== undefined && candidate !== null && candidate !== "");
  return value === undefined ? "" : String(value);
}

/** Every complete path of a category tree, each once, whatever the platform wraps it in. */
export function flattenCategoryPaths(tree: unknown): string[] {
  const paths = new Set<string>();

  function walk(value: unknown, above: readonly string[]): void {
    if (Array.isArray(value)) return value.forEach((item) => walk(item, above));
    if (!isBranch(value)) return;
    const node = value as Node;
    const id = firstValue(node, ID_KEYS);
    const name = firstValue(node, NAME_KEYS);
    const isCategory = Boolean(id || name);
    // Wrappers hand on the path unchanged, so they add no step.
    const path = isCategory ? [...above, `${name || "未命名"} [${id || "无ID"}]`] : above;
    const children = CHILD_KEYS.map((key) => node[key]).filter(isBranch);
    // Counts child lists, not their items: an empty list still makes its category a parent, and no
    // path comes out.
    if (children.length) children.forEach((child) => walk(child, path));
    else if (isCategory) paths.add(path.join(" > "));
    else Object.values(node).filter(isBranch).forEach((wrapped) => walk(wrapped, above));
  }

  walk(tree, []);
  return [...paths];
}
