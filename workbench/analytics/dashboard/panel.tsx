/*
 * Small building blocks shared by the dashboard's panels: an empty state, a title bar, a button
 * group and a rank number. They keep no state; `Choice` reports a click and shows the new option
 * once its `value` changes.
 */
import type { ReactNode } from "react";
import { Icon } from "./icon";

export function Empty({ text }: { text: string }) {
  return (
    <div className="dash-empty">
      <Icon name="box" />
      <p>{text}</p>
    </div>
  );
}

/**
 * `children` replace `meta` altogether when given.
 */
export function PanelTitle({ title, meta, children }: { title: string; meta?: string; children?: ReactNode }) {
  return (
    <header className="dash-panel-title">
      <h3>{title}</h3>
      {children ?? <span>{meta}</span>}
    </header>
  );
}

/**
 * `Value` ties options, current value and callback to one set of literals.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  options: readonly (readonly [value: Value, caption: string])[];
  value: Value;
  onChoose: (value: Value) => void;
  disabled?: boolean;
}

/** A row of buttons of which one is pressed. */
export function Choice<Value extends string>({ label, options, value, onChoose, disabled }: ChoiceProps<Value>) {
  return (
    <div className="dash-choice" role="group" aria-label={label}>
      {options.map(([option, caption]) => (
        <button key={option} type="button" aria-pressed={option === value} disabled={disabled} onClick={() => onChoose(option)}>
          {caption}
        </button>
      ))}
    </div>
  );
}

/**
 * `index` counts from zero: 0 gives "01" and 9 gives "10", and indexes 0 to 2 are highlighted.
 */
export const Rank = ({ index }: { index: number }) => (
  <i className={index < 3 ? "dash-rank is-leading" : "dash-rank"}>{String(index + 1).padStart(2, "0")}</i>
);
