/*
 * Shows how long each title field was before and after a check and which limit it was measured
 * against. The component renders nothing without length data; otherwise each field gets a row, and
 * limitText words its limit.
 */
import type { TitleCleaningResult, TitleLengthField } from "../../../contracts/core/title-sensitive";

function limitText({ limit, source, store_name, language }: TitleLengthField): string {
  // Only null and undefined mean an unknown limit. This test comes first so that the sentences
  // below have a number to print.
  if (limit === null || limit === undefined) return "字符上限待确认 · 本次未按软件预设值压缩";
  if (source !== "official") return `本次检查使用的软件预检值 ${limit} 字符（非平台上限）`;
  // Dropping empty parts keeps a missing language from leaving a dangling slash.
  return `上限 ${limit} 字符 · ${[store_name || "已取得的店铺规则", language].filter(Boolean).join(" / ")}`;
}

export function TitleLengthReport({ result }: { result: TitleCleaningResult | undefined }) {
  const lengths = result?.title_length;
  if (!lengths) return null;
  // Falls back to the field's own text when no original title is kept under its id.
  const originalOf = (field: TitleLengthField) => result.original_titles?.find(({ id }) => id === field.id)?.title ?? field.before;
  return (
    <section className="ts-lengths">
      <h4>标题字符检查</h4>
      {(lengths.fields ?? []).map((field) => (
        <div key={field.id} className="ts-length">
          <strong>{`${field.label}：${field.before_length} → ${field.after_length} 字符`}</strong>
          <span className="muted-text">{limitText(field)}</span>
          {field.error && <span className="ts-error">{field.error}</span>}
          {field.state === "shortened" && (
            <details>
              <summary>查看修改前后</summary>
              <p>{`处理前：${originalOf(field)}`}</p>
              <p>{`处理后：${field.after}`}</p>
            </details>
          )}
        </div>
      ))}
    </section>
  );
}
