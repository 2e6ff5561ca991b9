/*
 * Exposes price negotiation as one POST route whose body names an action. The input is first
 * normalised into a command, then the store is looked up for the member and its business mode
 * checked, and only then does the action run. The result is normalised against the same command
 * before it is returned, so both directions pass through the rules shared with the desktop
 * gateway.
 */
import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { type NegotiationCommand, normalizeNegotiationInput, normalizeNegotiationResult } from "../../../desktop/gateway/member/negotiation-command";
import { refuse } from "../errors";
import type { Pictures } from "../pictures";
import type { Route } from "../routes";
import type { BoundStore, Stores } from "../stores";
import type { Negotiations, PlanRequest } from "./negotiations";

export interface NegotiationRouteOptions {
  stores: Stores;
  pictures: Pictures;
  negotiations: Negotiations;
}

export function negotiationRoutes({ stores, pictures, negotiations }: NegotiationRouteOptions): Route[] {
  function answer(store: BoundStore, { action, data }: NegotiationCommand): object {
    switch (action) {
      case "sync":
        return { sync: negotiations.sync(store, data.status as number | undefined) };
      case "view":
        return negotiations.view(store, data.discuss_sn);
      case "prepare":
        return negotiations.prepare(store, data as unknown as PlanRequest);
      case "submit":
        // Only a literal true counts as the seller's acknowledgement; a missing or merely truthy
        // value does not.
        return { plan_id: data.plan_id, ...negotiations.submit(store, data.plan_id, data.source_acknowledged === true) };
      case "reconcile":
        return negotiations.reconcile(store, data.attempt_id);
      case "source_prices": {
        // Only exact matches count as proof of a source price, but the stored number reports every
        // item received: 3 items with 2 exact give 3.
        const proven = (data.items as JsonRecord[]).filter((item) => item.match_status === "exact");
        negotiations.proveSources(store, proven.map((item) => item.sku_code as string));
        return { stored: (data.items as JsonRecord[]).length };
      }
      case "upload": {
        const url = pictures.keep(data.content_type as string, data.data_base64 as string);
        // The key is the address path without its leading slash, so /a/b.jpg gives a/b.jpg.
        return { file_name: data.file_name, object_key: new URL(url).pathname.slice(1), type: 1, url };
      }
    }
  }

  return [
    {
      method: "POST",
      path: "shein/stores/:storeId/negotiation",
      access: "member",
      handle({ member, params, body }) {
        const command = normalizeNegotiationInput({ storeId: params.storeId, ...body }) ?? refuse("INVALID_REQUEST");
        const store = stores.usable(member.dataId, command.storeId);
        if (store.businessMode === "SELF_OPERATED") refuse("STORE_UNAVAILABLE"); // sellers there set their own prices
        // The action has already run at this point, so a reply refused for its shape does not undo
        // what the action changed.
        const reply = normalizeNegotiationResult({ store_id: command.storeId, version: 1, ...answer(store, command) }, command);
        return reply ?? refuse("SHEIN_RESPONSE_INVALID");
      },
    },
  ];
}
