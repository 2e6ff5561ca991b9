/*
 * Holds one leaf category per product shape and builds the category tree from their paths. The
 * branches exist only as names in those paths, so `categoryTree` creates each when a leaf first
 * needs it and reuses it for later leaves.
 */
import type { ShapeKey } from "./pictures/shapes";

export interface CategoryNode {
  category_id: string;
  category_name: string;
  product_type_id: number;
  is_leaf: boolean;
  children: CategoryNode[];
}

export interface LeafCategory {
  id: string;
  productType: number;
  path: string[];
  /** Words of a title that speak for this category. */
  words: string[];
}

/**
 * The key type demands an entry for every shape. The order matters too, since it sets the order of
 * the tree and goes into the ids of the branches.
 */
export const LEAF_CATEGORIES: Record<ShapeKey, LeafCategory> = {
  tee: { id: "1738", productType: 2101, path: ["女装", "上装", "女士T恤"], words: ["T恤", "短袖", "t-shirt", "tee"] },
  sweater: { id: "1734", productType: 2102, path: ["女装", "上装", "女士针织衫"], words: ["针织", "毛衣", "sweater", "knit"] },
  shirt: { id: "1733", productType: 2103, path: ["女装", "上装", "女士衬衫"], words: ["衬衫", "shirt", "blouse"] },
  dress: { id: "1727", productType: 2104, path: ["女装", "连体装", "女士连衣裙"], words: ["连衣裙", "长裙", "dress"] },
  trousers: { id: "1740", productType: 2105, path: ["女装", "下装", "女士长裤"], words: ["裤", "trousers", "pants"] },
  tote: { id: "2152", productType: 2201, path: ["箱包", "女包", "托特包"], words: ["托特", "手提", "tote"] },
  backpack: { id: "2154", productType: 2202, path: ["箱包", "双肩包", "休闲双肩包"], words: ["双肩包", "书包", "backpack"] },
  sneaker: { id: "1745", productType: 2301, path: ["鞋靴", "女鞋", "休闲板鞋"], words: ["鞋", "sneaker", "shoes"] },
  lamp: { id: "3182", productType: 2401, path: ["家居", "灯具", "台灯"], words: ["灯", "lamp"] },
  vase: { id: "3190", productType: 2402, path: ["家居", "装饰摆件", "花瓶"], words: ["花瓶", "vase"] },
  mug: { id: "3205", productType: 2403, path: ["家居", "餐具", "马克杯"], words: ["杯", "mug", "cup"] },
  cushion: { id: "3171", productType: 2404, path: ["家居", "家纺", "抱枕套"], words: ["抱枕", "靠垫", "cushion"] },
};

/** The leaves hung below their branches; a branch has no product type. */
export function categoryTree(): CategoryNode[] {
  const roots: CategoryNode[] = [];
  for (const leaf of Object.values(LEAF_CATEGORIES)) {
    let level = roots;
    // Walks down one path, with `level` as the list of siblings at the current depth.
    for (const [depth, name] of leaf.path.entries()) {
      const isLeaf = depth === leaf.path.length - 1;
      // Names are compared among siblings only, so equal names under different parents stay
      // separate.
      let node = level.find((candidate) => candidate.category_name === name);
      if (!node) {
        // A branch id is made of 9 minus the depth, the first two digits of the leaf that creates
        // it, and the number of siblings so far. The tee gives "9170" for its root and "8170"
        // below; the dress then adds "8171" beside that.
        const id = isLeaf ? leaf.id : `${9 - depth}${leaf.id.slice(0, 2)}${level.length}`;
        node = { category_id: id, category_name: name, product_type_id: isLeaf ? leaf.productType : 0, is_leaf: isLeaf, children: [] };
        level.push(node);
      }
      level = node.children;
    }
  }
  return roots;
}
