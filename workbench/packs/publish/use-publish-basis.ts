/*
 * Loads the publish basis for the active market and loads it again when the market changes,
 * reporting a failed read or a market without stores for the normal mode as a message.
 */
import { App } from "antd";
import { useEffect, useState } from "react";
import { useActiveMarket } from "../../market/active-market";
import { storesForMode, type PublishBasis } from "../../publishing/dialog/publish-options";
import { readPublishBasis } from "../../publishing/dialog/read-publish-basis";

/** Reads stores and defaults once for each opening of the dialog. */
export function usePublishBasis() {
  const { message } = App.useApp();
  const { activeMarket } = useActiveMarket();
  const [basis, setBasis] = useState<PublishBasis>();
  const [loading, setLoading] = useState(true);

  useEffect(() => {
    // Belongs to one run of the effect. After a market change or unmount, the late answer of the
    // old run neither sets state nor shows a message.
    let current = true;
    readPublishBasis(activeMarket)
      .then(
        (loaded) => {
          if (!current) return;
          setBasis(loaded);
          if (!storesForMode(loaded, "normal").length) message.warning("当前站点没有已启用且授权有效的 SHEIN 店铺");
        },
        (error: unknown) => {
          if (!current) return;
          console.error("The stores for the publication could not be read", error);
          message.error("SHEIN 店铺加载失败");
        },
      )
      .finally(() => current && setLoading(false));
    return () => {
      current = false;
    };
  }, [activeMarket, message]);

  return { basis, loading };
}
