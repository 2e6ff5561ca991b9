/*
 * Loads one product with its packs for the active market and keeps the list together with the
 * choice of the current pack. A load goes through openProduct, which turns failures into an
 * outcome instead of throwing, and reaches the state only while its ticket is current. Answers
 * about a single pack come in through applyPack and are merged by withPack. Both ways compare
 * records with latestOf, so an older answer does not undo a newer one.
 */
import { App } from "antd";
import { useCallback, useEffect, useState } from "react";
import { useNavigate } from "react-router-dom";
import type { MaterialPack } from "../../contracts/core/packs";
import type { Product, ProductAsset } from "../../contracts/core/products";
import { isAbortedRequest } from "../core-api/client";
import { getProduct } from "../core-api/products";
import { useActiveMarket } from "../market/active-market";
import { marketLabel, marketShopperLabel } from "../shared/markets";
import { failureText } from "../shared/requests/error-message";
import { useLatestRequestController } from "../shared/requests/latest-request";
import { openProductPacks, type ProductPacks } from "./open-product-packs";

/**
 * List and choice share one state, so a single update changes both and no render sees a new list
 * with an old choice. An empty currentId means that nothing is chosen yet.
 */
interface Packs {
  list: MaterialPack[];
  currentId: string;
}

const NO_PACKS: Packs = { list: [], currentId: "" };

const packDefaults = (market: string) => ({
  custom_prompt: `保留商品颜色、版型、材质和图案，采集素材包内容面向${marketShopperLabel(market)}，表达自然、清晰、适合发布。`,
  negative_prompt: "不要品牌词，不要夸大功效，不要虚假材质，不要医疗或绝对化表达。",
});

/**
 * Either the product belongs to another market, or this is what could be read. Product and failure
 * can stand side by side: the product was read and its packs were not.
 */
type Outcome = { foreignMarket: string } | { product?: Product; packs?: ProductPacks; failure?: string };

async function openProduct(productId: string, activeMarket: string, signal: AbortSignal): Promise<Outcome> {
  // Declared outside the try so that the catch can tell which step failed: once it is set, the
  // product can still be shown.
  let product: Product | undefined;
  try {
    product = await getProduct(productId, signal);
    // A product without a market counts as "US", and "us" becomes "US" before the comparison. The
    // packs are opened only after this check, so none are created here for a foreign market.
    const market = (product.target_market || "US").toUpperCase();
    if (market !== activeMarket) return { foreignMarket: market };
    return { product, packs: await openProductPacks(productId, packDefaults(activeMarket)) };
  } catch (error) {
    // An aborted request is not logged but still gives a failure outcome; load drops it when its
    // ticket is no longer current.
    if (!isAbortedRequest(error)) console.error("The product's packs could not be read", error);
    return product
      ? { product, failure: failureText("商品参考图或采集素材包加载失败", error) }
      : { failure: failureText("采集素材包生成页加载失败", error) };
  }
}

/** Of two answers about one pack the Core's later one, whichever arrived last. */
function latestOf(pack: MaterialPack, known: readonly MaterialPack[]): MaterialPack {
  const held = known.find(({ id }) => id === pack.id);
  // The times are compared as they stand, and on a tie the incoming pack wins. A pack not held so
  // far is taken as it is.
  return held && held.updated_at > pack.updated_at ? held : pack;
}

/** The current pack moves to the front. An answer about another one is kept, and the seller's choice stays. */
function withPack({ list, currentId }: Packs, answer: MaterialPack): Packs {
  const pack = latestOf(answer, list);
  // With "a" chosen, an answer about "b" replaces "b" in its place; order, length and choice stay.
  if (currentId && currentId !== pack.id) {
    return { currentId, list: list.map((entry) => (entry.id === pack.id ? pack : entry)) };
  }
  // With the list [a, b] and "b" chosen, an answer about "b" gives [b, a]. With nothing chosen,
  // the answer's pack becomes the current one.
  return { currentId: pack.id, list: [pack, ...list.filter((entry) => entry.id !== pack.id)] };
}

/** One product with its packs. The page is built anew for another product, so an answer never meets a foreign one. */
export function useProductPacks(productId: string) {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  const navigate = useNavigate();
  const requests = useLatestRequestController();
  const [product, setProduct] = useState<Product | null>(null);
  const [assets, setAssets] = useState<ProductAsset[]>([]);
  const [packs, setPacks] = useState(NO_PACKS);
  // Without a product id load returns at once and would never end the loading state, so it must
  // start as false.
  const [loading, setLoading] = useState(productId !== "");
  /** Counts the finished loads, for what has to look again after each. */
  const [loadCount, setLoadCount] = useState(0);

  const load = useCallback(() => {
    if (!productId) return;
    const ticket = requests.begin();
    const showPacks = (opened: ProductPacks) => {
      setAssets(opened.assets);
      // Works on the packs held when the answer arrives, as applyPack may have brought a newer
      // record during the load. The choice stays if its pack is still listed; otherwise the first
      // pack is taken, or "" when there is none.
      setPacks(({ list, currentId }) => ({
        list: opened.packs.map((pack) => latestOf(pack, list)),
        currentId: (opened.packs.find((pack) => pack.id === currentId) ?? opened.packs[0])?.id ?? "",
      }));
      setLoadCount((count) => count + 1);
      if (opened.creation?.failure) message.error(opened.creation.failure);
      else if (opened.creation) message.success("采集素材包已自动创建，可手动生成文案");
    };
    openProduct(productId, activeMarket, ticket.signal)
      .then((outcome) => {
        // An outdated answer must not touch the state, and that includes the loading flag, which
        // belongs to the newer load.
        if (!ticket.isCurrent()) return;
        if ("foreignMarket" in outcome) {
          message.warning(`该商品属于${marketLabel(outcome.foreignMarket)}，请先切换对应站点`);
          // Replaces the history entry, so that going back does not lead to this page and its
          // warning again. Loading stays on while the page is left.
          void navigate("/products", { replace: true });
          return;
        }
        if (outcome.product) setProduct(outcome.product);
        if (outcome.packs) showPacks(outcome.packs);
        if (outcome.failure) message.error(outcome.failure);
        setLoading(false);
      })
      .catch((error: unknown) => console.error("The pack page could not be shown", error));
  }, [activeMarket, message, navigate, productId, requests]);

  // The identity of load changes with the product and the market, so either change starts a new
  // load.
  useEffect(load, [load]);

  const reload = () => {
    setLoading(productId !== "");
    load();
  };
  // Updates from the present state and keeps its identity, so a request that began many renders
  // ago can still apply its answer correctly.
  const applyPack = useCallback((pack: MaterialPack) => setPacks((current) => withPack(current, pack)), []);
  const selectPack = useCallback((packId: string) => setPacks((current) => ({ ...current, currentId: packId })), []);

  const pack = packs.list.find((entry) => entry.id === packs.currentId) ?? null;

  return { product, assets, setAssets, packs: packs.list, pack, loading, loadCount, reload, applyPack, selectPack };
}
