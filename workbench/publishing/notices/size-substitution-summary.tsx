/*
 * Sets out, for a check by hand, the size values that a publication filled in or converted. The
 * audit may hold three things: a reference colour, conversions of compound lengths, and the
 * substituted fields. Any one of them is enough to show the notice, and the first two have a block
 * of their own that is left out when empty. The table of fields stays, with `sourceText` giving
 * the origin of each row.
 */
import type { SizeSubstitution, SizeSubstitutionAudit } from "../../../contracts/core/publish-substitutions";
import "./substitution-notices.css";

/** Lists the measurements that a publication took from another colour or from the configured value. */
export function SizeSubstitutionSummary({ audit }: { audit?: SizeSubstitutionAudit | null | undefined }) {
  // An absent audit reads as an empty one, so the code below needs no null cases.
  const { reference_skc, reference_mode } = audit ?? {};
  const fields = audit?.fields ?? [];
  const source_conversions = audit?.source_conversions ?? [];
  const reference_sizes = audit?.reference_sizes ?? [];
  // The count in the summary covers `fields` alone, so it can be 0 while a reference colour or a
  // conversion still calls for the notice.
  if (!fields.length && !source_conversions.length && !reference_skc) return null;
  return (
    <details className="psr-warning substitution-notice">
      <summary>待人工核对尺码：{fields.length} 项（参考色共用 / 配置补值）</summary>
      {reference_skc && (
        <div>
          尺码参考颜色：<strong>{reference_skc}</strong>（
          {reference_mode === "automatic_complete" ? "自动选择完整色" : "首色优先"}）；参考尺码：{reference_sizes.join(" / ")}
        </div>
      )}
      <div>这些是发布补值，不是商品实测。原始采集尺寸保留，上架前请逐项更改。</div>
      {source_conversions.length > 0 && (
        <div>
          <strong>复合长度转换（不取平均）</strong>
          <div>以下为原始尺寸的换算参考；如果共用参考色，最终发布值还需看下方替换明细。</div>
          {source_conversions.map(({ color, size, part, label, original, unit, submitted }) => (
            <div key={`${color}/${size}/${part}/${label}`}>
              {color} / {size} · {part} / {label}：{original} {unit} → {submitted} cm（取斜杠前主长度）
            </div>
          ))}
        </div>
      )}
      <div className="psr-table">
        <table>
          <thead>
            <tr>
              <th>颜色 / 尺码</th>
              <th>测量项</th>
              <th>原值</th>
              <th>发布值 cm</th>
              <th>来源</th>
            </tr>
          </thead>
          <tbody>
            {fields.map((field) => (
              <tr key={`${field.color}/${field.size}/${field.label}`}>
                <td>
                  {field.color} / {field.size}
                </td>
                <td>{field.label}</td>
                <td>{field.original || "缺失"}</td>
                <td>{field.submitted}</td>
                <td>{sourceText(field)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </details>
  );
}

/**
 * Names the colour a value came from: `first_skc` with the donor `黑色` gives `首色：黑色`.
 */
function sourceText({ reason, donor_color = "" }: SizeSubstitution): string {
  switch (reason) {
    case "reference_skc":
      return `完整参考色：${donor_color}`;
    case "first_skc":
      return `首色：${donor_color}`;
    case "reference_skc_default":
      return `参考色配置补值：${donor_color}`;
    case "first_skc_default":
      return `首色配置补值：${donor_color}`;
    // Other reasons count as a configured value, and no donor colour is named.
    default:
      return "配置兜底";
  }
}
