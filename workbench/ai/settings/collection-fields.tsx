// Pieces of the collection card.
import { Form, Radio, Switch } from "antd";
import type { ReactNode } from "react";
import type { CollectionSettings } from "../../../contracts/core/settings";
import { NumberField } from "../../shared/fields/typed-fields";
import { numberRule, type NumberLimits } from "../../shared/fields/number-limits";

interface PanelProps {
  icon: ReactNode;
  title: string;
  text: string;
  children: ReactNode;
}

export function CollectionPanel({ icon, title, text, children }: PanelProps) {
  return (
    <section className="collection-settings-panel">
      <header className="collection-settings-panel-header">
        <span className="collection-settings-panel-icon">{icon}</span>
        <div>
          <strong>{title}</strong>
          <p>{text}</p>
        </div>
      </header>
      {children}
    </section>
  );
}

/**
 * The name must be a key of CollectionSettings, so a misspelt field fails the type check instead
 * of silently binding to nothing.
 */
interface SwitchRowProps {
  name: keyof CollectionSettings;
  title: string;
  text: string;
  children?: ReactNode;
}

/**
 * A Switch keeps its state in `checked`, not in `value`, so the form item has to be told which
 * prop to bind. The visible title is not tied to the control, hence the aria-label. Children land
 * between the text and the switch.
 */
export function SwitchRow({ name, title, text, children }: SwitchRowProps) {
  return (
    <div className="collection-settings-toggle-row">
      <div>
        <strong>{title}</strong>
        <p>{text}</p>
      </div>
      {children}
      <Form.Item name={name} valuePropName="checked" noStyle>
        <Switch aria-label={title} />
      </Form.Item>
    </div>
  );
}

interface NumberProps extends NumberLimits {
  name: keyof CollectionSettings;
  label: string;
}

/**
 * What remains after name and label is the set of limits, handed whole to the rule. The input
 * itself is not given them, so the rule is what refuses a number outside the range.
 */
export function NumberItem({ name, label, ...limits }: NumberProps) {
  return (
    <Form.Item name={name} label={label} rules={[numberRule(limits)]}>
      <NumberField />
    </Form.Item>
  );
}

interface RuleProps {
  name: keyof CollectionSettings;
  label: string;
  /**
   * `value` is what the form holds and the save sends; `label` is only shown.
   */
  options: { value: string; label: string }[];
}

/** Real radio inputs: the page-wide layer finds one by its value. */
export function RuleField({ name, label, options }: RuleProps) {
  return (
    <Form.Item name={name} label={label}>
      <Radio.Group optionType="button" buttonStyle="solid" options={options} />
    </Form.Item>
  );
}
