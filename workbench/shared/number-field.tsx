import { Input, type InputProps } from "antd";
import { useId, useState } from "react";
import { readDecimal, readNumber } from "../../contracts/checks/number-text";
import { numberProblem, type NumberLimits } from "./number-limits";
import "./number-field.css";

interface FieldProps<Value> extends Omit<InputProps, "value" | "onChange" | "type" | "min" | "max" | "step"> {
  value?: Value | null | undefined;
  onChange?: (value: Value) => void;
  /** Outside of a form: what the field itself complains about, or what tells it. In a form `numberRule` does. */
  limits?: NumberLimits | ((value: Value) => string | undefined);
}

interface Reading<Value> {
  read: (text: string) => Value;
  write: (value: Value | null | undefined) => string;
}

const NUMBERS: Reading<number | null> = {
  read: (text) => (text.trim() ? (readNumber(text) ?? NaN) : null),
  write: (value) => (value === null || value === undefined || Number.isNaN(value) ? "" : String(value)),
};
const DECIMALS: Reading<string> = {
  read: (text) => readDecimal(text) ?? text.trim(),
  write: (value) => value ?? "",
};

/** For a value kept as a number: null when empty, NaN while the text can't be read. */
export const NumberField = (field: FieldProps<number | null>) => <TypedField {...field} {...NUMBERS} />;

/** For a value kept as decimal text, such as a price: plain ("12.5"), or as typed while it can't be read. */
export const DecimalField = (field: FieldProps<string>) => <TypedField {...field} {...DECIMALS} />;

/** A text field, since the browser's number field drops characters and follows the mouse wheel. It keeps what was typed. */
function TypedField<Value>({ value, onChange, limits, read, write, onBlur, onPressEnter, ...input }: FieldProps<Value> & Reading<Value>) {
  const [typed, setTyped] = useState<{ text: string; value: Value }>();
  const [progress, setProgress] = useState<"untouched" | "typing" | "done">("untouched");
  const problemId = useId();
  const text = typed && Object.is(typed.value, value) ? typed.text : write(value);

  // Nobody is told off in the middle of a number, nor for a field not yet reached.
  const isDue = progress === "done" || (progress === "untouched" && text !== "");
  const problem = limits && isDue ? (typeof limits === "function" ? limits(read(text)) : numberProblem(text, limits)) : undefined;

  const field = (
    <Input
      autoComplete="off"
      {...input}
      {...(problem && { status: "error", "aria-invalid": true, "aria-describedby": problemId })}
      value={text}
      onChange={(event) => {
        const next = { text: event.target.value, value: read(event.target.value) };
        setTyped(next);
        setProgress("typing");
        onChange?.(next.value);
      }}
      onPressEnter={(event) => {
        setProgress("done");
        onPressEnter?.(event);
      }}
      onBlur={(event) => {
        // The seller sees what counts.
        const plain = readDecimal(text);
        if (typed && plain !== undefined) setTyped({ ...typed, text: plain });
        setProgress("done");
        onBlur?.(event);
      }}
    />
  );
  if (!limits) return field;
  return (
    <span className="number-field">
      {field}
      {problem && <span id={problemId} role="alert" className="number-field-problem">{problem}</span>}
    </span>
  );
}
