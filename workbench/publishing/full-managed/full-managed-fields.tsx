/*
 * Edits the extra fields of a full-managed publication: shelf settings per SKC, sample details and
 * attributes per SKU. Everything shown comes from `view`, and no edit is kept here. Each control
 * reports a partial view through `onChange`, which the parent has to merge and pass back before
 * the change becomes visible. Nested lists are rebuilt in full on the way up, so the parent can
 * replace whole top-level fields.
 */
import { ConfigProvider, Select } from "antd";
import type {
  FullManagedPublishView,
  FullManagedSkc,
  SkuAttributeRule,
  SkuAttributeSelection,
} from "../../../contracts/core/full-managed-publish";
import { DateTimeField } from "../../shared/fields/date-fields";
import { dateTimeProblem } from "../../shared/fields/date-text";
import { SkuAttributeEditor } from "./sku-attribute-editor";

interface Props {
  view: FullManagedPublishView;
  /**
   * Handed to `ConfigProvider`, which disables the antd controls below it without a prop on each
   * one.
   */
  disabled: boolean;
  /**
   * Carries only the fields that changed, yet each of them complete: an edit of one SKC sends the
   * entire `skcs` list.
   */
  onChange: (change: Partial<FullManagedPublishView>) => void;
}

/**
 * The empty text stands for "not chosen", and missing values are mapped to it for display. On the
 * way back the shelf fields keep "", while `spot_flag` turns it into null.
 */
const UNSET = { value: "", label: "请选择" } as const;

export function FullManagedFields({ view, disabled, onChange }: Props) {
  const { skcs, spot_flag } = view;
  // Replaces the entry at one position by a copy and leaves the others as the same objects.
  // Nothing is changed in place, because `skcs` belongs to the parent.
  const changeSkc = (position: number, change: Partial<FullManagedSkc>) =>
    onChange({ skcs: skcs.map((skc, index) => (index === position ? { ...skc, ...change } : skc)) });

  return (
    <ConfigProvider componentDisabled={disabled}>
      {skcs.map((skc, position) => (
        <SkcFields
          key={skc.supplier_code}
          skc={skc}
          shelfRequire={view.shelf_require_allowed !== false}
          onChange={(change) => changeSkc(position, change)}
        />
      ))}
      {view.sample_allowed && (
        <div className="fm-publish-sample">
          <h5>{view.sample_required ? "样品信息（必填）" : "样品信息（按实际需要填写）"}</h5>
          <label>
            样品规格
            <Select
              aria-label="样品规格"
              value={view.sample_sku ?? ""}
              options={[
                { value: "", label: "请选择实际样品" },
                ...(view.sample_options ?? []).map(({ code, label }) => ({ value: code, label: `${label} · ${code}` })),
              ]}
              onChange={(sample_sku) => onChange({ sample_sku })}
            />
          </label>
          <label>
            是否现货
            <Select<"" | 1 | 2>
              aria-label="是否现货"
              value={spot_flag ?? ""}
              options={[UNSET, { value: 1, label: "是" }, { value: 2, label: "否" }]}
              onChange={(flag) => onChange({ spot_flag: flag || null })}
            />
          </label>
        </div>
      )}
      <SkuAttributes view={view} onChange={onChange} />
    </ConfigProvider>
  );
}

interface SkcProps {
  skc: FullManagedSkc;
  /**
   * On unless the view says false outright, so a view that leaves `shelf_require_allowed` out
   * still shows the field.
   */
  shelfRequire: boolean;
  onChange: (change: Partial<FullManagedSkc>) => void;
}

/**
 * The date field appears only for the timed way, "2". Switching to another way keeps a date that
 * `dateTimeProblem` accepts, so it is there again after switching back; one it objects to is
 * cleared in the same change.
 */
