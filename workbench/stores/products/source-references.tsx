/*
 * Looks up the collected records that belong to a store's SPU and lists their recorded price, time
 * and link for comparison. One state value carries the whole course of the request: undefined
 * while it runs, "failed" after an error, otherwise the matches, where an empty array means none
 * were found.
 */
import { useEffect, useState } from "react";
import { safeLink } from "../../../contracts/checks/web-address";
import type { SourceReference } from "../../../contracts/core/store-products";
import { getSourceReference } from "../../core-api/store-products";
import { formatDateTime } from "../../shared/date-time";
import { priceText } from "./price-rules";

/** What the product cost where it was collected, beside its prices at SHEIN. */
export function SourceReferences({ storeId, spu }: { storeId: string; spu: string }) {
  const [matches, setMatches] = useState<SourceReference["matches"] | "failed">();

  useEffect(() => {
    // An answer that comes after unmounting, or after the store or SPU has changed, is dropped, so
    // a slow reply can't replace that of a later request. The old matches are not cleared here;
    // the dialog does that by giving the component a key.
    let mounted = true;
    getSourceReference(storeId, spu).then(
      (reference) => mounted && setMatches(reference.matches),
      () => mounted && setMatches("failed"),
    );
    return () => {
      mounted = false;
    };
  }, [storeId, spu]);

  return (
    <section className="retail-reference">
      <h3>原采集链接与采集库价格</h3>
      {!matches && <p>正在查找对应采集记录…</p>}
      {matches === "failed" && <p>采集价对照暂未读取成功，可先查看平台价格。</p>}
      {matches?.length === 0 && <p>未找到与此店铺、SPU 对应的本机采集记录，无法自动比价。</p>}
      {Array.isArray(matches) && matches.map((match) => <Match key={match.product_id} match={match} />)}
      <small>采集库价格仅作对照；币种或价格类型不同时不自动换算，也不替代 SHEIN 线上售价。</small>
    </section>
  );
}

function Match({ match }: { match: SourceReference["matches"][number] }) {
  // The link is left out when safeLink returns nothing for the recorded address; the rest of the
  // record is still shown.
  const address = safeLink(match.source_url);
  return (
    <div className="retail-match">
      <strong>{match.title}</strong>
      <span>
        原货号：{match.source_sku || "未记录"} · 采集库记录价：{typeof match.price === "number" ? priceText(match.currency, match.price) : "未记录"}
      </span>
      <span>
        采集时间：{formatDateTime(match.collected_at, "未记录")}
        {address && (
          <a href={address} target="_blank" rel="noopener noreferrer">
            打开原采集链接
          </a>
        )}
      </span>
    </div>
  );
}
