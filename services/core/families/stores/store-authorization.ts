/*
 * Lets a seller authorize a store in the browser and binds the store that comes back. A link is
 * fetched through the gateway and its state is stored; the callback accepts only a stored state,
 * exchanges it with the temporary token and binds the result. The collection of issued states is
 * what connects these two separate requests.
 */
import type { BusinessMode } from "../../../../contracts/bridge";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import { writeFailure } from "../../gateway";
import { noticePage } from "../../notice-page";
import { createBindings } from "../../stores/bindings";
import { bindStore, findStore } from "../../stores/credentials";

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

interface IssuedState {
  /** The state itself. */
  id: string;
  /**
   * Compared as text with core.now(), which gives the right order only while both are written in
   * the same sortable form.
   */
  expires_at: string;
}

const PROFILES: { id: string; business_mode: BusinessMode }[] = [
  { id: "semi-managed", business_mode: "SEMI_MANAGED" },
  { id: "self-operated", business_mode: "SELF_OPERATED" },
  { id: "full-managed", business_mode: "FULL_MANAGED" },
];

/** Binding a store: the host opens the platform's page, which sends the seller's browser back here. */
export function storeAuthorizationFamily(core: Core): Family {
  const issued = core.store.collection<IssuedState>("authorization-states");

  // Serves both routes that hand out a link, so no link leaves here without its state being stored
  // first. The callback would refuse an unstored one.
  async function authorize(businessMode: BusinessMode): Promise<Authorization> {
    const grant = await core.gateway.call<Authorization>("/v1/oauth/authorization", { businessMode });
    issued.put({ id: grant.state, expires_at: grant.expiresAt });
    return grant;
  }

  return {
    routes: {
      "GET /api/shein/app-profiles": () => PROFILES,
      "POST /api/shein/auth/url": async (request) => {
        const { app_profile_id } = request.json<{ app_profile_id: string }>();
        const { business_mode } = found(PROFILES.find((profile) => profile.id === app_profile_id), "授权应用不存在");
        const grant = await authorize(business_mode);
        return { app_profile_id, state: grant.state, authorization_url: grant.authorizationUrl, expires_at: grant.expiresAt };
      },
      "POST /api/shein/stores/:id/authorization-url": async (request) => {
        // The link is made for one business mode, so a store whose mode is still empty gets none.
        const mode = findStore(core, request.param("id")).supplier_business_mode || refuse(409, "请先确认店铺的经营模式");
        return { authorization_url: (await authorize(mode)).authorizationUrl };
      },
      // Comes from the seller's browser without a token: only a state of this Core's own opens it, once.
      "GET /api/shein/auth/callback": async ({ query }) => {
        const state = issued.get(query.get("state") ?? "");
        const tempToken = query.get("tempToken") ?? "";
        // Removed before the checks and before the exchange, so an expired link or one without a
        // token is used up too, and a second call during the exchange finds no state.
        if (state) issued.remove(state.id);
        // A link is already invalid at the exact moment of its expiry.
        if (!state || state.expires_at <= core.now() || !tempToken) return refuse(400, "授权链接已失效，请回到工作台重新授权");
        try {
          const { externalStoreId, displayName, siteCode, businessMode } =
            await core.gateway.call<BoundStore>("/v1/oauth/exchange", { state: state.id, tempToken });
          bindStore(core, externalStoreId, displayName, siteCode, businessMode);
        } catch (error) {
          // A clear failure is passed on as it is. Only when the outcome is unknown are the
          // bindings read again before the seller is told to check.
          if (writeFailure(error) !== "unknown") throw error;
          // The store may be bound all the same; the link works only once.
          await createBindings(core).sync();
          refuse(502, "没有收到授权结果。请回到工作台核对店铺是否已接入；未接入时请核对所选的经营模式，再重新授权");
        }
        // Reached only after a successful exchange, as both failures above end the request.
        await createBindings(core).sync();
        return noticePage("授权完成", "店铺授权已完成，请回到工作台。");
      },
    },
  };
}
