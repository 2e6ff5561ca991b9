/*
 * Holds the extra answers that a full-managed store needs for a draft, apart from the draft's own
 * form. Rules have to be read once before anything can be saved: reading stores a digest of them,
 * the view returns it with a fingerprint of the form, and a save must send both back unchanged.
 * Gaps in the answers do not stop a save; the view lists them as issues.
 */
import type { FullManagedPublishView, FullManagedSkc, SkuAttributeRule, SkuAttributeSelection } from "../../../contracts/core/full-managed-publish";
import { found, refuse } from "../api-error";
import type { Core, Family } from "../core";
import { fingerprintOf } from "../fingerprint";
import { draftsOf, type StoredDraft } from "../publishing/publication-store";
import type { CoreRequest } from "../router";
import { findStore, storeCommand } from "../stores/credentials";

const BASE = "/api/full-managed/publish/:draft";

interface Settings {
  /** The draft's id. */
  id: string;
  /**
   * Empty until the rules have been read; the view then shows neither rules nor issues.
   */
  rules_digest: string;
  skcs: FullManagedSkc[];
  sample_sku: string;
  spot_flag: 1 | 2 | null;
  sku_attributes: Record<string, SkuAttributeSelection[]>;
}

/**
 * The body of a save. The two fields added here are checked and then left out of what is stored.
 */
interface SavedSettings extends Settings {
  form_fingerprint: string;
  confirmed: boolean;
}

/**
 * Numbers the values in a row from the first id: values(2101, two names) gives 2101 and 2102.
 * Inserting a name in the middle would shift the ids after it, which saved selections may refer
 * to.
 */
const values = (first: number, names: string[]) => names.map((attribute_value, index) => ({ attribute_value_id: first + index, attribute_value, is_show: 1, is_black: false }));

/** A rule for each way in which an attribute is filled, and one that this version does not know. */
const RULES: SkuAttributeRule[] = [
  { attribute_id: 1001, attribute_name: "包装重量（克）", attribute_mode: 0, required: true },
  { attribute_id: 1002, attribute_name: "适用季节", attribute_mode: 1, attribute_input_num: 2, attribute_value_info_list: values(2001, ["春", "夏", "秋", "冬"]) },
  { attribute_id: 1003, attribute_name: "包装方式", attribute_mode: 3, required: true, attribute_value_info_list: values(2101, ["普通袋装", "盒装"]) },
  { attribute_id: 1004, attribute_name: "成分比例", attribute_mode: 4, attribute_value_info_list: values(2201, ["棉", "聚酯纤维", "氨纶"]) },
  { attribute_id: 1005, attribute_name: "质检报告", attribute_mode: 9 },
];

