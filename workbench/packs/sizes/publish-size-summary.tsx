/*
 * Loads the record of one publish task and shows its SKC and SKU counts, skipped sizes and
 * material substitutions. An effect fetches again whenever taskId changes and stores the answer
 * together with the task it belongs to. Rendering then tells apart four cases: no answer yet, a
 * failed request, a task without a form, and a full summary.
 */
import { useEffect, useState } from "react";
import type { MaterialFallbackAudit, MaterialMapping, SizeSubstitutionAudit } from "../../../contracts/core/publish-substitutions";
import { get } from "../../core-api/client";
import { MaterialFallbackNotice } from "../../publishing/notices/material-fallback-notice";
import { SizeSubstitutionSummary } from "../../publishing/notices/size-substitution-summary";
import { PackSizeReuseButton } from "./size-reuse-button";

/** What the form of a publish task held for sizes and materials. */
interface PublishSizeTaskSummary {
  has_form: boolean;
  status: string;
  skc_count: number;
  sku_count: number;
  /** Left out by an older size check. */
  skipped_skus: number;
  material_fallback?: MaterialFallbackAudit | null;
  material_mapping?: MaterialMapping | null;
  size_substitutions?: SizeSubstitutionAudit | null;
  product_id: string;
  pack_id: string;
}

/** The sizes and materials with which a publish task was submitted. */
export function PublishSizeSummary({ taskId }: { taskId: string }) {
  // An answer without a summary means that the request failed; undefined means that none has
  // arrived.
  const [answer, setAnswer] = useState<{ taskId: string; summary?: PublishSizeTaskSummary }>();

  useEffect(() => {
    // The cleanup clears this flag, so a late answer for an earlier task, or after unmounting,
    // cannot overwrite the state.
    let current = true;
    get<PublishSizeTaskSummary>(`/api/pack-size-reuse/tasks/${encodeURIComponent(taskId)}`, { has_form: false }).then(
      (summary) => current && setAnswer({ taskId, summary }),
      () => current && setAnswer({ taskId }), // The note below says what to do; the cause would not help.
    );
    return () => {
      current = false;
    };
  }, [taskId]);

  // After a change from t1 to t2 the state still holds t1 for a while; the comparison hides it
  // until t2 has answered.
  if (answer?.taskId !== taskId) return null;
  const { summary } = answer;
  if (!summary) return <p className="psr-note">规格数量暂未读到，请刷新详情核对。</p>;
  if (summary.has_form !== true) return null;
  return (
    <section className={summary.skipped_skus ? "psr-warning" : "psr-record"}>
      <strong>
        {summary.status === "成功" ? "成功提交的规格" : "本次发布表单"}：{summary.skc_count} 个 SKC / {summary.sku_count} 个 SKU
      </strong>
      {summary.skipped_skus > 0 && (
        <div>旧版尺码校验跳过了 {summary.skipped_skus} 个 SKU。此记录是部分规格提交成功，不代表采集包全部颜色已发布。</div>
      )}
      <MaterialFallbackNotice audit={summary.material_fallback} mapping={summary.material_mapping} />
      <SizeSubstitutionSummary audit={summary.size_substitutions} />
      <div className="table-actions">
        <PackSizeReuseButton productId={summary.product_id} packId={summary.pack_id} />
      </div>
    </section>
  );
}
