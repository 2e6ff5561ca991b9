/*
 * Fills the gaps in a draft form before it is published. Each rule takes the form and returns
 * either the same form or a changed copy, and completeForm runs them in list order, so a later
 * rule sees what an earlier one filled. The size and material rules look up the category's
 * attribute template by product type, which is why the category must be settled first. Code
 * allocation comes last and receives the filled form together with the title limit.
 */
import { recordsIn } from "../../../contracts/checks/contract-values";
import type { DraftForm } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import { attributeTemplate } from "../../shared/attribute-table";
import type { Core } from "../core";
import { optionText } from "./build-form";
import { publishPolicies } from "./publish-policies";
import { type ColourRow, sizeTable } from "./size-table";
import { allocateCodes, titleLimit } from "./steps";

const MEASURED = 2;
const REQUIRED = 3;

/** Fills something that the seller has left open. What is filled already stays as it is. */
type Rule = (core: Core, form: DraftForm, store: StoreCredential) => DraftForm;

const trimCopy: Rule = (_core, form) => ({ ...form, title: form.title?.trim() ?? "", description: form.description?.trim() ?? "" });

/**
 * An unknown product type gives an empty list, so the rules that depend on it find nothing to fill
 * and leave the form as it is.
 */
const templateOf = (form: DraftForm) => attributeTemplate(Number(form.product_type_id))?.attribute_infos ?? [];

/** A length that the category asks for and a colour doesn't have. The seller reviews what was put in its place. */
const fillSizes: Rule = (core, form) => {
  const { fill_missing, value } = publishPolicies(core).size.get();
  if (!fill_missing || form._manual_product) return form;
  const rows = recordsIn(form.size_attribute_list);
  const skcs = form.skc_list ?? [];
  const required = templateOf(form).filter((attribute) => attribute.attribute_type === MEASURED && attribute.attribute_status === REQUIRED);
  // Ids are compared as text because a row may hold a number or a string. A row without a colour
  // counts for each colour, so one shared row for size M satisfies M in all of them.
  const missingIn = (color: string, size: string) => required
    .filter(({ attribute_id }) => !rows.some((row) => row.size === size && String(row.attribute_id) === String(attribute_id) && (row.color ?? color) === color))
    .map(({ attribute_id, attribute_name }): ColourRow => ({ attribute_id, attribute_name, attribute_extra_value: String(value), size, color }));
  // Several SKUs of a colour can share an option text, and the set asks about each text once. Two
  // colours with sizes S and M and one required length that no row covers give four missing rows.
  const missing = skcs.flatMap((skc) => [...new Set((skc.sku_list ?? []).map(optionText))].flatMap((size) => missingIn(skc.source_main_option?.value ?? "", size)));
  const added = sizeTable(missing, skcs.length);
  if (!added.length) return form;
  const audit = form._publish_size_substitutions;
  // Records each substitution for the seller to see: the original is blank and the submitted value
  // is the policy's default. A row that comes back without a colour is labelled as applying to all
  // colours.
  const fields = added.map(({ size, color = "全部颜色", attribute_name: label }) => ({ color, size, label, original: "", submitted: value, reason: "default" }));
  // New rows follow the existing ones, and earlier substitutions stay in the record, so completing
  // a form again doesn't erase what was noted before.
  return {
    ...form, size_attribute_list: [...rows, ...added], _publish_size_substitutions: { ...audit, fields: [...(audit?.fields ?? []), ...fields] },
  };
};

/** Clothes whose material is not known, where the category has a word for that. */
const fillMaterial: Rule = (core, form) => {
  const material = templateOf(form).find((attribute) => attribute.attribute_name_en === "Material");
  const fabric = material?.attribute_value_info_list.find((entry) => entry.attribute_value_en === "Fabric");
  const isKnown = recordsIn(form.product_attribute_list).some((row) => String(row.attribute_id) === String(material?.attribute_id));
  // Without a Fabric value in the template there is no id to submit, so the form stays untouched.
  // This check also covers a template with no Material attribute, since fabric is then undefined
  // too.
  if (!fabric || isKnown || form._manual_product || !publishPolicies(core).material.get().fabric_fallback) return form;
  return {
    ...form,
    product_attribute_list: [...(form.product_attribute_list ?? []), { attribute_id: material?.attribute_id, attribute_value_id: fabric.attribute_value_id }],
    _publish_material_fallback: { requires_manual_review: true, reason: "confirmed_apparel_fabric_fallback", original_values: [] },
  };
};

const RULES: Rule[] = [trimCopy, fillSizes, fillMaterial];

/** Completes the form of a publication, whatever its route, once its category is known. */
export async function completeForm(core: Core, store: StoreCredential, packId: string, form: DraftForm): Promise<DraftForm> {
  // The limit is fetched before the rules run, so a failure here ends the call before any codes
  // are allocated.
  const _title_limit = await titleLimit(core, store, form.category_id);
  return allocateCodes(core, store, packId, { ...RULES.reduce((filled, rule) => rule(core, filled, store), form), _title_limit });
}
