import { randomUUID } from "node:crypto";
import type { ManualProductData, ManualSkc, ManualSku } from "../../../contracts/core/manual-products";
import { sourcePictureAddress } from "../../shared/source-pictures";
import type { Core } from "../core";
import { COLOURS, type ColourKey } from "../../shared/pictures/colours";
import { pictureName, thumbnailName } from "../../shared/pictures/named-picture";
import { type Pattern, VIEWS } from "../../shared/pictures/picture";
import type { ShapeKey } from "../../shared/pictures/shapes";
import { type OwnProduct, ownProductsOf } from "../publishing/own-products";
import { storeDraft } from "../publishing/drafts";
import { draftsOf } from "../publishing/publication-store";
import { recordsOf } from "../records";
import { oneImageFailed, type Outcome, succeeded } from "./seed-publications";

interface Sample {
  shape: ShapeKey;
  pattern: Pattern;
  title: string;
  description: string;
  category_id: string;
  product_type_id: string;
  price: string;
  colours: ColourKey[];
  sizes: string[];
  /** What the seller has yet to fill in. */
  missing?: Partial<ManualProductData>;
  /** What became of its publication. */
  outcome?: Outcome;
}

const SAMPLES: Sample[] = [
  {
    shape: "dress", pattern: "leaves", title: "原创手绘印花连衣裙", description: "设计师原创印花，面料柔软垂顺。", category_id: "1727", product_type_id: "2104",
    price: "39.90", colours: ["green", "blue"], sizes: ["S", "M", "L"],
  },
  {
    shape: "cushion", pattern: "plain", title: "定制刺绣抱枕套", description: "", category_id: "", product_type_id: "",
    price: "12.80", colours: ["white"], sizes: ["均码"], missing: { store_id: "", warehouse_id: "", attributes: [] },
  },
  {
    shape: "tote", pattern: "stripes", title: "手工缝制条纹托特包", description: "加厚帆布，手工包边。", category_id: "2152", product_type_id: "2201",
    price: "24.50", colours: ["red"], sizes: ["均码"], outcome: succeeded,
  },
  {
    shape: "mug", pattern: "leaves", title: "手绘叶纹马克杯", description: "陶瓷，350 毫升，每只花纹略有不同。", category_id: "3205", product_type_id: "2403",
    price: "16.90", colours: ["green"], sizes: ["均码"], outcome: oneImageFailed,
  },
];

const PUBLISHED_AGO = 30 * 3_600_000;
const COLOUR_VALUES: Partial<Record<ColourKey, number>> = { white: 111, red: 112, blue: 113, green: 114 };
const SIZE_VALUES: Record<string, number> = { S: 410, M: 411, L: 412, 均码: 414 };

/** Own products as a seller meets them: complete, half filled in, published, and refused. */
export function seedOwnProducts(core: Core, create: (data: ManualProductData) => OwnProduct): void {
  for (const sample of SAMPLES) {
    const assets = new Map(sample.colours.map((colour) => [colour, VIEWS.map(() => randomUUID())]));
    const created = create(dataOf(sample, assets));
    const product = { ...created, assets: storePictures(core, created.product_id, sample, assets) };
    ownProductsOf(core).put(product);
    if (sample.outcome) publish(core, product, sample.outcome);
  }
}

function publish(core: Core, product: OwnProduct, outcome: Outcome): void {
  const { product_id, data, id } = product;
  const store = recordsOf(core.store).stores.get(data.store_id);
  if (!store) return;
  const draftId = randomUUID();
  ownProductsOf(core).put({ ...product, assigned_code: `OWN${id.slice(0, 8).toUpperCase()}M`, draft_ids: [draftId] });
  const draft = storeDraft(core, { id: draftId, pack_id: "", product_id }, store);
  const at = new Date(Date.parse(core.now()) - PUBLISHED_AGO).toISOString();
  draftsOf(core).put({ ...draft, ...outcome({ ...draft, updated_at: at }, store), created_at: at, updated_at: at });
}

type Pictures = Map<ColourKey, string[]>;

function storePictures(core: Core, product_id: string, { shape, pattern }: Sample, pictures: Pictures): OwnProduct["assets"] {
  return [...pictures].flatMap(([colour, ids]) => ids.map((id, index) => {
    const order = { shape, pattern, colour, view: VIEWS[index] ?? "front" };
    const original_name = `${COLOURS[colour].name}-${index + 1}.jpg`;
    recordsOf(core.store).assets.put({
      id, product_id, original_name, content_type: "image/svg+xml", usage: "reference",
      thumbnail_path: `products/samples/${thumbnailName(order)}`, file_path: `products/samples/${pictureName(order)}`, source_url: sourcePictureAddress(order),
    });
    return { id, original_name };
  }));
}

function dataOf(sample: Sample, pictures: Pictures): ManualProductData {
  const { title, description, category_id, product_type_id, missing } = sample;
  const skcs = Array.from(pictures, ([colour, ids]): ManualSkc => ({
    id: randomUUID(),
    name: COLOURS[colour].name,
    sale_attribute: { attribute_id: 27, attribute_value_id: COLOUR_VALUES[colour] ?? 111 },
    pictures: [
      ...ids.map((asset_id) => ({ asset_id, role: "gallery" as const })),
      { asset_id: ids[0] ?? "", role: "square" }, { asset_id: ids[0] ?? "", role: "swatch" },
    ],
    skus: sample.sizes.map((size, index) => skuOf(sample, size, index)),
  }));
  return {
    title, language: "en", merchant_code: "", description, store_id: "store-us-1", warehouse_id: "GZ01", category_id, product_type_id, brand_code: "",
    attributes: [{ attribute_id: 160, attribute_value_id: 520, attribute_extra_value: "100" }], size_attributes: [], skcs, ...missing,
  };
}

function skuOf({ shape, price }: Sample, size: string, index: number): ManualSku {
  const measured = shape === "dress" ? [{ attribute_id: 20, name: "胸围", value: String(84 + index * 4) }] : [];
  return {
    id: randomUUID(), name: size, price, stock: 40 + index * 15, cost: "18.00", cost_currency: "CNY", weight: "320", length: "30", width: "22", height: "4",
    attributes: [{ attribute_id: 87, attribute_value_id: SIZE_VALUES[size] ?? 414 }],
    measurements: [...measured, { attribute_id: 55, name: shape === "dress" ? "衣长" : "长度", value: String(shape === "dress" ? 108 + index : 30) }]
      .map((field) => ({ ...field, unit: "cm" })),
  };
}
