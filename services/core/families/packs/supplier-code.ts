/*
 * Shows, previews and confirms the main code of a pack. The preview derives the codes of all
 * variants and returns them with a fingerprint and the current revision. Confirming runs the same
 * plan again on the present data and stores the code only if both still agree. Each confirmation
 * raises the revision by one.
 */
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { fingerprintOf } from "../../fingerprint";
import { findPack } from "../../packs/slots";
import { deriveCodes, mainCodeOf, type SupplierCode, supplierCodesOf } from "../../packs/supplier-codes";
import { checkFreeCode } from "../../publishing/published-codes";
import type { StoredPack } from "../../records";

interface Confirmation extends SupplierCode {
  fingerprint: string;
  expected_revision: number;
  confirmed: boolean;
}

/**
 * At least one character is required, so a missing code, which defaults to empty text, is refused
 * here.
 */
const CODE = /^[A-Za-z0-9._-]{1,64}$/;

/** The seller's own main code of a pack, from which its SKC and SKU codes follow. */
export function supplierCodeFamily(core: Core): Family {
  const codes = supplierCodesOf(core);

  // A pack without its own record but with a parent counts as inheriting. Its revision is 0 until
  // a first confirmation stores a record.
  function current(pack: StoredPack) {
    const own = codes.get(pack.id);
    return {
      code: mainCodeOf(core, pack.id),
      inherited: Boolean(!own && pack.parent_pack_id),
      revision: own?.revision ?? 0,
      allow_confirmed_republication: own?.allow_confirmed_republication ?? false,
    };
  }

  function plan(pack: StoredPack, { code = "", allow_confirmed_republication = false }: Partial<SupplierCode>) {
    if (!CODE.test(code)) refuse(422, "货号只能包含字母、数字、点、下划线和连字符，最多 64 个字符");
    checkFreeCode(core, code, pack.product_id, pack.id);
    const state = current(pack);
    const derived = deriveCodes(code, pack.variants);
    const rows = pack.variants.map(({ id, color, size, sku_code }) => ({ variant_id: id, color, size, previous_sku: sku_code, ...derived.get(id) }));
    // The fingerprint covers this whole object, so a changed variant, previous code or revision
    // makes an earlier preview invalid. An inherited code is never reported as unchanged, since
    // confirming the same text still gives the pack its own record.
    const result = {
      code,
      previous_code: state.code,
      revision: state.revision,
      unchanged: !state.inherited && state.code === code && state.allow_confirmed_republication === allow_confirmed_republication,
      allow_confirmed_republication,
      skc_count: new Set(pack.variants.map((variant) => variant.color)).size,
      sku_count: rows.length,
      rows,
    };
    return { ...result, fingerprint: fingerprintOf(result) };
  }

  return {
    routes: {
      "GET /api/packs/:pack/supplier-code": (request) => current(findPack(core, request.param("pack"))),
      "POST /api/packs/:pack/supplier-code/preview": (request) =>
        plan(findPack(core, request.param("pack")), request.json<SupplierCode>()),
      "POST /api/packs/:pack/supplier-code/confirm": (request) => {
        const pack = findPack(core, request.param("pack"));
        const order = request.json<Confirmation>();
        const { code, allow_confirmed_republication, revision, fingerprint } = plan(pack, order);
        // If two pages preview at revision 3, the first confirmation stores revision 4. The second
        // still expects 3 and is refused, so it can't overwrite the first unseen.
        if (order.confirmed !== true || order.fingerprint !== fingerprint || order.expected_revision !== revision) {
          refuse(409, "素材包或货号已变化，请重新预览后确认");
        }
        codes.put({ id: pack.id, code, allow_confirmed_republication, revision: revision + 1 });
        return current(pack);
      },
    },
  };
}
