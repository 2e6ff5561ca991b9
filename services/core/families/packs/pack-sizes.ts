/*
 * Plans size fills and applies them. Each of the two ways has a preview that computes a plan and a
 * hash over its whole content; the matching apply computes that preview afresh and passes it to
 * applyOnce, which writes only if the hash in the order still matches. Outcomes are kept in the
 * store by request id, so that a retry is answered rather than run again. A template has to be
 * saved for the product before it can be previewed.
 */
import { randomUUID } from "node:crypto";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { groupBy } from "../../group-by";
import { applyFill, type FillResult, isApplicable, measurementsOf, planFill, sizesOf } from "../../packs/measurements";
import { planFromTemplate, type SizeTemplate, templateRunsOf, type SizeTemplateRow, templatesOf } from "../../packs/size-template";
import { findPack } from "../../packs/slots";
import { newestFirst } from "../../paging";
import { recordsOf, type StoredPack } from "../../records";

/**
 * The body of preview and apply requests alike. The previews read only the ids and the donor; the
 * hash, request id and confirmation matter to applyOnce.
 */
interface Order {
  product_id: string;
  pack_id: string;
  donor_key: string;
  preview_hash: string;
  request_id: string;
  confirm_same_style: boolean;
}

const BASE = "/api/pack-size-reuse";

