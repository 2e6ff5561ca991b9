/*
 * Previews the measured sizes of a pack and splits it into one pack per colour. Both previews
 * return a hash of what they were computed from, and nothing is stored for them. The split
 * computes its plan again and goes ahead only if the hash sent along still matches. Plan and split
 * group colours with the same helper, so the parts made are those that were shown.
 */
import type { PackVariant } from "../../../../contracts/core/packs";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { groupBy } from "../../group-by";
import { convertSize } from "../../packs/convert-size";
import { measurementsOf } from "../../packs/measurements";
import { findPack } from "../../packs/slots";
import { splitPack } from "../../packs/split-pack";
import type { StoredPack } from "../../records";
import type { CoreRequest } from "../../router";

const BASE = "/api/pack-size-publish";

/** The sizes that a publication submits, and packs of one colour each. */
export function sizePublishFamily(core: Core): Family {
  const pack = (request: CoreRequest) => findPack(core, request.json<{ pack_id: string }>().pack_id ?? "");

  function preview(request: CoreRequest) {
    const { variants } = pack(request);
    // Variants without measurements get no row, yet they still count in sku_count and in the
    // colours.
    const rows = variants.filter((variant) => measurementsOf(variant).length).map((variant) => ({
      color: variant.color,
      size: variant.size,
      fields: measurementsOf(variant).map(({ part_name = "", name, value, unit }) => ({
        part: part_name, name, original: value, unit, ...convertSize(value, unit),
      })),
    }));
    // Colours differ as soon as two variants of one size have different measured texts. If M is 90
    // wide in red and 92 in blue, the set for M holds two texts. An unmeasured variant gives an
    // empty text, which also differs from a measured one.
    const bySize = groupBy(variants, (variant) => variant.size);
    const content = {
      automatic: true,
      color_count: coloursOf(variants).size,
      sku_count: variants.length,
      has_color_differences: [...bySize.values()].some((members) => new Set(members.map(measuredText)).size > 1),
      rows,
      parts: [...new Set(rows.flatMap((row) => row.fields.map((field) => field.part)).filter(Boolean))],
    };
    return { ...content, preview_hash: fingerprintOf(content) };
  }

  function plan(source: StoredPack) {
    // One variant with an image is enough for its whole colour, and a colour without any is an
    // issue that blocks the split. Measurements are needed on each variant, but a gap is only a
    // warning.
    const items = Array.from(coloursOf(source.variants), ([label, members]) => ({
      label,
      sku_count: members.length,
      sizes: members.map((variant) => variant.size),
      issues: members.some((variant) => variant.images.length) ? [] : ["缺少这个颜色的图片"],
      warnings: members.every((variant) => measurementsOf(variant).length) ? [] : ["部分尺码缺少测量"],
    }));
    const content = { all_ready: items.every((item) => !item.issues.length), items };
    // All that the packs will carry: an edited pack is split anew.
    return { ...content, preview_hash: fingerprintOf([source.id, source.title, source.description, source.localizations, source.variants, source.images]) };
  }

  return {
    routes: {
      [`POST ${BASE}/preview`]: preview,
      [`POST ${BASE}/split-preview`]: (request) => plan(pack(request)),
      [`POST ${BASE}/split`]: (request) => {
        const source = pack(request);
        // The hash is compared before readiness, so a seller with an outdated preview is asked to
        // preview again and not told about gaps never shown.
        const { preview_hash, all_ready } = plan(source);
        if (request.json<{ preview_hash: string }>().preview_hash !== preview_hash) refuse(409, "素材包已变化，请重新预览颜色包");
        if (!all_ready) refuse(409, "部分颜色的资料还不完整");
        const parts = Array.from(coloursOf(source.variants), ([label, variants]) => ({ label, variants }));
        return { items: splitPack(core, source, parts, preview_hash).map(({ label, sku_count }) => ({ label, sku_count })) };
      },
    },
  };
}

const measuredText = (variant: PackVariant) =>
  measurementsOf(variant).map(({ part_name, name, value, unit }) => [part_name, name, value, unit].join(" ")).join("\n");

/**
 * Variants with an empty colour fall into one group under the default label.
 */
const coloursOf = (variants: PackVariant[]) => groupBy(variants, (variant) => variant.color || "默认");
