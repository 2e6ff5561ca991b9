import type { OpportunityPublishTask, PublishDraft } from "../../contracts/core/publication";
import { getSupplierCodeConflict } from "../publishing/outcome/publish-error-presentation";

/** The platform's own words about a conflict of supplier codes, for whoever looks the code up. */
export function SupplierCodeConflictDetails({ value }: { value: PublishDraft | OpportunityPublishTask }) {
  const rawError = getSupplierCodeConflict(value)?.rawError;
  if (!rawError) return null;
  return (
    <details className="record-conflict">
      <summary>查看平台返回的原始信息</summary>
      <p>{rawError}</p>
    </details>
  );
}
