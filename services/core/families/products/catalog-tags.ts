/*
 * Keeps the tags of products and puts hot keywords in front of the titles of their packs. Tag
 * requests all end in one shared step that stores only products whose tag list really differs. For
 * titles, a preview and a batch run share the same calculation: it finds each product's newest
 * pack, proposes new titles and gives the product a status. The preview just reports this, while
 * the batch run writes the packs with status "ready". Source titles of products are read but not
 * written here. The list of hot keywords is a stored value of its own, and the titles take their
 * phrase from the request.
 */
import type { CatalogTag, HotKeywordPreview, HotKeywordResult, HotKeywordTitle, Product } from "../../../../contracts/core/products";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";
import type { CoreRequest } from "../../router";

const BASE = "/api/catalog-management";
/**
 * Compared with the length after the prefix is added, in UTF-16 units. Exactly 150 is accepted: a
 * 12-character keyword, a space and a title of 137 fit, while a title of 138 gives 151 and an
 * error.
 */
const MAX_TITLE = 150;
/**
 * Takes its arguments one at a time so that the result can be passed straight to some(). Only
 * letter case is ignored; spaces still make two tags different.
 */
const sameTag = (a: string) => (b: string) => a.toLowerCase() === b.toLowerCase();

/**
 * One entry for each chosen product. Without a pack the titles are empty. Only "ready" lets the
 * batch run write; every other value is passed on as the reason for skipping.
 */
interface PreparedTitles {
  product: Product;
  pack?: StoredPack;
  titles: HotKeywordTitle[];
  /** "ready", "already_prefixed" or the reason why the product is left out. */
  status: string;
}

