/*
 * Serves a member's store list and the changes to it: setting modes, binding, unbinding and
 * uploading pictures. Each POST handler turns the body into checked input or refuses it, then
 * works on the stores under the signed-in member's id, so another member's store is not found. The
 * rules on modes and binding are kept in `stores`; the check for open writes comes in from outside
 * through `hasOpenWrite`.
 */
import { normalizeBindingsInput } from "../../desktop/gateway/member/cloud-store-bindings";
import { normalizeSheinImageUpload } from "../../desktop/gateway/operations/shein-image-upload";
import { normalizeSheinStoreMigration } from "../../desktop/gateway/member/shein-store-migration";
import { normalizeSheinStoreUnbind } from "../../desktop/gateway/member/shein-store-unbind";
import { refuse } from "./errors";
import type { Pictures } from "./pictures";
import type { Route } from "./routes";
import type { Stores } from "./stores";

export interface StoreRouteOptions {
  stores: Stores;
  pictures: Pictures;
  /** Whether a write of the store is still open; its store must not go away. */
  hasOpenWrite(memberId: string, storeId: string): boolean;
}

export function storeRoutes({ stores, pictures, hasOpenWrite }: StoreRouteOptions): Route[] {
  return [
    {
      method: "GET",
      path: "shein/stores/bindings",
      access: "member",
      handle: ({ member }) => ({ stores: stores.of(member.dataId) }),
    },
    {
      method: "POST",
      path: "shein/stores/binding-metadata",
      access: "member",
      handle({ member, body }) {
        const input = normalizeBindingsInput(body) ?? refuse("INVALID_REQUEST");
        let updated = 0;
        for (const { externalStoreId, businessMode, siteCode } of input.stores) {
          const store = stores.find(member.dataId, externalStoreId);
          // An id the member hasn't bound is skipped without an error and left out of the count:
          // three stores sent with one unknown give 2.
          if (!store) continue;
          stores.setMode(store, businessMode, siteCode);
          updated += 1;
        }
        return { updated };
      },
    },
    {
      method: "POST",
      path: "shein/stores/migrate",
      access: "member",
      handle({ member, body }) {
        const input = normalizeSheinStoreMigration(body) ?? refuse("INVALID_REQUEST");
        const { externalStoreId, displayName, siteCode } = input;
        // No business mode is passed, so a store that is already bound keeps the one it has and
        // only becomes active and configured again.
        stores.bind({ externalStoreId, displayName, siteCode, status: "active", configured: true, memberId: member.dataId });
        return { externalStoreId, displayName, siteCode, configured: true };
      },
    },
    {
      method: "POST",
      path: "shein/stores/:storeId/unbind",
      access: "member",
      handle({ member, params, body }) {
        const input = normalizeSheinStoreUnbind({ storeId: params.storeId, ...body }) ?? refuse("INVALID_REQUEST");
        const store = stores.find(member.dataId, input.storeId) ?? refuse("STORE_UNAVAILABLE");
        // This must come before the unbinding. Once the row is gone, the store-write route refuses
        // the store, and its open writes could no longer be completed or discarded there.
        if (hasOpenWrite(member.dataId, input.storeId)) refuse("STORE_UNBIND_PENDING_WRITE");
        stores.unbind(store);
        return { externalStoreId: input.storeId, bindingStatus: "unbound" };
      },
    },
    {
      method: "POST",
      path: "shein/stores/:storeId/images/upload",
      access: "member",
      handle({ member, params, body }) {
        const upload = normalizeSheinImageUpload({ storeId: params.storeId, ...body }) ?? refuse("INVALID_REQUEST");
        // Checked first, so that no picture is kept for a store that can't be used.
        stores.usable(member.dataId, upload.storeId);
        return { image_type: upload.imageType, image_url: pictures.keep(upload.contentType, upload.dataBase64) };
      },
    },
  ];
}
