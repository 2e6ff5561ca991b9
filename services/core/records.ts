import type { HeatMapItem } from "../../contracts/core/heat-maps";
import type { MaterialPack, PackImageVersion } from "../../contracts/core/packs";
import type {
  ImportSource, Product, ProductAsset, ProductVariant, PublishFailure, WorkflowDetail,
} from "../../contracts/core/products";
import type { SampleNegotiationRecord, SampleNegotiationSku } from "../../contracts/core/price-negotiation";
import type { StoreCredential } from "../../contracts/core/stores";
import type { CoreTask } from "../../contracts/core/tasks";
import type { SourcePublication } from "../../desktop/gateway/operations/source-publication-command";
import type { Store } from "./store";

/** An asset with the place of its files in the asset folder. */
export interface StoredAsset extends ProductAsset {
  file_path: string;
  /** Where a collected picture came from. */
  source_url?: string;
}

/** Which part of a collected product a product that was split off is. */
export interface SourcePart extends Pick<SourcePublication, "groupId" | "partId" | "partIds"> {
  /** A colour, or a single SKU by its colour and size, as the source names them. */
  options: string[];
}

export interface StoredImportSource extends ImportSource {
  product_id: string;
  part?: SourcePart;
}

/** What a pack has taken over from its product. Where the pack differs from it, the seller has changed it there. */
export interface TakenValues {
  copy: object[];
  /** The whole product's title, under which a pack that was split from it goes out. */
  shared_title?: string;
  /** By the id of the pack's SKU. */
  skus: Record<string, { source_id: string; parts: object[] }>;
}

export interface StoredPack extends MaterialPack {
  created_at: string;
  /** The pack that this one was split from. */
  parent_pack_id?: string;
  taken: TakenValues;
}

/** A version keeps what its slot showed. */
export interface StoredPackImageVersion extends PackImageVersion {
  pack_id: string;
  file_path: string;
  asset_id: string | null;
  source_url: string;
}

/** What a product's publications came to, apart from the failures. */
export interface PublicationState extends Omit<WorkflowDetail, "failures"> {
  /** The product's id. */
  id: string;
}

/** The reason of a failed publication; `id` is the publication record's. Removed when a new attempt starts. */
export interface StoredPublishFailure extends PublishFailure {
  id: string;
  product_id: string;
}

/** As it is kept: the source of each specification is looked up when it is shown. */
export interface SampleRecord extends Omit<SampleNegotiationRecord, "skus"> {
  skus: Omit<SampleNegotiationSku, "source">[];
}

export interface StoredSampleNegotiation extends SampleRecord {
  id: string;
  credential_id: string;
}

/** What a seller knows a SKU by. */
export const variantName = ({ color, size, sku_code }: ProductVariant): string => [color, size].filter(Boolean).join(" / ") || sku_code;

/** A product as it begins: without price, pictures or publications. */
export const newProduct = (values: Pick<Product, "id" | "updated_at" | "target_market"> & Partial<Product>): Product => ({
  title: "",
  sku: "",
  price: "",
  price_currency: "",
  description: "",
  image_count: 0,
  workflow_status: "采集成功",
  pack_status: "待生成",
  latest_publish_store: "",
  latest_publish_at: "",
  tags: [],
  trend_keyword_id: "",
  is_import_placeholder: false,
  import_source_url: "",
  import_source_platform: "",
  import_task_status: "",
  import_task_id: "",
  ...values,
});

/** The collections that more than one family reads or changes. */
export const recordsOf = (store: Store) => ({
  products: store.collection<Product>("products"),
  variants: store.collection<ProductVariant>("product-variants"),
  assets: store.collection<StoredAsset>("product-assets"),
  importSources: store.collection<StoredImportSource>("import-sources"),
  packs: store.collection<StoredPack>("packs"),
  packVersions: store.collection<StoredPackImageVersion>("pack-image-versions"),
  tasks: store.collection<CoreTask>("tasks"),
  stores: store.collection<StoreCredential>("stores"),
  publicationStates: store.collection<PublicationState>("publication-states"),
  publishFailures: store.collection<StoredPublishFailure>("publish-failures"),
  heatMaps: store.collection<HeatMapItem>("heat-maps"),
});

export type CoreRecords = ReturnType<typeof recordsOf>;