export function catalogTagsFamily(core: Core): Family {
  const { products, packs } = recordsOf(core.store);
  const keywords = core.store.value<string[]>("hot-keywords", ["2026 New Arrival", "Summer Beach", "Back to School"]);

  /** Changes the tags of the products and counts those that really changed. */
  function retag(chosen: Product[], change: (tags: string[]) => string[]): { changed_products: number } {
    const changed = chosen.flatMap((product) => {
      // The callback must return a new list and leave the given one alone, because both are
      // compared on the next line. An unchanged product is dropped, so its updated_at stays as it
      // was.
      const tags = change(product.tags);
      return tags.join("\n") === product.tags.join("\n") ? [] : [{ ...product, tags, updated_at: core.now() }];
    });
    core.store.transaction(() => changed.forEach(products.put));
    return { changed_products: changed.length };
  }
  // Ids without a product are dropped silently, and a missing list counts as empty, so neither
  // makes the request fail.
  const chosenProducts = (ids: string[] = []) => ids.flatMap((id) => products.get(id) ?? []);

  function tagsOf({ query }: CoreRequest): { items: CatalogTag[] } {
    const market = query.get("target_market");
    // Spellings that differ in letter case are one tag, as everywhere here; the first one found is shown.
    const counts = new Map<string, CatalogTag>();
    for (const product of products.all()) {
      if (market && product.target_market !== market) continue;
      for (const tag of product.tags) {
        // "Summer" on one product and "summer" on another give one entry { tag: "Summer", count: 2
        // }.
        const known = counts.get(tag.toLowerCase());
        counts.set(tag.toLowerCase(), { tag: known?.tag ?? tag, count: (known?.count ?? 0) + 1 });
      }
    }
    return { items: [...counts.values()] };
  }

  function prepare(request: CoreRequest): PreparedTitles[] {
    const { product_ids, keyword = "" } = request.json<{ product_ids: string[]; keyword: string }>();
    const prefix = keyword.trim() || refuse(422, "请输入热搜词");
    // The order matters: find below takes the first match, which makes it the newest pack of the
    // product.
    const allPacks = newestFirst(packs.all(), (pack) => pack.created_at);
    return chosenProducts(product_ids).map((product) => {
      const pack = allPacks.find((entry) => entry.product_id === product.id);
      if (!pack) return { product, titles: [], status: "还没有素材包" };
      const localized = pack.localizations.find((entry) => entry.market_code === product.target_market);
      // The positions are relied on by apply: index 0 is the title of the pack, index 1 the title
      // for the product's own market. The second exists only if the pack has a localization for
      // that market.
      const titles = [["素材包标题", pack.title], ...(localized ? [[`${product.target_market} 文案标题`, localized.title]] : [])].map(
        ([scope = "", current = ""]) => prefixed(scope, current, prefix),
      );
      // This holds only if no title would change, and it is tested before the length. If just one
      // of two titles carries the keyword, the product goes on to the next line and the prefixed
      // title keeps its text.
      if (titles.every((title) => title.current === title.proposed)) return { product, pack, titles, status: "already_prefixed" };
      // One title that is too long holds back the whole product, so its two titles are never
      // changed separately.
      return { product, pack, titles, status: titles.some((title) => title.errors.length) ? "标题超过长度上限" : "ready" };
    });
  }

  function preview(request: CoreRequest): HotKeywordPreview {
    const prepared = prepare(request);
    const ready = prepared.filter((entry) => entry.status === "ready").length;
    return {
      ready,
      skipped: prepared.length - ready,
      items: prepared.map(({ product, titles, status }) => ({ product_id: product.id, source_title: product.title, status, titles })),
    };
  }

  function apply(request: CoreRequest): HotKeywordResult {
    // Calculated again from the stored records and not taken from an earlier preview, so a pack
    // that changed in between is judged as it is now.
    const prepared = prepare(request);
    const skipped = prepared.filter((entry) => entry.status !== "ready");
    const prefixedAlready = skipped.filter((entry) => entry.status === "already_prefixed").length;
    core.store.transaction(() => {
      for (const { product, pack, titles, status } of prepared) {
        // A "ready" entry does have a pack; the second test is there for the type checker.
        if (status !== "ready" || !pack) continue;
        // Only the localization of the product's target market gets a new title. Those of other
        // markets are copied unchanged.
        packs.put({
          ...pack,
          title: titles[0]?.proposed ?? pack.title,
          localizations: pack.localizations.map((entry) =>
            entry.market_code === product.target_market ? { ...entry, title: titles[1]?.proposed ?? entry.title } : entry),
          updated_at: core.now(),
        });
      }
    });
    return {
      changed_products: prepared.length - skipped.length,
      skipped_already_prefixed: prefixedAlready,
      skipped_over_limit: skipped.length - prefixedAlready,
      skipped_items: skipped.map(({ product, status }) => ({
        product_id: product.id, title: product.title, reason: status === "already_prefixed" ? "已包含该短语" : status,
      })),
    };
  }

  return {
    routes: {
      [`GET ${BASE}/tags`]: tagsOf,
      [`POST ${BASE}/batch-tags`]: (request) => {
        const { product_ids, tags = [] } = request.json<{ product_ids: string[]; tags: string[] }>();
        // Existing tags keep their place and spelling, and new ones follow. With ["Summer"] on the
        // product, adding ["summer", "Sale"] gives ["Summer", "Sale"].
        return retag(chosenProducts(product_ids), (own) => [...own, ...tags.filter((tag) => !own.some(sameTag(tag)))]);
      },
      [`POST ${BASE}/batch-remove-tags`]: (request) => {
        const { product_ids, tags = [] } = request.json<{ product_ids: string[]; tags: string[] }>();
        return retag(chosenProducts(product_ids), (own) => own.filter((tag) => !tags.some(sameTag(tag))));
      },
      [`POST ${BASE}/delete-tag`]: (request) => {
        const { tag = "", target_market } = request.json<{ tag: string; target_market: string }>();
        // Without a target market the tag is removed from the products of all markets.
        const inMarket = products.all().filter((product) => !target_market || product.target_market === target_market);
        return retag(inMarket, (own) => own.filter((entry) => !sameTag(tag)(entry)));
      },
      [`GET ${BASE}/hot-keywords`]: () => ({ items: keywords.get() }),
      [`POST ${BASE}/hot-keywords`]: (request) => {
        const keyword = request.json<{ keyword: string }>().keyword?.trim() || refuse(422, "请输入热搜词");
        // The old entry is taken out before the keyword is appended, so adding a known one moves
        // it to the end instead of doubling it. Unlike tags, keywords are compared with their
        // letter case.
        return { items: keywords.set([...keywords.get().filter((entry) => entry !== keyword), keyword]) };
      },
      [`POST ${BASE}/delete-hot-keyword`]: (request) => {
        const { keyword } = request.json<{ keyword: string }>();
        return { items: keywords.set(keywords.get().filter((entry) => entry !== keyword)) };
      },
      [`POST ${BASE}/hot-keyword-preview`]: preview,
      [`POST ${BASE}/batch-hot-keyword`]: apply,
      // The page asks at every visit; no tool of this Core ever changes a source title, so none needs a repair.
      [`POST ${BASE}/repair-source-titles`]: () => ({ changed: 0 }),
    },
  };
}

function prefixed(scope: string, current: string, prefix: string): HotKeywordTitle {
  // Letter case is ignored, so with the prefix "Summer Beach" the title "summer beach hat" stays
  // as it is, while "Linen Dress" becomes "Summer Beach Linen Dress" with 24 characters.
  const isPrefixed = current.toLowerCase().startsWith(prefix.toLowerCase());
  // The trim matters for an empty title, which would otherwise end in a space after the prefix.
  const proposed = isPrefixed ? current : `${prefix} ${current}`.trim();
  return {
    scope, current, proposed,
    current_length: current.length,
    proposed_length: proposed.length,
    max_length: MAX_TITLE,
    errors: proposed.length > MAX_TITLE ? [`标题超过 ${MAX_TITLE} 个字符`] : [],
  };
}
