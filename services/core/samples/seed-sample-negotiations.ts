/*
 * Seeds negotiations from the first sample products, one for each status. Numbers and ids are
 * built from the product's place in the table, so seeding again writes the same ids.
 */
import type { Core } from "../core";
import type { StoredSampleNegotiation } from "../records";
import { COLOURS } from "../../shared/pictures/colours";
import { sampleCode, SAMPLE_PRODUCTS, SIZES } from "../../shared/product-table";

const STATUSES = ["待商家处理", "待平台处理", "议价成功"];

/** Three negotiations as the reader add-on would have brought them. */
export function seedSampleNegotiations(core: Core): void {
  const records = core.store.collection<StoredSampleNegotiation>("sample-negotiations");
  for (const [index, sample] of SAMPLE_PRODUCTS.slice(0, STATUSES.length).entries()) {
    // The first product gives HY26040001.
    const discuss_sn = `HY2604${String(index + 1).padStart(4, "0")}`;
    const colour = COLOURS[sample.colours[0] ?? "white"].name;
    // A shape without sizes still needs one SKU, so it gets a single size. Others give at most
    // two.
    const sizes = SIZES[sample.shape].length ? SIZES[sample.shape].slice(0, 2) : ["均码"];
    // The quote stands above the suggestion: a price of 10 gives 34.00 against 30.00.
    records.put({
      id: `store-us-1/${discuss_sn}`, credential_id: "store-us-1", discuss_sn, title: sample.title, skc_name: `sy2604${index + 1}1`, spu_name: `sy2604${index + 1}`,
      supplier_code: sampleCode(index), main_spec: colour, status_label: STATUSES[index] ?? "", captured_at: core.now(),
      skus: sizes.map((size, position) => ({
        sku_code: `I2604${index + 1}${position + 1}`, label: `${colour} / ${size}`, quote_price: (sample.price * 3.4).toFixed(2), quote_currency: "CNY",
        suggest_price: (sample.price * 3).toFixed(2), suggest_currency: "CNY",
      })),
    });
  }
}
