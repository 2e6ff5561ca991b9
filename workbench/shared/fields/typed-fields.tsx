import { Input, type InputProps } from "antd";
import { useId, useState, type ClipboardEvent, type ReactElement } from "react";
import { readDecimal, readNumber } from "../../../contracts/checks/number-text";
import { plainCode } from "../../../contracts/checks/plain-code";
import { numberProblem, type NumberLimits } from "./number-limits";
import "./typed-fields.css";

export interface FieldProps<Value> extends Omit<InputProps, "value" | "onChange" | "type" | "min" | "max" | "step"> {
  value?: Value | null | undefined;
  onChange?: (value: Value) => void;
  /** Outside of a form: what the field itself complains about, or what tells it. In a form `numberRule` does. */
  limits?: NumberLimits | ((value: Value) => string | undefined);
}

interface Reading<Value> {
  /** How the text is written once it is done, so that the seller sees what counts; nothing while it can't be read. */
  plain: (text: string) => string | undefined;
  read: (text: string) => Value;
  write: (value: Value | null | undefined) => string;
  /** The field that takes the text, where it isn't the kit's plain one. */
  control?: (input: InputProps) => ReactElement;
}

const NUMBERS: Reading<number | null> = {
  plain: readDecimal,
  read: (text) => (text.trim() ? (readNumber(text) ?? NaN) : null),
  write: (value) => (value === null || value === undefined || Number.isNaN(value) ? "" : String(value)),
};
const DECIMALS: Reading<string> = {
  plain: readDecimal,
  read: (text) => readDecimal(text) ?? text.trim(),
  write: (value) => value ?? "",
};

/**
 * For a value kept as a number: null when empty, NaN while the text can't be read.
 *
 *   <Form.Item name="stock" rules={[numberRule({ min: 1, decimals: 0, missing: "请输入库存" })]}><NumberField /></Form.Item>
 *
 * Outside of a form `limits` tells what is wrong, and `numberProblem(value, limits)` keeps it from being sent. Rule and
 * check take the stored value as well: what was left alone never refuses a save.
 */
export const NumberField = (field: FieldProps<number | null>) => <TypedField {...field} {...NUMBERS} />;

/** For a value kept as decimal text, such as a price: plain ("12.5"), or as typed while it can't be read. */
export const DecimalField = (field: FieldProps<string>) => <TypedField {...field} {...DECIMALS} />;

const CODES: Reading<string> = {
  plain: plainCode,
  read: plainCode,
  write: (value) => value ?? "",
};

/**
 * For what a platform gives or reads as it stands: numbers of orders, parcels and items, SKU codes, ids, keys, links.
 * With `separated` it takes several, and a column or row copied from a table arrives as such.
 */
export const CodeField = ({ separated = false, ...field }: FieldProps<string> & { separated?: boolean }) => (
  <TypedField {...field} {...CODES} {...(separated && { onPaste: pasteSeparated })} />
);

/** For a field of one line that takes several names: without it the browser would join a pasted column to one. */
export function pasteSeparated(event: ClipboardEvent): void {
  const text = event.clipboardData.getData("text/plain").trim();
  if (!/[\t\r\n]/.test(text)) return;
  event.preventDefault();
  // As if typed, so that it can be undone.
  document.execCommand("insertText", false, text.split(/[\t\r\n]+/).join(","));
}

/** A text field, since the browser's number field drops characters and follows the mouse wheel. It keeps what was typed. */
export function TypedField<Value>({ value, onChange, limits, onBlur, onPressEnter, ...rest }: FieldProps<Value> & Reading<Value>) {
  const { plain, read, write, control = (typed) => <Input {...typed} />, ...input } = rest;
  const [typed, setTyped] = useState<{ text: string; value: Value }>();
  const [progress, setProgress] = useState<"untouched" | "typing" | "done">("untouched");
  const problemId = useId();
  const text = typed && Object.is(typed.value, value) ? typed.text : write(value);

  // Nobody is told off in the middle of a number, nor for a field not yet reached.
  const isDue = progress === "done" || (progress === "untouched" && text !== "");
  const problem = limits && isDue ? (typeof limits === "function" ? limits(read(text)) : numberProblem(text, limits)) : undefined;

  const finish = () => {
    const done = plain(text);
    if (typed && done !== undefined) setTyped({ ...typed, text: done });
    setProgress("done");
  };
  const field = control({
    autoComplete: "off",
    ...input,
    ...(problem && { status: "error", "aria-invalid": true, "aria-describedby": problemId }),
    value: text,
    onChange: (event) => {
      const next = { text: event.target.value, value: read(event.target.value) };
      setTyped(next);
      setProgress("typing");
      onChange?.(next.value);
    },
    onPressEnter: (event) => {
      finish();
      onPressEnter?.(event);
    },
    onBlur: (event) => {
      finish();
      onBlur?.(event);
    },
  });
  if (!limits) return field;
  return (
    <span className="typed-field">
      {field}
      {problem && <span id={problemId} role="alert" className="typed-field-problem">{problem}</span>}
    </span>
  );
}
