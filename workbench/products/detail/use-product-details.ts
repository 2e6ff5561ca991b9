import { useCallback, useEffect, useState } from "react";
import type { ImportSource, Product, ProductAsset, ProductVariant } from "../../../contracts/core/products";
import { isAbortedRequest } from "../../core-api/client";
import { getProductVariants, listImportSources, listProductAssets } from "../../core-api/products";
import { useLatestRequestController } from "../../shared/latest-request";

interface Details {
  sources: ImportSource[];
  variants: ProductVariant[];
  assets: ProductAsset[];
}

const NOTHING: Details = { sources: [], variants: [], assets: [] };

/** What belongs to the open product, read again whenever its record has changed. */
export function useProductDetails(product: Product) {
  const requests = useLatestRequestController();
  const [details, setDetails] = useState(NOTHING);
  const [state, setState] = useState<"loading" | "loaded" | "failed">("loading");

  const read = useCallback(() => {
    const request = requests.begin();
    Promise.all([
      listImportSources(product.id, request.signal),
      getProductVariants(product.id, request.signal),
      listProductAssets(product.id, request.signal),
    ]).then(
      ([sources, variants, assets]) => {
        if (!request.isCurrent()) return;
        setDetails({ sources, variants, assets });
        setState("loaded");
      },
      (error: unknown) => {
        if (isAbortedRequest(error) || !request.isCurrent()) return;
        console.error("The product's details could not be loaded", error);
        setDetails(NOTHING);
        setState("failed");
      },
    );
  }, [product, requests]);
  useEffect(read, [read]);

  const retry = () => {
    setState("loading");
    read();
  };
  const setVariants = (variants: ProductVariant[]) => setDetails((known) => ({ ...known, variants }));
  const addAsset = (asset: ProductAsset) =>
    setDetails((known) =>
      known.assets.some(({ id }) => id === asset.id) ? known : { ...known, assets: [asset, ...known.assets] },
    );
  return { ...details, state, retry, setVariants, addAsset };
}
