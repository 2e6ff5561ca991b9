/*
 * Keeps the extra settings that a full-managed store needs for a draft, stored under the draft's
 * id. A client first has the rules read from the store, then saves its answers together with the
 * rules digest and form fingerprint it was shown. Either one going stale makes the save fail, so
 * answers are not stored against other rules or other variants. All three routes reply with the
 * same view.
 */
import type { FullManagedPublishView } from "../../../../contracts/core/full-managed-publish";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { checkDraft } from "../../publishing/build-payload";
import {
  fullManagedIssues, type FullManagedSettings, fullManagedSettingsOf, isExempt, skcName, skcSettings, SKU_RULES, skuName, skusOf,
} from "../../publishing/full-managed-settings";
import { draftsOf, type StoredDraft } from "../../publishing/publication-store";
import type { CoreRequest } from "../../router";
import { findStore, storeCommand } from "../../stores/credentials";

const BASE = "/api/full-managed/publish/:draft";

/**
 * What the client sends when saving. The two extra fields only guard the save and are taken off
 * before the settings are stored.
 */
interface SavedSettings extends FullManagedSettings {
  form_fingerprint: string;
  confirmed: boolean;
}

/** What a full-managed store asks about a draft beside the common form. */
export function fullManagedPublishFamily(core: Core): Family {
  const drafts = draftsOf(core);
  const stored = fullManagedSettingsOf(core);
  // Every route goes through here, so a draft of another business mode gets a 409 before any
  // settings are read or written.
  const draft = (request: CoreRequest) => {
    const entry = found(drafts.get(request.param("draft")), "发布记录不存在或已删除");
    return entry.business_mode === "FULL_MANAGED" ? entry : refuse(409, "只有全托管店铺需要这些设置");
  };
  // Covers the category and the variants only. Editing the title, for instance, does not make the
  // settings stale.
  const fingerprint = ({ form: { skc_list, category_id } }: StoredDraft) => fingerprintOf([category_id, skc_list]);
  // The number restarts with each SKC: two SKUs under "Red" become "Red 1" and "Red 2". Without a
  // main option the trim leaves just "1".
  const sampleOptions = ({ form }: StoredDraft) =>
    (form.skc_list ?? []).flatMap((skc) => (skc.sku_list ?? []).map((sku, index) => ({ code: skuName(sku), label: `${skc.source_main_option?.value ?? ""} ${index + 1}`.trim() })));

  function view(entry: StoredDraft): FullManagedPublishView {
    // Undefined until the rules have been read for the first time. The view then shows no rules
    // and no issues, so a draft that nobody has started on does not look faulty.
    const settings = stored.get(entry.id);
    const options = sampleOptions(entry);
    const exempt = skusOf(entry.form).filter((sku) => isExempt(entry.form, sku)).map((sku) => [skuName(sku), []]);
    return {
      rules_digest: settings?.rules_digest ?? "",
      form_fingerprint: fingerprint(entry),
      currency: "CNY",
      language: "zh-CN",
      shelf_require_allowed: true,
      skcs: (entry.form.skc_list ?? []).map((skc) => {
        // Saved answers lie over the blanks, so an SKC added since still gets a complete entry.
        // The name comes last and is always the form's own.
        const kept = settings && skcSettings(settings, skc);
        return { shelf_require: "", shelf_way: "", hope_on_sale_date: "", ...kept, supplier_code: skcName(skc) };
      }),
      sample_allowed: true,
      sample_required: true,
      sample_options: options,
      sample_sku: settings?.sample_sku ?? "",
      spot_flag: settings?.spot_flag ?? null,
      sku_attribute_rules: settings ? SKU_RULES : [],
      sku_attribute_rules_by_sku: settings ? Object.fromEntries(exempt) : {},
      sku_attributes: settings?.sku_attributes ?? {},
      issues: settings ? fullManagedIssues(entry.form, settings, core.now()).map((message) => ({ message })) : [],
    };
  }

  async function readRules(request: CoreRequest): Promise<FullManagedPublishView> {
    const entry = draft(request);
    // A missing, zero or non-numeric category is refused here, before the store is asked.
    const category = Number(entry.form.category_id) || refuse(409, "请先为商品选择发布类目");
    const rules = await storeCommand<object>(core, findStore(core, entry.store_credential_id), "query_publish_fill_in_standard", { category_id: category });
    const blank: FullManagedSettings = { id: entry.id, rules_digest: "", skcs: [], sample_sku: "", spot_flag: null, sku_attributes: {} };
    // The order matters: blanks fill the gaps, earlier answers win over them, and the new digest
    // replaces the old. The stored settings are read after the await, so a save made in the
    // meantime is kept. `SKU_RULES` is part of the digest, so changing those rules also calls for
    // a new reading.
    stored.put({ ...blank, ...stored.get(entry.id), rules_digest: fingerprintOf([rules, SKU_RULES]) });
    return view(entry);
  }

  function save(request: CoreRequest): FullManagedPublishView {
    const entry = draft(request);
    const { confirmed, form_fingerprint, ...settings } = request.json<SavedSettings>();
    if (confirmed !== true) refuse(422, "请先核对并确认这些设置");
    const current = stored.get(entry.id);
    // Refused when the rules were never read, were read again with another result, or when the
    // category or variants changed since the client's view.
    if (!current?.rules_digest || settings.rules_digest !== current.rules_digest || form_fingerprint !== fingerprint(entry)) {
      refuse(409, "店铺规则或商品资料已变化，请重新读取后再保存");
    }
    // A date-time field leaves the seconds out when they are zero.
    const skcs = (settings.skcs ?? []).map((skc) => ({ ...skc, hope_on_sale_date: (skc.hope_on_sale_date ?? "").replace(/^(\S+ \d\d:\d\d)$/, "$1:00") }));
    // The completed `skcs` come last so that they replace the raw ones from the request.
    stored.put({ ...current, ...settings, skcs });
    // The stored check result was made with the former settings, so a draft that has one is
    // checked again. A draft that was never checked stays that way.
    if (entry.validation) drafts.put({ ...entry, ...checkDraft(core, entry, entry.form, findStore(core, entry.store_credential_id)) });
    return view(entry);
  }

  return {
    routes: {
      // Only shows what is stored; the store itself is asked when the rules are read.
      [`GET ${BASE}`]: (request) => view(draft(request)),
      [`POST ${BASE}/rules`]: readRules,
      [`PUT ${BASE}`]: save,
    },
  };
}
