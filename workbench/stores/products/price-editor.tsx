/*
 * Loads a product's details and opens the retail price dialog on them, handing it a ready supply
 * price dialog to show in its place. The reasons for price changes are fetched in a second request
 * that waits for the details, because it needs the SKCs that have cost prices. Both dialogs share
 * the same detail, and its renewal after lost answers reaches both.
 */
import { App } from "antd";
import { useEffect, useState } from "react";
import type { StoreProductDetail, StoreProductSummary } from "../../../contracts/core/store-products";
import { isAbortedRequest } from "../../core-api/client";
import { getPriceChangeReasons, getStoreProductDetail } from "../../core-api/store-products";
import { errorMessageOr } from "../../shared/requests/error-message";
import { useLostAnswers } from "../../shared/requests/use-lost-answers";
import type { PriceReasons } from "./price-rules";
import { RetailPriceDialog as SourceRetailPriceDialog } from "./retail-price-dialog";
import { SupplyPriceDialog } from "./supply-price-dialog";

interface Props {
  storeId: string;
  product: StoreProductSummary;
  language: string;
  activeMarket: string;
  /**
   * Needs a stable identity, as the loading effect depends on it and would otherwise start again
   * on each new function.
   */
  onClose: () => void;
  onSent: () => void;
}

/** Buyers' prices first; the supply prices take their place where a product has no others. */
export function PriceEditor({ storeId, product, language, activeMarket, onClose, onSent }: Props) {
  const { message } = App.useApp();
  const [detail, setDetail] = useState<StoreProductDetail>();
  // An empty list until the reasons arrive, and also for a product without cost prices; "failed"
  // when they could not be read.
  const [reasons, setReasons] = useState<PriceReasons>([]);
  const spu = product.spu_name;

  useEffect(() => {
    const cancellation = new AbortController();
    const { signal } = cancellation;
    const readReasons = (loaded: StoreProductDetail) => {
      // Names each SKC once: cost rows for A, A and B ask for A and B. Without cost rows no
      // request is made.
      const skcs = new Set(loaded.price_rows.filter((row) => row.price_kind === "cost").map((row) => row.skc_name));
      if (!skcs.size) return;
      getPriceChangeReasons(storeId, spu, { skc_names: [...skcs] }, signal).then(
        ({ items }) => setReasons(items),
        (error: unknown) => {
          // Only marks the reasons as failed and leaves the dialog open, whereas a failure to load
          // the details closes it.
          if (!isAbortedRequest(error)) setReasons("failed");
        },
      );
    };
    getStoreProductDetail(storeId, spu, language, signal).then(
      (loaded) => {
        setDetail(loaded);
        readReasons(loaded);
      },
      (error: unknown) => {
        if (isAbortedRequest(error)) return;
        message.error(errorMessageOr(error, "SHEIN 商品价格加载失败"));
        onClose();
      },
    );
    // One signal serves both requests, so closing also cancels a reasons request still under way.
    return () => cancellation.abort();
  }, [storeId, spu, language, message, onClose]);

  // The typed prices stay, and are compared with what is current then.
  useLostAnswers(() => getStoreProductDetail(storeId, spu, language).then(setDetail, () => {}));

  return (
    <SourceRetailPriceDialog
      storeId={storeId}
      product={product}
      detail={detail}
      loading={!detail}
      activeMarket={activeMarket}
      onClose={onClose}
      onSent={onSent}
      supplyDialog={
        detail && <SupplyPriceDialog storeId={storeId} product={product} detail={detail} reasons={reasons} onClose={onClose} onSent={onSent} />
      }
    />
  );
}
