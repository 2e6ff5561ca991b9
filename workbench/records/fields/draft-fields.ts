// A draft's publish form as text for the editor, and back.
import type { DraftForm, DraftFormSkc, DraftFormSku, PublishDraft } from "../../../contracts/core/publication";
import { isRecord, recordsIn } from "../../../contracts/checks/contract-values";
import { numberProblem, type NumberLimits } from "../../shared/fields/number-limits";

export interface DraftFields {
  category_id: string;
  product_type_id: string;
  brand_code: string;
  title: string;
  description: string;
  /** The lists and the retail price stand as JSON. */
  site_list: string;
  product_attribute_list: string;
  size_attribute_list: string;
  skc_list: string;
  suggested_retail_price: string;
}

const text = (value: unknown) => (value === undefined || value === null ? "" : String(value));
export const jsonText = (value: unknown) => JSON.stringify(value, null, 2);

/** A copy that the editor may change; what is no object is none of its business. */
export const editableSkcs = ({ form }: PublishDraft): DraftFormSkc[] =>
  structuredClone(Array.isArray(form.skc_list) ? form.skc_list.filter(isRecord) : []);

export function fieldsOfDraft(draft: PublishDraft): Omit<DraftFields, "skc_list"> {
  const { form } = draft;
  return {
    category_id: text(form.category_id ?? draft.category_id),
    product_type_id: text(form.product_type_id ?? draft.product_type_id),
    brand_code: text(form.brand_code),
    title: text(form.title),
    description: text(form.description),
    site_list: jsonText(form.site_list ?? []),
    product_attribute_list: jsonText(form.product_attribute_list ?? []),
    size_attribute_list: jsonText(form.size_attribute_list ?? []),
    suggested_retail_price: jsonText(form.suggested_retail_price ?? {}),
  };
}

const JSON_FIELDS = ["site_list", "product_attribute_list", "size_attribute_list", "suggested_retail_price", "skc_list"] as const;

export const unreadableFields = (fields: DraftFields) =>
  JSON_FIELDS.filter((name) => {
    try {
      readJson(fields[name], []);
      return false;
    } catch {
      return true;
    }
  });

export function formWithFields(form: DraftForm, fields: DraftFields): DraftForm {
  return {
    ...form,
    category_id: fields.category_id.trim(),
    product_type_id: fields.product_type_id.trim(),
    brand_code: fields.brand_code.trim(),
    title: fields.title.trim(),
    description: fields.description.trim(),
    site_list: readJson(fields.site_list, []),
    product_attribute_list: readJson(fields.product_attribute_list, []),
    size_attribute_list: readJson(fields.size_attribute_list, []),
    skc_list: readJson(fields.skc_list, []),
    suggested_retail_price: readJson<unknown>(fields.suggested_retail_price, {}),
  };
}

const readJson = <T>(written: string, blank: T): T => (written.trim() ? (JSON.parse(written) as T) : blank);

/** The numbers of a SKU. Each may stay empty: what is missing for the submission is told by its own check. */
const SKU_LIMITS = {
  price: { min: 0, decimals: 2 },
  stock: { min: 0, decimals: 0 },
  length: { min: 0 },
  width: { min: 0 },
  height: { min: 0 },
  weight: { min: 0 },
} satisfies Partial<Record<keyof DraftFormSku, NumberLimits>>;

export type SkuNumber = keyof typeof SKU_LIMITS;

export const skusOf = ({ skc_list }: DraftForm): DraftFormSku[][] =>
  recordsIn(skc_list).map((skc): DraftFormSku[] => recordsIn(skc["sku_list"]));

/** What was collected and left alone passes as it is. */
export const skuNumberProblem = (field: SkuNumber, value: unknown, opened: DraftFormSku | undefined): string | undefined =>
  numberProblem(text(value), SKU_LIMITS[field], text(opened?.[field]));

export function wrongSku(form: DraftForm, openedForm: DraftForm): DraftFormSku | undefined {
  const opened = skusOf(openedForm);
  const numbers = Object.keys(SKU_LIMITS) as SkuNumber[];
  return skusOf(form)
    .flatMap((skus, skc) => skus.filter((sku, place) => numbers.some((field) => skuNumberProblem(field, sku[field], opened[skc]?.[place]))))
    .at(0);
}

/** "红 / S", or the first two of many and the number of the rest. */
export function optionSummary({ source_options: options }: DraftFormSku): string {
  const values = (Array.isArray(options) ? options : []).map((option) => text(isRecord(option) ? option["value"] : "").trim());
  const distinct = [...new Set(values.filter(Boolean))];
  const rest = distinct.length - 2;
  return distinct.slice(0, 2).join(" / ") + (rest > 0 ? ` +${rest}` : "") || "-";
}