function SkcFields({ skc, shelfRequire, onChange }: SkcProps) {
  const { supplier_code, shelf_require, shelf_way, hope_on_sale_date } = skc;
  return (
    <div className="fm-publish-skc">
      <strong>{supplier_code}</strong>
      {shelfRequire && (
        <label>
          到仓后上架
          <Select
            aria-label={`${supplier_code} 到仓后上架`}
            value={shelf_require ?? ""}
            options={[UNSET, { value: "1", label: "是" }, { value: "0", label: "否" }]}
            onChange={(value) => onChange({ shelf_require: value })}
          />
        </label>
      )}
      <label>
        上架方式
        <Select
          aria-label={`${supplier_code} 上架方式`}
          value={shelf_way ?? ""}
          options={[UNSET, { value: "1", label: "自动上架" }, { value: "2", label: "定时上架" }]}
          // Out of sight, a date that can't be read would refuse the save.
          onChange={(value) => onChange({ shelf_way: value, ...(dateTimeProblem(hope_on_sale_date) && { hope_on_sale_date: "" }) })}
        />
      </label>
      {shelf_way === "2" && (
        <label>
          期望上架时间（北京时间）
          <DateTimeField value={hope_on_sale_date ?? ""} onChange={(value) => onChange({ hope_on_sale_date: value })} />
        </label>
      )}
    </div>
  );
}

/**
 * Shows one block per entry of `sample_options` and, in each, one editor per rule that applies to
 * that SKU. The sample options thus supply the list of SKUs here, even when the sample fields
 * themselves are not shown.
 */
function SkuAttributes({ view, onChange }: Pick<Props, "view" | "onChange">) {
  const sample_options = view.sample_options ?? [];
  const sku_attribute_rules = view.sku_attribute_rules ?? [];
  const sku_attribute_rules_by_sku = view.sku_attribute_rules_by_sku ?? {};
  const sku_attributes = view.sku_attributes ?? {};
  // Leaves the section out when neither the common rules nor any SKU's own list holds a rule.
  if (!sku_attribute_rules.length && !Object.values(sku_attribute_rules_by_sku).some((rules) => rules?.length)) return null;

  // An entry of its own replaces the common rules, even an empty one. With common rules [R] and an
  // entry A: [], SKU A gets no editor while SKU B, without an entry, gets R. `Object.hasOwn` keeps
  // a code that equals an inherited property name from finding something else.
  const rulesOf = (code: string) =>
    Object.hasOwn(sku_attribute_rules_by_sku, code) ? (sku_attribute_rules_by_sku[code] ?? []) : sku_attribute_rules;
  // Ids are compared as text, so 27 and "27" are the same attribute.
  const belongsTo = (rule: SkuAttributeRule) => (row: SkuAttributeSelection) =>
    String(row.attribute_id) === String(rule.attribute_id);
  // `rows` is the rule's complete new selection, so an empty list removes the attribute from this
  // SKU.
  const change = (code: string, rule: SkuAttributeRule, rows: SkuAttributeSelection[]) => {
    // Rows of other rules must be carried over, since the SKU's whole list is replaced. The edited
    // ones move to the end: with rows for attributes 1 and 2, a change to 1 gives 2 followed by
    // the new rows of 1.
    const others = (sku_attributes[code] ?? []).filter((row) => !belongsTo(rule)(row));
    onChange({ sku_attributes: { ...sku_attributes, [code]: [...others, ...rows] } });
  };

  return (
    <details>
      <summary>逐 SKU 属性（按最新规则填写）</summary>
      {sample_options.map(({ code, label }) => (
        <div key={code} className="fm-publish-sku">
          <strong>{label}</strong>
          {rulesOf(code).map((rule) => (
            <SkuAttributeEditor
              key={rule.attribute_id}
              code={code}
              rule={rule}
              rows={(sku_attributes[code] ?? []).filter(belongsTo(rule))}
              onChange={(rows) => change(code, rule, rows)}
            />
          ))}
        </div>
      ))}
    </details>
  );
}
