/*
 * Loads the publish context for the active market and reports it with a loading flag. The effect
 * reads once on mounting and again when the market changes; its cleanup marks the earlier read as
 * outdated, so a late answer can't replace newer data. A context without usable stores is still
 * kept, along with a warning, while a failed read leaves the context as it was.
 */
import { App } from "antd";
import { useEffect, useState } from "react";
import { useActiveMarket } from "../../market/active-market";
import { loadNormalMinimumStock } from "./normal-publish-inventory";
import { storesForMode, type PublishContext } from "./publish-options";
import { readPublishBasis } from "./read-publish-basis";

/** Reads what a publication needs to know, once for each opening of the dialog. */
export function usePublishContext() {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  const [context, setContext] = useState<PublishContext>();
  const [loading, setLoading] = useState(true);

  useEffect(() => {
    // Belongs to this run of the effect alone; the callbacks below share it with the cleanup.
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
    // Runs on unmounting and before the next read. The requests themselves go on; only their
    // results are ignored.
    return () => {
      current = false;
    };
  }, [activeMarket, message]);

  return { context, loading };
}

/**
 * Both reads run together, and a failure of either one rejects the context.
 */
async function readPublishContext(market: string): Promise<PublishContext> {
  const [basis, minimum] = await Promise.all([readPublishBasis(market), loadNormalMinimumStock()]);
  return { ...basis, normalMinimumStock: minimum.minimum_source_stock };
}
