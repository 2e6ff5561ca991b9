/*
 * Routes for listing the local stores, editing their remarks and syncing them with the account's
 * cloud bindings. The binding work itself is delegated to the object made by createBindings; the
 * handlers here filter, check input and pass it on.
 */
import type { StoreCredential } from "../../../../contracts/core/stores";
import { refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { recordsOf } from "../../records";
import { seedStores } from "../../samples/seed-stores";
import { type ConfirmedStore, createBindings } from "../../stores/bindings";
import { findStore } from "../../stores/credentials";

/** The stores of this computer, and the account's own list of them. */
export function storesFamily(core: Core): Family {
  const { stores } = recordsOf(core.store);
  const bindings = createBindings(core);

  return {
    seed: () => seedStores(core),
    routes: {
      "GET /api/shein/stores": ({ query }) => {
        // A missing or empty market code means no filter, so all stores are returned.
        const market = query.get("market_code");
        return stores.all().filter((store) => !market || belongsTo(store, market));
      },
      "PATCH /api/shein/stores/:id/remark": (request) => {
        // Trimmed before the length check, so surrounding blanks do not count towards the 500. A
        // missing remark becomes an empty string and thus clears the old one.
        const remark = String(request.json<{ remark: string }>().remark ?? "").trim();
        if (remark.length > 500) refuse(422, "备注最多 500 个字符");
        return stores.put({ ...findStore(core, request.param("id")), remark });
      },
      "GET /api/shein/cloud-bindings/status": bindings.snapshot,
      "POST /api/shein/cloud-bindings/sync": bindings.sync,
      "POST /api/shein/cloud-bindings/mode": (request) => {
        const { confirm, externalStoreId = "", businessMode, siteCode = "" } = request.json<ConfirmedStore & { confirm: boolean }>();
        // Only a literal true confirms; a truthy value such as "true" or 1 is refused with 422.
        if (confirm !== true || !businessMode) refuse(422, "请先核对并确认经营模式与站点");
        return bindings.confirm({ externalStoreId, businessMode, siteCode });
      },
    },
  };
}

/** Full-managed stores, and those without a site, belong to every market. */
const belongsTo = (store: StoreCredential, market: string) =>
  store.supplier_business_mode === "FULL_MANAGED" || !store.market_code || store.market_code === market;