/** What a full-managed store asks about a draft beside the common form. */
export function fullManagedPublishFamily(core: Core): Family {
  const drafts = draftsOf(core);
  const stored = core.store.collection<Settings>("full-managed-settings");
  const draft = (request: CoreRequest) => {
    const entry = found(drafts.get(request.param("draft")), "发布记录不存在或已删除");
    return entry.business_mode === "FULL_MANAGED" ? entry : refuse(409, "只有全托管店铺需要这些设置");
  };
  // Covers the category and the SKC list alone, so editing another part of the form does not make
  // the settings out of date.
  const fingerprint = ({ form: { skc_list, category_id } }: StoredDraft) => fingerprintOf([category_id, skc_list]);
  // The source variant id stands in for a missing supplier SKU. Labels count within their SKC: two
  // SKUs of "Red" and one of "Blue" give "Red 1", "Red 2" and "Blue 1".
  const skusOf = ({ form }: StoredDraft) =>
    (form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((sku, index) => ({ code: sku.supplier_sku || String(sku.source_variant_id), label: `${skc.source_main_option?.value ?? ""} ${index + 1}`.trim() })));

  function view(entry: StoredDraft): FullManagedPublishView {
    const settings = stored.get(entry.id);
    const options = skusOf(entry);
    const hasRules = Boolean(settings?.rules_digest);
    // With the SKUs A, B and C, C is the exempt one and gets an empty rule list. A single SKU is
    // not exempt and falls under the general rules.
    const last = options.at(-1)?.code;
    return {
      rules_digest: settings?.rules_digest ?? "",
      form_fingerprint: fingerprint(entry),
      currency: "CNY",
      language: "zh-CN",
      shelf_require_allowed: true,
      skcs: (entry.form.skc_list ?? []).map((skc) => {
        // Kept answers are found again by this code, so an SKC whose code changes starts with
        // blank ones.
        const supplier_code = skc.supplier_code || String(skc.source_main_option?.value);
        return settings?.skcs.find((kept) => kept.supplier_code === supplier_code) ?? { supplier_code, shelf_require: "", shelf_way: "", hope_on_sale_date: "" };
      }),
      sample_allowed: true,
      sample_required: true,
      sample_options: options,
      sample_sku: settings?.sample_sku ?? "",
      spot_flag: settings?.spot_flag ?? null,
      sku_attribute_rules: hasRules ? RULES : [],
      // One SKU needs none of them.
      sku_attribute_rules_by_sku: hasRules && last && options.length > 1 ? { [last]: [] } : {},
      sku_attributes: settings?.sku_attributes ?? {},
      issues: hasRules && settings ? issuesOf(settings, options.map((option) => option.code), last) : [],
    };
  }

  async function readRules(request: CoreRequest): Promise<FullManagedPublishView> {
    const entry = draft(request);
    // A missing, zero or non-numeric category ends here, before the store is asked.
    const category = Number(entry.form.category_id) || refuse(409, "请先为商品选择发布类目");
    const rules = await storeCommand<object>(core, findStore(core, entry.store_credential_id), "query_publish_fill_in_standard", { category_id: category });
    const blank: Settings = { id: entry.id, rules_digest: "", skcs: [], sample_sku: "", spot_flag: null, sku_attributes: {} };
    // Stored settings are read after the wait, so a save made in the meantime is not overwritten.
    // Answers given earlier survive and the digest alone is replaced; it covers the store's reply
    // and RULES, so a change in either makes an older form fail to save.
    stored.put({ ...blank, ...stored.get(entry.id), rules_digest: fingerprintOf([rules, RULES]) });
    return view(entry);
  }

  function save(request: CoreRequest): FullManagedPublishView {
    const entry = draft(request);
    const { confirmed, form_fingerprint, ...settings } = request.json<SavedSettings>();
    if (confirmed !== true) refuse(422, "请先核对并确认这些设置");
    const current = stored.get(entry.id);
    // Refuses when rules were never read, when they were read anew with another result, or when
    // the category or SKCs changed since the form was loaded.
    if (!current?.rules_digest || settings.rules_digest !== current.rules_digest || form_fingerprint !== fingerprint(entry)) {
      refuse(409, "店铺规则或商品资料已变化，请重新读取后再保存");
    }
    // A date-time field leaves the seconds out when they are zero.
    const skcs = (settings.skcs ?? []).map((skc) => ({ ...skc, hope_on_sale_date: (skc.hope_on_sale_date ?? "").replace(/^(\S+ \d\d:\d\d)$/, "$1:00") }));
    stored.put({ ...current, ...settings, skcs });
    return view(entry);
  }

  return {
    routes: {
      [`GET ${BASE}`]: (request) => view(draft(request)),
      [`POST ${BASE}/rules`]: readRules,
      [`PUT ${BASE}`]: save,
    },
  };
}

function issuesOf({ skcs, sample_sku, spot_flag, sku_attributes }: Settings, skus: string[], exempt: string | undefined): { message: string }[] {
  // Gives at most one message per SKC, the first gap found. The way matters once shelf_require is
  // "1", and the date once shelf_way is "2".
  const messages = skcs.flatMap((skc) => {
    if (!skc.shelf_require) return [`${skc.supplier_code}：请选择到仓后是否上架`];
    if (skc.shelf_require === "1" && !skc.shelf_way) return [`${skc.supplier_code}：请选择上架方式`];
    return skc.shelf_way === "2" && !skc.hope_on_sale_date ? [`${skc.supplier_code}：请填写期望上架时间`] : [];
  });
  if (!sample_sku) messages.push("请选择样品 SKU");
  if (!spot_flag) messages.push("请选择样品是否现货");
  // The length test comes first because a single SKU is also the last one and would otherwise go
  // unchecked.
  for (const code of skus.filter((sku) => skus.length === 1 || sku !== exempt)) {
    for (const rule of RULES.filter((entry) => entry.required)) {
      // Ids are compared as text, so 1003 and "1003" match. An entry for the attribute is enough;
      // its content is not looked at.
      const isFilled = (sku_attributes?.[code] ?? []).some((chosen) => String(chosen.attribute_id) === String(rule.attribute_id));
      if (!isFilled) messages.push(`${code}：缺少必填属性「${rule.attribute_name}」`);
    }
  }
  return messages.map((message) => ({ message }));
}