/** Missing measurements of a pack, filled from another colour or from the product's template. */
export function packSizesFamily(core: Core): Family {
  const { packs } = recordsOf(core.store);
  // Colour fills and template fills share this collection, so a request id used for one is also
  // taken for the other.
  const applied = core.store.collection<{ id: string; result: FillResult & { donor_color?: string } }>("size-fills");

  // A pack id decides if there is one; otherwise the product's newest pack is taken, and a product
  // without packs is refused.
  function packOf(productId = "", packId?: string | null): StoredPack {
    if (packId) return findPack(core, packId);
    const own = newestFirst(packs.all(), (pack) => pack.created_at).find((pack) => pack.product_id === productId);
    return found(own, "商品还没有素材包，请先生成素材包");
  }

  function previewFromColour({ product_id, pack_id, donor_key }: Partial<Order>) {
    const pack = packOf(product_id, pack_id);
    // An empty source_value_id falls back to the colour name as well, because || is used and not
    // ??.
    const colours = groupBy(pack.variants, (variant) => variant.main_option?.source_value_id || variant.color);
    // The leading 0 covers a pack without variants, where Math.max would give -Infinity.
    const fieldCount = Math.max(0, ...pack.variants.map((variant) => measurementsOf(variant).length));
    // A donor has the highest field count in each of its variants, and none of them carries
    // provenance, so values that were filled in are not passed on as measured. With colours of 4,
    // 4 and 0 fields the first two qualify; a single variant with 3 rules its colour out.
    const donors = Array.from(colours, ([key, members]) => ({ key, members })).filter(({ members }) =>
      fieldCount > 0 && members.every((variant) => measurementsOf(variant).length === fieldCount && !variant.attributes.size_provenance));
    // An unknown or missing donor_key falls back to the first donor. The key really used is in the
    // hashed content, so an apply can't switch donors unnoticed.
    const donor = donors.find(({ key }) => key === donor_key) ?? donors[0];
    const others = pack.variants.filter((variant) => !donor?.members.includes(variant));
    // Values are taken from the donor's variant of the same size. Without a donor the plan is
    // empty.
    const plan = donor
      ? planFill(others, (size) => donor.members.filter((variant) => variant.size === size).flatMap(measurementsOf))
      : { changes: [], conflicts: [], uncovered: [] };
    const donor_color = donor?.members[0]?.color ?? "";
    const fills = new Map(plan.changes.map((change) => [change.variant_id, change.measurements.length]));
    // Whatever stands in here goes into the hash, coverage included, so a measurement changed
    // after the preview makes the hash stale. Fields that differ from call to call must stay out,
    // or no apply would match.
    const content = {
      pack_id: pack.id,
      donor_key: donor?.key ?? "",
      skc_count: colours.size,
      sku_count: pack.variants.length,
      donors: donors.map(({ key, members }) => ({
        key, color: members[0]?.color ?? "", sizes: members.map((variant) => variant.size),
        fields: members.slice(0, 1).flatMap(measurementsOf).map((field) => field.name),
      })),
      coverage: pack.variants.map((variant) => ({
        color: variant.color, size: variant.size, measured: measurementsOf(variant).length, fill: fills.get(variant.id) ?? 0,
        ...(variant.attributes.size_provenance ? { provenance: variant.attributes.size_provenance } : {}),
      })),
      conflicts: plan.conflicts,
      uncovered: plan.uncovered,
      changes: plan.changes.map((change) => ({ ...change, donor_color })),
      can_apply: isApplicable(plan),
    };
    // The pack stays outside the content: apply needs it for writing, but it is neither sent to
    // the client nor hashed.
    return { pack, donor_color, content: { ...content, preview_hash: fingerprintOf(content) } };
  }

  function previewFromTemplate({ product_id = "", pack_id }: Partial<Order>) {
    const pack = packOf(product_id, pack_id);
    const template = found(templatesOf(core).get(product_id), "请先保存尺码模板");
    const plan = planFromTemplate(pack, template);
    // template_id is hashed along with the plan, so saving the template again invalidates earlier
    // previews.
    const content = {
      pack_id: pack.id, template_id: template.template_id, can_apply: isApplicable(plan), changes: plan.changes,
      conflicts: plan.conflicts.map(({ reference, ...conflict }) => ({ ...conflict, template: reference })),
      uncovered: plan.uncovered,
    };
    return { pack, content: { ...content, preview_hash: fingerprintOf(content) } };
  }

  /** A repeated request is answered with its first outcome; a preview that no longer holds is refused. */
  function applyOnce<T extends FillResult>(order: Partial<Order>, hash: () => string, run: () => T): FillResult {
    const id = order.request_id || refuse(422, "缺少请求编号");
    // This must come before the hash check: the first run has changed the pack, so a retry would
    // fail that check.
    const earlier = applied.get(id);
    if (earlier) return earlier.result;
    if (order.confirm_same_style !== true) refuse(422, "请先确认同款信息");
    if (order.preview_hash !== hash()) refuse(409, "素材包尺码已变化，请重新预览");
    // The fill and its record are written in one transaction. If run refuses, no outcome is stored
    // and the same id can be tried again.
    return core.store.transaction(() => applied.put({ id, result: run() }).result);
  }

  // The template belongs to the product, but the run to one pack, so either can be null without
  // the other.
  function templateState(productId: string, packId?: string | null) {
    const pack = packOf(productId, packId);
    const template = templatesOf(core).get(productId);
    const run = templateRunsOf(core).get(pack.id);
    return {
      template: template ? { rows: template.rows, source: template.source, updated_at: template.updated_at } : null,
      available_sizes: sizesOf(pack),
      auto_status: run ? { status: run.status, summary: run.summary } : null,
    };
  }

  return {
    routes: {
      [`POST ${BASE}/preview`]: (request) => previewFromColour(request.json<Order>()).content,
      [`POST ${BASE}/apply`]: (request) => {
        const order = request.json<Order>();
        const { pack, content, donor_color } = previewFromColour(order);
        return applyOnce(order, () => content.preview_hash, () => {
          // Checked even when the hash matches, since a preview with conflicts has a valid hash
          // too.
          if (!content.can_apply) refuse(409, "存在冲突或没有可补齐的尺码");
          return { ...applyFill(core, pack, content.changes, { policy: "confirmed", donor_color }), donor_color };
        });
      },
      [`GET ${BASE}/templates/:product`]: (request) => templateState(request.param("product"), request.query.get("pack_id")),
      [`PUT ${BASE}/templates/:product`]: (request) => {
        const product = request.param("product");
        const { pack_id, source = "", rows = [] } = request.json<SizeTemplate & { pack_id: string }>();
        // Checked before the put, so a bad row leaves the saved template as it was.
        checkRows(rows);
        templatesOf(core).put({ id: product, template_id: `template-${randomUUID()}`, rows, source, updated_at: core.now() });
        return templateState(product, pack_id);
      },
      [`POST ${BASE}/template-preview`]: (request) => previewFromTemplate(request.json<Order>()).content,
      [`POST ${BASE}/template-apply`]: (request) => {
        const order = request.json<Order>();
        const { pack, content } = previewFromTemplate(order);
        return applyOnce(order, () => content.preview_hash, () => {
          if (!content.can_apply) refuse(409, "存在冲突或没有可补齐的尺码");
          return applyFill(core, pack, content.changes, { policy: "size_template", donor_color: "尺码模板" });
        });
      },
    },
  };
}

/**
 * Stops at the first bad row. An empty list passes.
 */
function checkRows(rows: SizeTemplateRow[]): void {
  const seen = new Set<string>();
  for (const { size, attribute_id, name, value, part_name = "" } of rows) {
    if (![size, attribute_id, name].every((text) => text?.trim())) refuse(422, "请填写每一行的尺码、属性和名称");
    // Written as a negated comparison so that text is refused as well: "abc" becomes NaN, which a
    // test for <= 0 would let through.
    if (!(Number(value) > 0)) refuse(422, `${size} 的 ${name} 需为大于 0 的数字`);
    // The name is not part of the key, but the part is: one size may have the same attribute once
    // for each part.
    const key = [size, attribute_id, part_name].join("|");
    if (seen.has(key)) refuse(422, `${size} 的 ${name} 重复填写`);
    seen.add(key);
  }
}
