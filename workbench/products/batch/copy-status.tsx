import { createContext, useCallback, useContext, useEffect, useMemo, useRef, useState } from "react";
import type { CopyBatchStatus, Product } from "../../../contracts/core/products";
import { copyStatus } from "../../core-api/copy-batch";
import { useVisibilityPolling } from "../../shared/requests/visibility-polling";
import { TableTag, type TagColor } from "../../shared/table/table-tag";

interface CopyStatuses {
  items: Readonly<Record<string, CopyBatchStatus>>;
  failed: boolean;
}

const STATE_COLORS: Record<string, TagColor> = {
  success: "green",
  running: "processing",
  queued: "blue",
  failed: "red",
  modified: "orange",
};

const NOTHING_YET: CopyStatuses = { items: {}, failed: false };

/** In a context of its own, so that its news reach the cells without a new table. */
export const CopyStatusContext = createContext(NOTHING_YET);

/** Reads the states of the page's products, again and again while some of them are being worked on. */
export function useCopyStatuses(products: readonly Product[], market: string) {
  const [statuses, setStatuses] = useState(NOTHING_YET);
  const latestRead = useRef(0);
  // A tool asks for news after it has reloaded the list: by then the products of its own render are old.
  const current = useRef({ products, market });

  const refresh = useCallback((): Promise<void> => {
    latestRead.current += 1;
    const number = latestRead.current;
    return copyStatus(current.current.products, current.current.market).then(
      ({ items }) => {
        if (number === latestRead.current) setStatuses({ items: items ?? {}, failed: false });
      },
      (error: unknown) => {
        if (number !== latestRead.current) return;
        console.error("The states of the AI texts could not be read", error);
        setStatuses(({ items }) => ({ items, failed: true }));
      },
    );
  }, []);

  useEffect(() => {
    current.current = { products, market };
    void refresh();
    return () => {
      latestRead.current += 1;
    };
  }, [products, market, refresh]);

  const unfinished = useMemo(
    () => statuses.failed || Object.values(statuses.items).some(({ state }) => state === "queued" || state === "running"),
    [statuses],
  );
  useVisibilityPolling(refresh, { enabled: unfinished, intervalMs: 2000 });
  return { statuses, refresh };
}

export function CopyStatusCell({ productId }: { productId: string }) {
  const { items, failed } = useContext(CopyStatusContext);
  const item = items[productId];
  const brand = item?.title_brand_label;
  return (
    <div className="copy-status" title={failed ? "请刷新后重试" : item?.reason}>
      {brand && <TableTag color={brand.includes("完成") ? "green" : "orange"}>{brand}</TableTag>}
      {failed ? (
        <TableTag color="red">AI状态读取失败</TableTag>
      ) : (
        <TableTag color={STATE_COLORS[item?.state ?? ""] ?? "default"}>{item?.label ?? "AI状态加载中"}</TableTag>
      )}
      {!failed && item?.sensitive_hits?.length ? <small>{item.reason}</small> : null}
    </div>
  );
}
