/*
 * Shows one line naming the source category that the Core holds for a record's product. The answer
 * is stored together with the product id it was read for, and the text is chosen from that pair
 * while rendering.
 */
import { useEffect, useState } from "react";
import type { OpportunityPublishTask, PublishDraft } from "../../../contracts/core/publication";
import { get } from "../../core-api/client";
import { namePath } from "./published-category-name";

interface SourceCategoryReply {
  product_id: string;
  source_category_path: string[];
}

/** Under which category the product was last collected. */
export function SourceCategory({ record }: { record: PublishDraft | OpportunityPublishTask }) {
  const productId = (record.product_id || ("form" in record && record.form?.product_id) || "").trim();
  const [reading, setReading] = useState({ productId: "", text: "" });

  useEffect(() => {
    if (!productId) return undefined;
    const controller = new AbortController();
    // Cleanup aborts the controller, and this check then silences both handlers, so the cancelled
    // read of a former product cannot show its failure text.
    const show = (text: string) => !controller.signal.aborted && setReading({ productId, text });
    get<SourceCategoryReply>(`/api/products/${encodeURIComponent(productId)}/source-category`, {}, controller.signal).then(
      (reply) => show((reply.product_id === productId && namePath(reply.source_category_path).join(" › ")) || "未获取"),
      () => show("读取失败，请重新打开详情"),
    );
    return () => controller.abort();
  }, [productId]);

  // After a switch from product 5 to 6 the stored id is still 5, so 读取中… shows until 6 has
  // answered.
  const text = productId ? (reading.productId === productId ? reading.text : "读取中…") : "未获取";
  return (
    <div className="source-category-summary" role="note" aria-label="采集来源类目" title="此商品最近一次成功采集保存的来源类目">
      来源类目：{text}
    </div>
  );
}
