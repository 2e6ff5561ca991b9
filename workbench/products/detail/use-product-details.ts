/*
 * Loads a product's import sources, variants and assets and keeps them as one state beside a
 * failure text. The three requests share a signal and count only together, so one failing leaves
 * the earlier details in place. Local edits are written into the same state without another read.
 */
import { useCallback, useEffect, useState } from "react";
import type { ImportSource, Product, ProductAsset, ProductVariant } from "../../../contracts/core/products";
import { isAbortedRequest } from "../../core-api/client";
import { getProductVariants, listImportSources, listProductAssets } from "../../core-api/products";
import { failureText } from "../../shared/requests/error-message";
import { useLatestRequestController } from "../../shared/requests/latest-request";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";

interface Details {
  sources: ImportSource[];
  variants: ProductVariant[];
  assets: ProductAsset[];
}

/**
 * One shared object, so the empty lists keep their identity between renders until the first
 * answer.
 */
const NOTHING: Details = { sources: [], variants: [], assets: [] };

/** What belongs to the open product, read again whenever its record has changed. */
export function useProductDetails(product: Product) {
  const requests = useLatestRequestController();
  const [known, setKnown] = useState<Details>();
  const [failure, setFailure] = useState("");

  const read = useCallback(() => {
    const request = requests.begin();
    Promise.all([
      listImportSources(product.id, request.signal),
      getProductVariants(product.id, request.signal),
      listProductAssets(product.id, request.signal),
    ]).then(
      ([sources, variants, assets]) => {
        // An answer overtaken by a newer read or a cancel is dropped.
        if (!request.isCurrent()) return;
        setKnown({ sources, variants, assets });
        setFailure("");
      },
      (error: unknown) => {
        if (isAbortedRequest(error) || !request.isCurrent()) return;
        console.error("The product's details could not be loaded", error);
        setFailure(failureText("来源、规格与图片加载失败", error));
      },
    );
  }, [product, requests]);
  // A new product object gives a new read function, and that is what starts this effect again,
  // even when the id is the same.
  useEffect(read, [read]);
  useLostAnswers(read);

  const retry = () => {
    setFailure("");
    read();
  };
  // Before the first answer there is nothing to change, so the edit is dropped and isKnown stays
  // false.
  const change = (changes: (details: Details) => Partial<Details>) =>
    setKnown((details) => details && { ...details, ...changes(details) });
  const setVariants = (variants: ProductVariant[]) => {
    // A read still under way may carry the variants from before the save and would overwrite
    // these.
    requests.cancel();
    change(() => ({ variants }));
  };
  const addAsset = (asset: ProductAsset) =>
    change(({ assets }) => (assets.some(({ id }) => id === asset.id) ? {} : { assets: [asset, ...assets] }));
  return { ...(known ?? NOTHING), isKnown: known !== undefined, failure, retry, setVariants, addAsset };
}
