/*
 * Draws the input for one category attribute and turns each edit into a new list of answer rows.
 * The rule decides the control: free text without options, otherwise a picker for one value or
 * several, with extra fields for each chosen value where the rule asks for them. It keeps no
 * state, since everything shown is derived from the rows passed in.
 */
import type { AttributeValueRow, CategoryAttributeRule } from "../../../contracts/core/manual-products";
import { DecimalField } from "../../shared/fields/typed-fields";
import {
  attrFilled, chooseValues, compositionTotal, isComposition, isSameId, required, rowsOf, takesExtra, takesSeveral, titleOf, valueOptions,
  writeExtra, writeText,
} from "./attribute-rules";
import { Field, Picker } from "./controls";
import { filled, SHARE } from "./draft-records";
import { useEditor } from "./use-draft-editor";

interface Props {
  rule: CategoryAttributeRule;
  /** Rows of other attributes in the list are left as they are. */
  rows: readonly AttributeValueRow[];
  /**
   * Receives the complete list, other attributes included, so the caller can store it as it is.
   */
  onChange: (rows: AttributeValueRow[]) => void;
}

export function Attribute({ rule, rows, onChange }: Props) {
  const { view } = useEditor();
  const title = titleOf(rule);
  const own = rowsOf(rule, rows);
  const options = valueOptions(rule);
  // Turned into strings because the option values are strings, while stored ids may be numbers.
  const chosen = own.filter((row) => filled(row.attribute_value_id)).map((row) => String(row.attribute_value_id));
  // An optional attribute is not reported as missing here, even when its rows are incomplete.
  const isMissing = required(rule) && !attrFilled(rule, rows);

  // Clearing the text or the choice removes the attribute's row instead of leaving an empty one,
  // so the attribute counts as unanswered again. A value that stays chosen keeps its extra text.
  const control = (id: string) => {
    if (!options.length) {
      return (
        <input
          id={id}
          className="mp-input"
          placeholder="按实际情况填写"
          value={own[0]?.attribute_extra_value ?? ""}
          onChange={(event) => onChange(writeText(rule, rows, event.target.value))}
        />
      );
    }
    if (takesSeveral(rule)) {
      return (
        <Picker<string[]>
          id={id}
          options={options}
          value={chosen}
          placeholder="搜索并点选，可多选"
          onChange={(values) => onChange(chooseValues(rule, rows, values))}
        />
      );
    }
    return (
      <Picker<string>
        id={id}
        options={options}
        value={chosen[0] ?? ""}
        placeholder="搜索并选择"
        onChange={(value) => onChange(chooseValues(rule, rows, value ? [value] : []))}
      />
    );
  };

  return (
    <Field
      label={title}
      needed={required(rule)}
      name={`attr-${rule.attribute_id}`}
      invalid={isMissing}
      hint={view.showMissing && isMissing && "请补齐此项"}
    >
      {(id) => (
        <>
          {control(id)}
          {takesExtra(rule) && own.length > 0 && (
            <div className="mp-extras">
              {own.map((row) => {
                // A value no longer among the options still gets its field, under a general
                // caption.
                const caption = options.find(({ value }) => isSameId(value, row.attribute_value_id))?.label ?? "补充值";
                const input = {
                  "aria-label": `${title} ${row.attribute_value_id ?? ""} 补充值`,
                  value: row.attribute_extra_value ?? "",
                };
                // writeExtra finds the row by object identity. That works because own is filtered
                // from rows without copying; a cloned row would match nothing and the edit would
                // be lost.
                const write = (text: string) => onChange(writeExtra(rows, row, text));
                // For a composition the total below must reach 100: 65 and 35 show as done, 65 and
                // 30 show 95.00% and stay open.
                return (
                  <div key={String(row.attribute_value_id)} className="mp-extra">
                    <span title={caption}>{caption}</span>
                    {isComposition(rule) ? (
                      <>
                        <DecimalField {...input} limits={SHARE} onChange={write} />%
                      </>
                    ) : (
                      <input {...input} className="mp-input" onChange={(event) => write(event.target.value)} />
                    )}
                  </div>
                );
              })}
              {isComposition(rule) && (
                <div className={`mp-total ${attrFilled(rule, rows) ? "is-done" : "is-open"}`}>
                  {`合计 ${compositionTotal(own).toFixed(2)}% / 100%`}
                </div>
              )}
            </div>
          )}
        </>
      )}
    </Field>
  );
}
