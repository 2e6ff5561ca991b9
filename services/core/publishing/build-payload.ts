/*
 * Turns a form into the submission and finds what still keeps it from being sent. The payload is
 * assembled from the product down to its SKUs, then passed through JSON so that values at any
 * depth get the same treatment. checkDraft builds the payload first, because validateForm needs
 * both: it judges the form field by field and turns to the finished payload only when nothing else
 * is wrong. Full-managed stores add their own fields and issues on the way.
 */
import { sendableText } from "../../../contracts/checks/contract-values";
import { normalizePublishPayload, PUBLICATION_LIMITS } from "../../../desktop/gateway/operations/publication-payloads";
import type { DraftForm, DraftFormSkc, DraftFormSku, DraftValidation } from "../../../contracts/core/publication";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { Core } from "../core";
import { MAIN_IMAGE, optionText, skcImages } from "./build-form";
import { fullManagedFields, fullManagedIssues, type FullManagedSettings, fullManagedSettingsOf } from "./full-managed-settings";
import type { StoredDraft } from "./publication-store";

/**
 * Start of the sub-site's name; with market code US the price is listed for shein-us.
 */
const OWN_SITE = "shein";

/** The submission as SHEIN takes it: money and sizes as text, also where the seller typed JSON. */
export function buildPayload(form: DraftForm, store: StoreCredential, settings?: FullManagedSettings): Record<string, unknown> {
  // Fractions become text, so 12.5 turns into "12.5", while whole numbers such as image_sort and
  // inventory_num stay numbers.
  const asTaken = (_name: string, value: unknown) =>
    typeof value === "string" ? sendableText(value) : typeof value === "number" && !Number.isInteger(value) ? String(value) : value;
  // The replacer is called for nested values too, which saves converting them one by one. Parsing
  // gives a plain copy that shares nothing with the form and has lost its undefined fields.
  return JSON.parse(JSON.stringify(payloadOf(form, store, settings), asTaken)) as Record<string, unknown>;
}

function payloadOf(form: DraftForm, store: StoreCredential, settings?: FullManagedSettings): object {
  // An empty language falls back to English as well, not just a missing one.
  const language = String(form.language || "en");
  // Undefined without settings, and then the spreads that use it add nothing. Its fields are
  // spread last on product, SKC and SKU, so they win over one of the same name.
  const extra = settings && fullManagedFields(form, settings);
  // An empty brand or retail price is left out altogether, not sent as a blank.
  return {
    category_id: String(form.category_id ?? ""),
    product_type_id: Number(form.product_type_id),
    source_system: "OpenAPI",
    supplier_code: String(form.supplier_code ?? ""),
    suit_flag: 0,
    is_spu_pic: false,
    ...(form.brand_code && { brand_code: form.brand_code }),
    site_list: form.site_list ?? [],
    multi_language_name_list: [{ language, name: form.title ?? "" }],
    multi_language_desc_list: [{ language, name: form.description ?? "" }],
    product_attribute_list: form.product_attribute_list ?? [],
    size_attribute_list: form.size_attribute_list ?? [],
    ...(JSON.stringify(form.suggested_retail_price ?? {}) !== "{}" && { suggested_retail_price: form.suggested_retail_price }),
    skc_list: (form.skc_list ?? []).map((skc) => skcPayload(skc, store, extra)),
    ...extra?.product(),
  };
}

type ExtraFields = ReturnType<typeof fullManagedFields> | undefined;

/**
 * toSorted works on a copy and is stable, so the form keeps its order and pictures of the same
 * type stay in the order in which they came.
 */
function skcPayload(skc: DraftFormSkc, store: StoreCredential, extra: ExtraFields): object {
  // The main picture first, square ones and colour blocks last: at the next change whatever leads becomes the main one.
  const images = skcImages(skc).toSorted((a, b) => a.image_type - b.image_type);
  // Pictures that aren't uploaded are dropped before the numbering, so image_sort runs 1, 2, 3
  // without gaps.
  return {
    supplier_code: skc.supplier_code ?? "",
    // An own product's colour is one of the platform's, with the seller's name for it.
    sale_attribute: { attribute_id: 27, attribute_value: skc.source_main_option?.value ?? "", ...Object(skc.sale_attribute) },
    image_info: {
      image_info_list: images.filter((image) => image.shein_image_url).map((image, index) => ({
        image_type: image.image_type, image_sort: index + 1, image_url: image.shein_image_url,
      })),
    },
    sku_list: (skc.sku_list ?? []).map((sku) => ({ ...skuPayload(sku, store), ...extra?.sku(sku) })),
    ...extra?.skc(skc),
  };
}

function skuPayload(sku: DraftFormSku, store: StoreCredential): object {
  // Fixed to two decimals as text here, so 9.5 goes out as "9.50"; asTaken alone would leave
  // "9.5".
  const money = Number(sku.price ?? 0).toFixed(2);
  // A full-managed store states a single cost price, any other a base price for its sub-site. The
  // stock is cut to a whole number, but validateForm looks at the form's own value, so 2.7 is
  // reported there and doesn't pass as 2. Without a warehouse the key is left out.
  return {
    supplier_sku: sku.supplier_sku ?? "",
    sale_attribute_list: sku.sale_attribute_list ?? [],
    ...(store.supplier_business_mode === "FULL_MANAGED"
      ? { cost_info: { currency: store.site_currency, cost_price: money } }
      : { price_info_list: [{ sub_site: `${OWN_SITE}-${store.market_code.toLowerCase()}`, currency: store.site_currency, base_price: money }] }),
    stock_info_list: [{ inventory_num: Math.trunc(Number(sku.stock ?? 0)), ...(sku.warehouse_code ? { warehouse_code: sku.warehouse_code } : {}) }],
    length: String(sku.length ?? ""), width: String(sku.width ?? ""), height: String(sku.height ?? ""),
    weight: String(sku.weight ?? ""),
  };
}

