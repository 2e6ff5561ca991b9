/*
 * Renders the labelled values inside a record row: plain fields, codes with a copy button, links
 * and titles. RecordField is the base that the copy and link fields wrap, and fieldText and
 * isAbsent decide how a value reads and whether it exists. Since rows react to clicks, each
 * control in here stops its click from bubbling up.
 */
import type { MouseEvent, ReactNode } from "react";
import { useCopyText } from "../shared/use-copy-text";
import { fieldText, isAbsent, safeRecordUrl } from "./record-values";
import "./record-fields.css";

/** Keeps a click for the control on which it fell; rows open on theirs. */
export const keepClick = (event: MouseEvent) => event.stopPropagation();

interface FieldProps {
  label: string;
  value?: unknown;
  /** Shown in place of the value's text. */
  children?: ReactNode;
  /**
   * Adds a class for the value and changes nothing in its text.
   */
  code?: boolean;
}

/**
 * Children replace the text unless they are null or undefined, so even an empty string passed as a
 * child hides the value.
 */
export function RecordField({ label, value, children, code = false }: FieldProps) {
  return (
    <div className="prf-field">
      <span className="prf-label">{label}</span>
      <span className={code ? "prf-value prf-code" : "prf-value"}>{children ?? fieldText(value)}</span>
    </div>
  );
}

/** A code that sellers take to other programs. */
export function RecordCopy({ label, value }: { label: string; value: unknown }) {
  const copyText = useCopyText();
  const copy = (event: MouseEvent) => {
    event.stopPropagation();
    // Copies the value itself as a string, not the text from fieldText shown beside it. The button
    // is rendered only when the value is not absent, so "undefined" is not copied.
    void copyText(String(value), `已复制${label}`, "复制失败，请展开后选择文字复制");
  };
  return (
    <RecordField label={label} code>
      <span>{fieldText(value)}</span>
      {!isAbsent(value) && (
        <button type="button" className="prf-copy" title={`复制${label}`} aria-label={`复制${label}`} onClick={copy}>
          复制
        </button>
      )}
    </RecordField>
  );
}

export function RecordLink({ value }: { value: unknown }) {
  const url = safeRecordUrl(value);
  // Separates two cases: no value shows a dash, while a value that safeRecordUrl turned down is
  // reported as unavailable and gets no anchor.
  if (!url) return <RecordField label="原链接">{isAbsent(value) ? "—" : "链接不可用"}</RecordField>;
  return (
    <RecordField label="原链接">
      <a className="prf-link" href={url} title={url} target="_blank" rel="noopener noreferrer" onClick={keepClick}>
        打开原商品 ↗
      </a>
      <details className="prf-url-details" onClick={keepClick}>
        <summary>查看完整链接</summary>
        <RecordCopy label="链接" value={url} />
      </details>
    </RecordField>
  );
}

/**
 * Compared with the string's length: a title of 35 characters gets no unfolding control, one of 36
 * does.
 */
const LONG_TITLE = 35;

/** A title of two lines at most; a longer one can be unfolded. */
export function RecordTitle({ value, children }: { value: unknown; children?: ReactNode }) {
  // The tooltip, the length test and the unfolded text use the value, even when children take the
  // place of the visible title.
  const title = fieldText(value);
  return (
    <div className="prf-product">
      <div className="prf-title" title={title}>
        {children ?? title}
      </div>
      {title.length > LONG_TITLE && (
        <details className="prf-full-title" onClick={keepClick}>
          <summary>查看完整标题</summary>
          {title}
        </details>
      )}
    </div>
  );
}
