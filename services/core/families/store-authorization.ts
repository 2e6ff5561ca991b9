/*
 * Runs the authorization of a store in two steps. The first asks the broker for a page address and
 * stores the state that came with it; the second, opened by the seller's browser, takes that state
 * back, trades the temporary token at the broker and saves the store. The stored state is the only
 * link between the two requests.
 */
import type { BusinessMode } from "../../../contracts/bridge";
import type { StoreCredential } from "../../../contracts/core/stores";
import { found, refuse } from "../api-error";
import { callBroker } from "../broker";
import type { Core, Family } from "../core";
import { recordsOf } from "../records";
import { FileAnswer } from "../router";

interface Authorization {
  authorizationUrl: string;
  state: string;
  expiresAt: string;
  businessMode: BusinessMode;
}

interface BoundStore {
  externalStoreId: string;
  displayName: string;
  siteCode: string;
  businessMode: BusinessMode;
}

/**
 * Written when an address is issued and removed by the first callback that names it.
 */
interface IssuedState {
  /** The state itself. */
  id: string;
  expires_at: string;
}

const PROFILES: { id: string; business_mode: BusinessMode }[] = [
  { id: "semi-managed", business_mode: "SEMI_MANAGED" },
  { id: "self-operated", business_mode: "SELF_OPERATED" },
  { id: "full-managed", business_mode: "FULL_MANAGED" },
];
/**
 * A site that isn't listed here gets USD in saveStore.
 */
const CURRENCIES: Record<string, string> = { US: "USD", GB: "GBP", CA: "CAD", MX: "MXN", FR: "EUR", DE: "EUR", JP: "JPY" };

/** Binding a store: the host opens the platform's page, which sends the seller's browser back here. */
export function storeAuthorizationFamily(core: Core): Family {
  const { stores } = recordsOf(core.store);
  const issued = core.store.collection<IssuedState>("authorization-states");

  function saveStore({ externalStoreId, displayName, siteCode, businessMode }: BoundStore): StoreCredential {
    // Matched by the platform's id, not the local one, so authorizing a store again updates its
    // record instead of adding a second.
    const known = stores.all().find((store) => store.supplier_id === externalStoreId);
    // The order matters: the empty remark is a default that a known store overrides, and the
    // fields after the spread replace what the known store had. Its id and remark survive.
    return stores.put({
      remark: "",
      ...known,
      id: known?.id ?? `store-${externalStoreId}`,
      store_name: displayName,
      supplier_id: externalStoreId,
      market_code: siteCode,
      site_currency: CURRENCIES[siteCode] ?? "USD",
      supplier_business_mode: businessMode,
      auth_status: "已授权",
      available: true,
      error_message: "",
      authorized_at: core.now(),
    });
  }

  return {
    routes: {
      "GET /api/shein/app-profiles": () => PROFILES,
      "POST /api/shein/auth/url": async (request) => {
        const { app_profile_id } = request.json<{ app_profile_id: string }>();
        // An unknown profile ends the request before the broker is asked.
        const { business_mode } = found(PROFILES.find((profile) => profile.id === app_profile_id), "授权应用不存在");
        const grant = await callBroker<Authorization>(core.environment, "/v1/oauth/authorization", { businessMode: business_mode });
        issued.put({ id: grant.state, expires_at: grant.expiresAt });
        return { app_profile_id, state: grant.state, authorization_url: grant.authorizationUrl, expires_at: grant.expiresAt };
      },
      // Comes from the seller's browser without a token: only a state of this Core's own opens it, once.
      "GET /api/shein/auth/callback": async ({ query }) => {
        const state = issued.get(query.get("state") ?? "");
        const tempToken = query.get("tempToken") ?? "";
        // Removed before the checks and the exchange, so a state is spent even when the token is
        // missing or the broker fails; the seller must then start again.
        if (state) issued.remove(state.id);
        // The times are compared as text, which needs both in the same ISO form. A state that
        // expires exactly now already counts as expired.
        if (!state || state.expires_at <= core.now() || !tempToken) return refuse(400, "授权链接已失效，请回到工作台重新授权");
        saveStore(await callBroker<BoundStore>(core.environment, "/v1/oauth/exchange", { state: state.id, tempToken }));
        const page = `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><title>授权完成</title><p>店铺授权已完成，请回到工作台。</p></html>`;
        return new FileAnswer(Buffer.from(page), "text/html; charset=utf-8");
      },
    },
  };
}