/** A draft's submission, and what still stands against it. */
export function checkDraft(core: Core, { id }: Pick<StoredDraft, "id">, form: DraftForm, store: StoreCredential): Required<Pick<StoredDraft, "payload" | "validation">> {
  const isFullManaged = store.supplier_business_mode === "FULL_MANAGED";
  // Kept per draft and read for full-managed stores only; any other store gets neither extra
  // fields nor extra issues.
  const settings = isFullManaged ? fullManagedSettingsOf(core).get(id) : undefined;
  const payload = buildPayload(form, store, settings);
  return { payload, validation: validateForm(form, payload, isFullManaged ? fullManagedIssues(form, settings, core.now()) : []) };
}

/**
 * Each entry becomes a check of its own on each SKU, so a SKU without any measures gets four
 * issues, each at its own field.
 */
const PACKAGE: [keyof DraftFormSku, string][] = [["length", "长度"], ["width", "宽度"], ["height", "高度"], ["weight", "重量"]];

/**
 * field is a path into the form, such as skc_list[0].sku_list[1].price; location names the same
 * place in words that the seller knows.
 */
interface FormIssue {
  level: "error";
  field: string;
  location: string;
  message: string;
}

/** The check before anything is sent: what a seller can mend, each in its place. */
export function validateForm(form: DraftForm, payload: Record<string, unknown>, storeIssues: string[] = []): DraftValidation & { issues: FormIssue[] } {
  const issues: FormIssue[] = [];
  // Collects and carries on, so one pass shows the seller everything at once. Only truthiness
  // counts: an empty string, a length of 0 and a missing value all fail.
  const demand = (holds: unknown, field: string, location: string, message: string) => {
    if (!holds) issues.push({ level: "error", field, location, message });
  };
  const skcs = form.skc_list ?? [];
  const { codeLength, textLength, listItems } = PUBLICATION_LIMITS;
  // Without a title limit on the form, Infinity lets any length pass.
  const { _title_limit: titleLimit = Infinity, title = "", description = "" } = form;
  demand(title.trim(), "title", "商品标题", "标题不能为空");
  demand(title.length <= titleLimit, "title", "商品标题", `标题最多 ${titleLimit} 个字符`);
  demand(description.trim(), "description", "商品描述", "描述不能为空");
  demand(description.length <= textLength, "description", "商品描述", `描述最多 ${textLength} 个字符`);
  demand(String(form.supplier_code ?? "").length <= codeLength, "supplier_code", "商品货号", `货号最多 ${codeLength} 个字符`);
  demand(form.category_id, "category_id", "发布类目", "没有匹配到店铺可用的末级类目");
  demand((form.size_attribute_list?.length ?? 0) <= listItems, "size_attribute_list", "尺码属性", `尺码测量最多 ${listItems} 行，请减少颜色、尺码或测量项`);
  demand(skcs.length, "skc_list", "颜色分组", "没有可发布的颜色");
  // A set drops repeated names, so Red, Red and Blue leave 2 against 3 SKCs and fail. Two colours
  // without a name count as the same one.
  const colours = new Set(skcs.map((skc) => skc.source_main_option?.value));
  demand(colours.size === skcs.length, "skc_list", "颜色分组", "两个颜色不能使用同一个名称");
  for (const [index, skc] of skcs.entries()) {
    const colour = `颜色 ${skc.source_main_option?.value ?? index + 1}`;
    const images = skcImages(skc);
    demand(images.some((image) => image.image_type === MAIN_IMAGE), `skc_list[${index}].image_info`, colour, "缺少主图");
    demand(images.some((image) => image.shein_image_url), `skc_list[${index}].shein_image_url`, colour, "缺少已上传的图片");
    for (const [position, sku] of (skc.sku_list ?? []).entries()) {
      const path = `skc_list[${index}].sku_list[${position}]`;
      const place = [colour, optionText(sku)].filter(Boolean).join(" / ");
      // Held as text because Number("") is 0, which would let an empty field pass as a stock of
      // none. A typed 0 is "0", which is truthy and passes. The message below tells an empty field
      // from a wrong number.
      const stock = String(sku.stock ?? "").trim();
      demand(Number(sku.price) > 0, `${path}.price`, place, "发布价格须大于 0");
      demand(stock && Number(stock) >= 0 && Number.isInteger(Number(stock)), `${path}.stock`, place, stock ? "库存须为整数" : "请填写库存");
      for (const [field, name] of PACKAGE) demand(Number(sku[field]) > 0, `${path}.${field}`, place, `包装${name}须大于 0`);
      demand(sku.sale_attribute_list?.length, `${path}.sale_attribute_list`, place, "规格没有对应的平台销售属性");
    }
  }
  // These arrive as finished messages, so each is entered as failed without a further test.
  for (const message of storeIssues) demand(false, "full_managed", "全托管发布设置", message);
  // Asked only when nothing else was found: its one general message about quantity would mislead
  // beside a more exact issue.
  if (!issues.length) demand(normalizePublishPayload(payload), "payload", "发布参数", "商品内容超出平台一次可提交的数量，请减少颜色或尺码");
  // Counts all SKUs of the form, also those with issues, so it says nothing about readiness.
  const sku_count = skcs.reduce((sum, skc) => sum + (skc.sku_list?.length ?? 0), 0);
  return { ready: !issues.length, error_count: issues.length, sku_count, issues };
}
