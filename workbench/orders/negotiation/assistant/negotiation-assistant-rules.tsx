/*
 * Draws a line of rule inputs for each store and currency, and the button that turns rules into
 * quotes. The values live in the assistant hook: a change sends just the mode or the adjustment,
 * and the hook merges it with the other half. Quotes stay as they were until the button calls
 * generate.
 */
import { Button, Select } from "antd";
import type { QuoteRule } from "../../../../contracts/core/price-negotiation";
import { DecimalField } from "../../../shared/fields/typed-fields";
import { ruleOf, ruleProblem } from "./negotiation-quote-rules";
import type { QuoteAssistantState } from "./use-quote-assistant";

const MODES: { value: QuoteRule["mode"]; label: string }[] = [
  { value: "percent", label: "百分比上浮／下调" },
  { value: "amount", label: "固定金额增加／减少" },
];

/** How each store's costs become quotes, one rule for each currency. */
export function AssistantRules({ assistant }: { assistant: QuoteAssistantState }) {
  const isHeld = assistant.busy || assistant.loading;
  return (
    <div className="negotiation-rules">
      {assistant.groups.map((group) => {
        // A group without a stored or edited rule falls back to 0 percent, so both inputs have a
        // value to show. The adjustment is checked together with the current mode, because the
        // same number may suit one mode and not the other.
        const { mode, adjustment } = ruleOf(assistant.rules, group.key);
        const name = `${group.store} ${group.currency}`;
        return (
          <div key={group.key} className="negotiation-rule">
            <strong>
              {group.store} · {group.currency || "币种未核实"}
            </strong>
            <Select
              aria-label={`浮动方式 ${name}`}
              disabled={isHeld}
              value={mode}
              options={MODES}
              onChange={(chosen) => assistant.changeRule(group, { mode: chosen })}
            />
            <DecimalField
              aria-label={`浮动值 ${name}`}
              inputMode="decimal"
              maxLength={18}
              disabled={isHeld}
              limits={(value) => ruleProblem(group, { mode, adjustment: value })}
              value={adjustment}
              onChange={(value) => assistant.changeRule(group, { adjustment: value })}
            />
            <span>{mode === "percent" ? "%（负数为下调）" : `${group.currency}（负数为减少）`}</span>
          </div>
        );
      })}
      <Button type="primary" disabled={isHeld} onClick={() => void assistant.generate()}>
        按规则生成报价
      </Button>
    </div>
  );
}
