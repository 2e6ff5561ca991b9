/*
 * Keeps a list of trend keywords and starts products from them. Keywords come from the seed, by
 * hand or from discovery, and all pass through one step that gives them an id, a time and the
 * first status. A product remembers the keyword it came from by id, and deleting the keyword
 * clears that link.
 */
import { randomUUID } from "node:crypto";
import { searchText } from "../../../../contracts/checks/search-text";
import type { ExtensionProvider, TrendDiscovery } from "../../../../contracts/core/extensions";
import type { TrendKeyword, TrendKeywordInput } from "../../../../contracts/core/trends";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { newestFirst } from "../../paging";
import { newProduct, recordsOf } from "../../records";

/**
 * The creation time is what the list is sorted by.
 */
type StoredTrend = TrendKeyword & { created_at: string };

const PROVIDERS: ExtensionProvider[] = [
  { name: "mock-google-trends", display_name: "示例趋势数据", provider_type: "trend" },
  { name: "mock-shein-publisher", display_name: "示例发布通道", provider_type: "publish" },
];

const SAMPLES: [keyword: string, category: string, score: number, observation: string][] = [
  ["linen midi dress", "女装", 92, "竞争较高，适合做差异化印花"], ["wide leg trousers", "女装", 84, "大码款需求上升"], ["ceramic vase", "家居", 77, "小号花瓶转化更好"],
  ["canvas tote bag", "箱包", 71, ""], ["retro sneakers", "鞋靴", 66, "低价款过多"],
];
const VARIATIONS = ["summer", "vintage", "minimalist", "boho", "oversized", "gift", "2026", "wholesale"];
const GENERAL = ["dress", "tote bag", "mug", "cushion cover"];

/** Keywords that sell, from which new products begin. */
export function trendsFamily(core: Core): Family {
  const trends = core.store.collection<StoredTrend>("trend-keywords");
  const { products } = recordsOf(core.store);
  const add = (keyword: Omit<StoredTrend, "id" | "created_at" | "status">) => trends.put({ ...keyword, id: randomUUID(), status: "待选品", created_at: core.now() });

  function discover({ provider_name, seed_keywords = [], target_market = "", limit = 8 }: Partial<TrendDiscovery>) {
    // The type is checked along with the name, so the publishing provider is refused here although
    // the provider list contains it.
    const provider = found(PROVIDERS.find((entry) => entry.name === provider_name && entry.provider_type === "trend"), "没有这个趋势数据来源");
    const seeds = seed_keywords.length ? seed_keywords : GENERAL;
    const known = new Set(trends.all().map((trend) => trend.keyword));
    // Combines the first word with every seed before going on to the next. Without seeds, the
    // first eight are "summer" and then "vintage" with each of the four general ones. Known
    // keywords are removed before the cut, so a second run goes on with the next ones instead of
    // returning nothing.
    const fresh = VARIATIONS.flatMap((word) => seeds.map((seed) => `${word} ${seed}`)).filter((keyword) => !known.has(keyword)).slice(0, limit);
    for (const [index, keyword] of fresh.entries()) {
      // Scores fall by 5 per place: 88, 83, 78, down to 53 for the eighth.
      add({ keyword, category: "", score: 88 - index * 5, observation: "", sources: [provider.display_name], tags: target_market ? [target_market] : [] });
    }
    return { discovered_count: fresh.length };
  }

  function createProduct(id: string) {
    const trend = found(trends.get(id), "关键词不存在或已删除");
    const market = core.store.value("active-market", { market_code: "US" }).get().market_code;
    // The product takes title, description and tags from the keyword as they are now; later
    // changes to either side are not carried over here.
    const product = products.put(newProduct({
      id: `product-${randomUUID()}`, title: trend.keyword, price_currency: "USD", description: trend.observation,
      updated_at: core.now(), tags: trend.tags, trend_keyword_id: id, target_market: market,
    }));
    trends.put({ ...trend, status: "已建商品" });
    return { id: product.id };
  }

  return {
    seed() {
      for (const [keyword, category, score, observation] of SAMPLES) add({ keyword, category, score, observation, sources: ["手动"], tags: ["新品"] });
    },
    routes: {
      "GET /api/trends": ({ query }) => {
        const search = searchText(query.get("search"));
        const category = query.get("category");
        // The category must match exactly, while the search text may occur in the keyword, the
        // observation or a tag.
        return newestFirst(trends.all(), (trend) => trend.created_at).filter((trend) =>
          (!category || trend.category === category) && searchText(trend.keyword, trend.observation, ...trend.tags).includes(search));
      },
      "POST /api/trends": (request) => {
        const { keyword = "", category = "", score, observation = "", sources = [], tags = [] } = request.json<Partial<TrendKeywordInput>>();
        if (!keyword.trim()) refuse(422, "请填写关键词");
        // Stored without outer spaces, because discovery compares whole keywords to find those
        // already known.
        return add({ keyword: keyword.trim(), category, score: score ?? 0, observation, sources, tags });
      },
      "DELETE /api/trends/:id": (request) => {
        const id = request.param("id");
        trends.remove(id);
        // Products outlive their keyword: they stay, with the link emptied so that it does not
        // point to a missing record.
        for (const product of products.all()) if (product.trend_keyword_id === id) products.put({ ...product, trend_keyword_id: "" });
      },
      "POST /api/trends/:id/products": (request) => createProduct(request.param("id")),
      "GET /api/extensions/providers": () => PROVIDERS,
      "POST /api/extensions/trends/discover": (request) => discover(request.json<TrendDiscovery>()),
    },
  };
}
