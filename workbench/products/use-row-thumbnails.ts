/*
 * Gathers thumbnails for rows into one map that grows with each answer. Two refs decide what to
 * ask for: the image count at the last successful read, and the ids being read now.
 */
import { useCallback, useRef, useState } from "react";
import type { Product, ProductThumbnailMap } from "../../contracts/core/products";
import { listProductThumbnails } from "../core-api/products";

/** Pictures of the rows, read together and only for products whose number of images has changed. */
export function useRowThumbnails() {
  const [thumbnails, setThumbnails] = useState<ProductThumbnailMap>({});
  const loadedCounts = useRef(new Map<string, number>());
  const inFlight = useRef(new Set<string>());

  const loadThumbnails = useCallback(async (products: readonly Product[]): Promise<void> => {
    const counts = loadedCounts.current;
    // Noting the zero makes a product that goes from 3 images to none and back to 3 count as
    // changed.
    for (const { id, image_count } of products) if (!image_count) counts.set(id, 0);
    const wanted = products.filter(
      ({ id, image_count }) => image_count > 0 && counts.get(id) !== image_count && !inFlight.current.has(id),
    );
    if (!wanted.length) return;
    for (const { id } of wanted) inFlight.current.add(id);
    try {
      const found = await listProductThumbnails(wanted.map(({ id }) => id));
      // Noted after success only, so a failed read is tried again with the next load.
      for (const { id, image_count } of wanted) counts.set(id, image_count);
      setThumbnails((known) => ({ ...known, ...found }));
    } catch (error) {
      console.error("Product thumbnails could not be loaded", error);
    } finally {
      for (const { id } of wanted) inFlight.current.delete(id);
    }
  }, []);

  return { thumbnails, loadThumbnails };
}
