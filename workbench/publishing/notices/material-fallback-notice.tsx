/*
 * Tells on what grounds a publication's material differs from the collected one. A match by main
 * composition comes from `mapping` and is checked first, so it takes the place of a fallback
 * notice from `audit`; with neither there is nothing to show. Both notices list the collected
 * values, and the match adds the fibre percentages it rests on.
 */
import type { MaterialFallbackAudit, MaterialMapping } from "../../../contracts/core/publish-substitutions";
import "./substitution-notices.css";

/**
 * Keys must equal the fibre names in the evidence; a name not listed here is shown as it came.
 */
const FIBRE_NAMES: Readonly<Record<string, string>> = {
  polyester: "涤纶",
  elastane: "氨纶",
  polyamide: "锦纶（尼龙）",
  cotton: "棉",
  viscose: "粘纤",
  linen: "亚麻",
  acrylic: "腈纶",
  wool: "羊毛",
  silk: "桑蚕丝",
};

interface Props {
  audit?: MaterialFallbackAudit | null | undefined;
  mapping?: MaterialMapping | null | undefined;
}

/** Tells of a material that was matched or filled in instead of the collected one. */
export function MaterialFallbackNotice({ audit, mapping }: Props) {
  if (mapping?.reason === "source_composition_majority") {
    return (
      <div className="material-mapping-notice" role="note" aria-label="材质匹配依据">
        <strong>材质已按主要成分匹配</strong>
        <div>
          原采集材质：{listed(mapping.original_values)} → 发布材质：{mapping.submitted}
          {mapping.submitted_en && `（${mapping.submitted_en}）`}
        </div>
        <div>成分依据：{compositionLines(mapping).join("；")}</div>
        <small>目标类目没有对应的原材质，按各部件一致的主要成分匹配；原材质和完整成分比例保留。</small>
      </div>
    );
  }
  // Both the flag and this exact reason are needed, so other audits show nothing.
  if (audit?.requires_manual_review === true && audit.reason === "confirmed_apparel_fabric_fallback") {
    return (
      <div className="psr-warning substitution-notice" role="note">
        <strong>材质使用了 Fabric 兜底 · 上架前必须人工核对</strong>
        <div>原采集材质：{listed(audit.original_values) || "未取得可识别材质"} → 发布材质：Fabric</div>
        <small>这是已确认的发布兜底，不是重新识别出的真实材质；原始资料未修改。</small>
      </div>
    );
  }
  return null;
}

const listed = (values: readonly string[] | null | undefined) => (values ?? []).join(" / ");

/**
 * One line for each piece of evidence: `{ cotton: 60, polyester: 40 }` gives `60% 棉、40% 涤纶`.
 */
function compositionLines({ composition_evidence }: MaterialMapping): string[] {
  const lines = (composition_evidence ?? []).map(({ percentages }) =>
    Object.entries(percentages ?? {})
      .map(([fibre, percentage]) => `${percentage}% ${Object.hasOwn(FIBRE_NAMES, fibre) ? FIBRE_NAMES[fibre] : fibre}`)
      .join("、"),
  );
  // Parts with the same composition give the same line, which is shown once; empty ones are
  // dropped.
  return [...new Set(lines.filter(Boolean))];
}
