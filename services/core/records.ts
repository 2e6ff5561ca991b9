import type { HeatMapItem } from "../../contracts/core/heat-maps";
import type { MaterialPack, PackImageVersion } from "../../contracts/core/packs";
import type { ImportSource, Product, ProductAsset, ProductVariant } from "../../contracts/core/products";
import type { CoreTask } from "../../contracts/core/tasks";
import type { Store } from "./store";

/** An asset with the place of its files in the asset folder. */
export interface StoredAsset extends ProductAsset {
  file_path: string;
}

export interface StoredImportSource extends ImportSource {
  product_id: string;
}

/** A version keeps what its slot showed. */
export interface StoredPackImageVersion extends PackImageVersion {
  pack_id: string;
  file_path: string;
  asset_id: string | null;
  source_url: string;
}

/** The collections that more than one family reads or changes. */
export const recordsOf = (store: Store) => ({
  products: store.collection<Product>("products"),
  variants: store.collection<ProductVariant>("product-variants"),
  assets: store.collection<StoredAsset>("product-assets"),
  importSources: store.collection<StoredImportSource>("import-sources"),
  packs: store.collection<MaterialPack>("packs"),
  packVersions: store.collection<StoredPackImageVersion>("pack-image-versions"),
  tasks: store.collection<CoreTask>("tasks"),
  heatMaps: store.collection<HeatMapItem>("heat-maps"),
});

export type CoreRecords = ReturnType<typeof recordsOf>;
