/*
 * Generates the sample price negotiations of a store, sixteen for each. Position in the list
 * decides status, type, round and suggested price, so the same store gives the same orders each
 * time and tests can rely on their numbers.
 */
import type { SheinNegotiation } from "../../../contracts/core/price-negotiation";
import { COLOURS } from "../../shared/pictures/colours";
import { sampleCode, SAMPLE_PRODUCTS, SIZES } from "../../shared/product-table";
import { sheinPictureAddress } from "../../shared/source-pictures";
import type { BoundStore } from "../stores";

const ORDERS = 16;
/** Endings with an outcome of their own: the answer to one submission is lost, another is refused. */
export const LOST_ENDING = "09";
export const REFUSED_ENDING = "06";

/** Most suggestions leave a profit; some lie below what the goods cost, for all sizes or for the first. */
function suggestedShare(order: number, size: number): number {
  // Order 3 is low for all sizes and order 1 only for its first, while order 2 stays at 0.88. On a
  // last price of 34.00 that means 23.80 or 29.92.
  return order % 5 === 3 || (order % 5 === 1 && size === 0) ? 0.7 : 0.88;
}

export function sampleNegotiations(store: BoundStore): SheinNegotiation[] {
  return Array.from({ length: ORDERS }, (_, index) => {
    const place = (index * 3) % SAMPLE_PRODUCTS.length;
    const sample = SAMPLE_PRODUCTS[place]!;
    const colour = sample.colours[0]!;
    // For store 7100001 the ninth order gives sn25000109, so the last two digits are its place in
    // the list, counted from 1.
    const skc = `sn25${store.externalStoreId.slice(-4)}${String(index + 1).padStart(2, "0")}`;
    // Goods without sizes still need one SKU, so a single size label stands in.
    const sizes = SIZES[sample.shape].length > 0 ? SIZES[sample.shape] : ["均码"];
    const quoted = sample.price * 3.4;
    // The first twelve have status 1 and the last four get 3 to 6, since index 12 gives 12 - 9.
    // Indexes 4 and 11 have no appeals left; the others have 3 or 2.
    return {
      discuss_sn: `NG${store.externalStoreId.slice(-4)}${String(index + 1).padStart(4, "0")}`,
      status: index < 12 ? 1 : index - 9,
      type: [0, 1, 3][index % 3]!,
      serial_number: 1 + (index % 2),
      appeal_count: index % 7 === 4 ? 0 : 3 - (index % 2),
      same_price: index % 4 === 0,
      title: sample.title,
      skc_name: skc,
      spu_name: skc.slice(0, -1),
      supplier_code: sampleCode(place),
      image_url: sheinPictureAddress({ shape: sample.shape, colour, pattern: sample.pattern, view: "front" }),
      skus: sizes.map((size, position) => ({
        sku_code: `I${skc.slice(2)}${position + 1}`,
        label: `${COLOURS[colour].name} / ${size}`,
        suggest_price: (quoted * suggestedShare(index, position)).toFixed(2),
        suggest_currency: "CNY",
        last_price: quoted.toFixed(2),
        last_currency: "CNY",
      })),
    };
  });
}
