/*
 * Collects stores, model settings, browser bindings and the minimum stock for a publication in the
 * active market. The hook starts the parallel reading when it is mounted and again when the market
 * changes, and hands out the result with a loading flag. Failures and a market without a usable
 * store are reported as messages.
 */
import { App } from "antd";
import { useEffect, useState } from "react";
import type { StoreHubBinding } from "../../contracts/core/stores";
import { getModelSettings } from "../core-api/settings";
import { listSheinStores, listStoreHubBindings } from "../core-api/stores";
import { useActiveMarket } from "../market/active-market";
import { loadNormalMinimumStock } from "./normal-publish-inventory";
import { storesForMode, type PublishContext } from "./publish-options";

/** Reads what a publication needs to know, once for each opening of the dialog. */
export function usePublishContext() {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  const [context, setContext] = useState<PublishContext>();
  const [loading, setLoading] = useState(true);

  useEffect(() => {
    // Belongs to this run of the effect. The cleanup clears it, so an answer arriving after
    // unmounting or a change of market is ignored.
    let current = true;
    readPublishContext(activeMarket)
      .then(
        (loaded) => {
          if (!current) return;
          setContext(loaded);
          if (!storesForMode(loaded, "normal").length) {
            message.warning("当前站点没有已启用且授权有效的店铺，请先在“希音店铺后台管理”完成授权");
          }
        },
        (error: unknown) => {
          if (!current) return;
          console.error("The publish dialog could not be prepared", error);
          message.error("发布配置或 SHEIN 店铺加载失败，请重试");
        },
      )
      .finally(() => current && setLoading(false));
    return () => {
      current = false;
    };
  }, [activeMarket, message]);

  return { context, loading };
}

async function readPublishContext(market: string): Promise<PublishContext> {
  // One rejection fails the whole reading, except for the bindings: their failure is logged and
  // counts as an empty list.
  const [stores, settings, bindings, minimum] = await Promise.all([
    listSheinStores(market),
    getModelSettings(),
    listStoreHubBindings().catch((error: unknown): StoreHubBinding[] => {
      console.error("浏览器环境绑定加载失败", error);
      return [];
    }),
    loadNormalMinimumStock(),
  ]);
  return {
    stores,
    settings,
    hubBoundStoreIds: new Set(bindings.map((binding) => binding.store_credential_id)),
    normalMinimumStock: minimum.minimum_source_stock,
  };
}
