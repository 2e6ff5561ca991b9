import { listProducts } from "../../core-api/products";
import { unlessAll } from "../../core-api/query";
import type { LibraryFilters } from "../use-library-list";

const PAGE_SIZE = 1000;
const LARGEST_SELECTION = 5000;

/** The products under a catalog tag, which the export's own filters do not know. */
export async function productIdsWithTag(market: string, tag: string, filters: LibraryFilters): Promise<string[]> {
  const ids: string[] = [];
  for (let page = 1; ; page += 1) {
    const { items, total } = await listProducts({
      search: filters.search,
      workflow_status: unlessAll(filters.workflowStatus),
      source_platform: unlessAll(filters.sourcePlatform),
      target_market: market,
      tag,
      page,
      page_size: PAGE_SIZE,
    });
    if (total > LARGEST_SELECTION) throw new Error(`当前筛选有 ${total} 个商品，一次最多导出 ${LARGEST_SELECTION} 个，请缩小范围`);
    ids.push(...items.filter((product) => !product.is_import_placeholder).map(({ id }) => id));
    if (!items.length || page * PAGE_SIZE >= total) break;
  }
  // An empty selection would stand for every product of the market.
  if (!ids.length) throw new Error("当前筛选没有可导出的商品");
  return ids;
}
