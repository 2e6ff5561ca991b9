/*
 * Lists the market's tags with two actions: taking a tag off the ticked products, or deleting it
 * from the whole market. Both go through the dialog's `act`, report the number of products changed
 * and then run `afterChange`, which reads the tags again. The list itself is never altered here.
 */
import { App, Button } from "antd";
import { memo, useMemo } from "react";
import type { CatalogTag, Product } from "../../../contracts/core/products";
import { deleteCatalogTag, removeCatalogTag } from "./catalog-api";
import { tagKey } from "./same-tag";
import type { DialogAct } from "./use-dialog-action";

/**
 * `memo` compares these by identity, so the dialog must pass the same `products`, `act` and
 * `afterChange` while the seller types, or every keystroke draws all rows.
 */
interface Props {
  tags: readonly CatalogTag[] | undefined;
  productIds: readonly string[];
  /** The ticked products as far as the page knows them. */
  products: readonly Product[];
  targetMarket: string;
  busy: boolean;
  act: DialogAct;
  afterChange: () => Promise<void>;
}

/** The market's tags. Not drawn again while a new one is typed: there can be thousands. */
export const TagManager = memo(function TagManager({ tags, productIds, products, targetMarket, busy, act, afterChange }: Props) {
  const { message } = App.useApp();
  // Counts ticked products per tag, whatever the spelling. If one has "Summer" and "summer" and
  // another has "summer", the key "summer" counts 2.
  const ticked = useMemo(() => {
    const ids = new Set(productIds);
    const counts = new Map<string, number>();
    // `products` can include rows that are not ticked, and a product may come without tags.
    for (const { tags: own = [] } of products.filter(({ id }) => ids.has(id))) {
      // The set makes a product count once even when two of its tags share a key.
      for (const key of new Set(own.map(tagKey))) counts.set(key, (counts.get(key) ?? 0) + 1);
    }
    return counts;
  }, [productIds, products]);

  // Sends all ticked ids, including products without the tag; the message uses the number the
  // service reports.
  const removeFromTicked = (tag: string) =>
    act("移除标签失败", async () => {
      const { changed_products } = await removeCatalogTag(productIds, tag);
      message.success(`已从 ${changed_products} 个勾选商品移除“${tag}”`);
      await afterChange();
    });
  const deleteTag = (tag: string) => {
    // Asked before `act`, so a refusal neither makes the dialog busy nor clears a shown error.
    if (!window.confirm(`确认删除当前站点标签“${tag}”？\n该标签会从当前站点所有商品清除，商品不会删除。`)) return;
    act("删除标签失败", async () => {
      const { changed_products } = await deleteCatalogTag(tag, targetMarket);
      message.success(`已从 ${changed_products} 个商品删除标签“${tag}”`);
      await afterChange();
    });
  };

  return (
    <section className="catalog-tag-manager">
      <header>
        <strong>当前站点标签</strong>
        <small>删除标签不会删除商品</small>
      </header>
      {tags?.map(({ tag, count }) => {
        // Without a known ticked product that has the tag, the count is left out and removal is
        // disabled.
        const among = ticked.get(tagKey(tag)) ?? 0;
        return (
          <article key={tag} className="catalog-tag-manager-row">
            <span className="catalog-tag-chip" title={tag}>
              {tag}
            </span>
            <span className="muted-text">{`${count} 个商品${among ? ` · 已勾选 ${among}` : ""}`}</span>
            <Button size="small" disabled={busy || !among} onClick={() => removeFromTicked(tag)}>
              从勾选移除
            </Button>
            <Button size="small" danger disabled={busy} onClick={() => deleteTag(tag)}>
              删除当前站点标签
            </Button>
          </article>
        );
      })}
      {tags?.length === 0 && <p className="muted-text">当前站点暂无标签。勾选商品后可在上方创建。</p>}
    </section>
  );
});
