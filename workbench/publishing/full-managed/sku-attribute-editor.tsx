/*
 * Edits what one SKU holds of one attribute, in the way the rule's `attribute_mode` asks. The
 * editor keeps no state: the rows come from the parent, and a change hands back the complete new
 * list for this attribute. Mode 0 is one typed value, 3 one choice, 1 several choices, and 4
 * several choices with a typed value for each. Other modes show a warning and offer no field, but
 * rows already held can still be cleared.
 */
import { Alert, Button, Checkbox, Select } from "antd";
import type { SkuAttributeRule, SkuAttributeSelection, SkuAttributeValue } from "../../../contracts/core/full-managed-publish";
import { DecimalField } from "../../shared/fields/typed-fields";
import type { NumberLimits } from "../../shared/fields/number-limits";

/**
 * Limit on the choices when the rule names no positive number of its own.
 */
const MOST_VALUES = 200;
/**
 * Also used by the settings panel when it checks typed values before a save.
 */
export const TYPED_VALUE: NumberLimits = { min: 0 };

interface Props {
  /** Of the SKU. */
  code: string;
  rule: SkuAttributeRule;
  /** What this SKU holds of this attribute. */
  rows: readonly SkuAttributeSelection[];
  onChange: (rows: SkuAttributeSelection[]) => void;
}

export function SkuAttributeEditor({ code, rule, rows, onChange }: Props) {
  const { attribute_id, attribute_name, attribute_name_en, required } = rule;
  return (
    <div className="fm-publish-attribute" data-sku-attribute={`${code} ${attribute_id}`}>
      <strong>
        {attribute_name || attribute_name_en || attribute_id}
        {required && " *"}
      </strong>
      <AttributeField code={code} rule={rule} rows={rows} onChange={onChange} />
      {rows.length > 0 && (
        <Button size="small" type="link" onClick={() => onChange([])}>
          清除此属性
        </Button>
      )}
    </div>
  );
}

function AttributeField({ code, rule, rows, onChange }: Props) {
  const { attribute_id, attribute_mode } = rule;
  const label = `${code} ${attribute_id}`;
  switch (attribute_mode) {
    // A cleared field gives no row at all, rather than a row with empty text.
    case 0:
      return (
        <DecimalField
          aria-label={`${label} 手工值`}
          inputMode="decimal"
          limits={TYPED_VALUE}
          maxLength={100}
          placeholder="按实际数值填写"
          value={rows[0]?.attribute_extra_value ?? ""}
          onChange={(typed) => onChange(typed ? [{ attribute_id, attribute_extra_value: typed }] : [])}
        />
      );
    // The select works with text, so an id that came as the number 7 is held as "7" once picked
    // here.
    case 3:
      return (
        <Select
          aria-label={label}
          value={String(rows[0]?.attribute_value_id ?? "")}
          options={[
            { value: "", label: "请选择" },
            ...offeredValues(rule).map((value) => ({ value: String(value.attribute_value_id), label: caption(value) })),
          ]}
          onChange={(attribute_value_id) => onChange(attribute_value_id ? [{ attribute_id, attribute_value_id }] : [])}
        />
      );
    case 1:
    case 4:
      return <SeveralValues code={code} rule={rule} rows={rows} onChange={onChange} />;
    default:
      return <Alert type="warning" title="此属性填写方式尚未支持，请先核对；必填项未处理前不能发布。" />;
  }
}

function SeveralValues({ code, rule, rows, onChange }: Props) {
  const { attribute_id, attribute_mode, attribute_input_num = 0 } = rule;
  // In mode 4 a tick adds a row with empty text, which the field beside it then fills.
  const typed = attribute_mode === 4;
  // With `attribute_input_num` 2, two rows fill the attribute; with 0 or none given, 200 do. Boxes
  // already ticked stay enabled, so a choice can be swapped by unticking first.
  const full = rows.length >= (attribute_input_num > 0 ? attribute_input_num : MOST_VALUES);
  return (
    <div className="fm-publish-choices">
      {offeredValues(rule).map((value) => {
        const { attribute_value_id } = value;
        // Compared as text so that 7 and "7" match, or a stored choice could look unticked.
        const isThis = (row: SkuAttributeSelection) => String(row.attribute_value_id) === String(attribute_value_id);
        const chosen = rows.find(isThis);
        const label = `${code} ${attribute_id} ${attribute_value_id}`;
        return (
          <div key={attribute_value_id} className="fm-publish-choice">
            <Checkbox
              aria-label={label}
              checked={chosen !== undefined}
              disabled={!chosen && full}
              onChange={({ target }) =>
                onChange(
                  target.checked
                    ? [...rows, { attribute_id, attribute_value_id, ...(typed && { attribute_extra_value: "" }) }]
                    : rows.filter((row) => !isThis(row)),
                )
              }
            >
              {caption(value)}
            </Checkbox>
            {typed && chosen && (
              <DecimalField
                aria-label={`${label} 手工值`}
                inputMode="decimal"
                limits={TYPED_VALUE}
                maxLength={100}
                placeholder="填写此选项的实际数值"
                value={chosen.attribute_extra_value ?? ""}
                onChange={(attribute_extra_value) =>
                  onChange(rows.map((row) => (isThis(row) ? { ...row, attribute_extra_value } : row)))
                }
              />
            )}
          </div>
        );
      })}
    </div>
  );
}

/**
 * A value without `is_show` is offered; only an explicit 0 or `is_black: true` hides it.
 */
const offeredValues = ({ attribute_value_info_list: values }: SkuAttributeRule) =>
  (values ?? []).filter(({ is_show, is_black }) => is_show !== 0 && is_black !== true);

/**
 * Falls back from the name to the English one and then to the id, so a choice is not left without
 * text.
 */
const caption = ({ attribute_value, attribute_value_en, attribute_value_id }: SkuAttributeValue) =>
  attribute_value || attribute_value_en || String(attribute_value_id);
