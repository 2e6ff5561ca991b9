/*
 * Form parts that the editor's steps share: a labelled field that can mark itself as invalid, a
 * searchable select and a section heading. `Field` makes an id and passes it to its child
 * function, which has to set it on the control, or the label points at nothing.
 */
import { Select } from "antd";
import { useId, type ReactNode } from "react";
import { FIND_BY_LABEL } from "../../shared/fields/find-by-label";
import { useEditor } from "./use-draft-editor";

interface FieldProps {
  label: string;
  needed?: boolean;
  /** Where `goto` scrolls to, and what an issue of the step names. */
  name?: string;
  hint?: ReactNode;
  wide?: boolean;
  /** For fields that judge themselves; the others are marked when an issue names them. */
  invalid?: boolean;
  children: (id: string) => ReactNode;
}

export function Field({ label, needed, name, hint, wide, invalid, children }: FieldProps) {
  const id = useId();
  const { view, step, stepIssues } = useEditor();
  // Only the issues of the step on show are searched, and a field without a `name` is never
  // matched.
  const isNamed = name !== undefined && stepIssues[step]?.some(({ field }) => field === name);
  // Nothing is marked before `showMissing` is on. An `invalid` of false still overrules the
  // issues, because `??` gives way only to undefined and null.
  const isInvalid = view.showMissing && (invalid ?? isNamed);
  return (
    <div className={`mp-field${wide ? " wide" : ""}${isInvalid ? " is-invalid" : ""}`} data-field={name}>
      <label htmlFor={id}>
        {needed && <span className="mp-needed">* </span>}
        {label}
      </label>
      {children(id)}
      {hint && <small>{hint}</small>}
    </div>
  );
}

interface PickerProps<Value> {
  options: readonly { value: string; label: string; disabled?: boolean }[];
  /** A list allows several choices. */
  value: Value;
  onChange: (value: Value) => void;
  id?: string;
  "aria-label"?: string;
  placeholder?: string;
  disabled?: boolean;
}

/**
 * The value decides the mode: an array allows several choices, so an empty multiple picker needs
 * [] and not "". Clearing is reported in the same type, [] or "", so callers never have to handle
 * null.
 */
export function Picker<Value extends string | string[]>({ options, value, onChange, placeholder = "请选择", ...select }: PickerProps<Value>) {
  const isMultiple = Array.isArray(value);
  return (
    <Select<Value | null>
      {...select}
      className="mp-picker"
      options={[...options]}
      value={value === "" ? null : value} // Without a value the kit would show a choice that was refused.
      {...(isMultiple && { mode: "multiple", maxTagCount: "responsive" })}
      onChange={(chosen) => onChange(chosen ?? ((isMultiple ? [] : "") as Value))}
      placeholder={placeholder}
      notFoundContent="没有匹配选项"
      listHeight={272}
      showSearch={FIND_BY_LABEL}
      allowClear
    />
  );
}

export function SectionTitle({ title, text, children }: { title: string; text: string; children?: ReactNode }) {
  return (
    <header className="mp-section-title">
      <div>
        <h3>{title}</h3>
        <p>{text}</p>
      </div>
      {children}
    </header>
  );
}
