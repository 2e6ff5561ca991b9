/*
 * Takes a store authorization through three steps on one list of grants, kept in the "oauth"
 * section of the state. The authorization route opens a grant with a random state, the consent
 * handler puts the chosen store and a temporary token on it, and the exchange route trades state
 * and token for a bound store. Consent has to come before the exchange, since a grant without a
 * store is refused. A grant serves for one exchange and ends after ten minutes.
 */
import { randomBytes } from "node:crypto";
import type { BusinessMode } from "../../contracts/bridge";
import { SHEIN_AUTHORIZATION_HOST } from "../../contracts/marketplace-hosts";
import { normalizeSheinOAuthAuthorization, normalizeSheinOAuthExchange } from "../../desktop/gateway/member/shein-oauth";
import { SAMPLE_STORES } from "../shared/sample-stores";
import { type ServiceContext, timeText } from "./context";
import type { ControlHandler } from "./controls";
import { refuse } from "./errors";
import type { Route } from "./routes";
import type { Stores } from "./stores";

interface Grant {
  state: string;
  memberId: string;
  businessMode: BusinessMode;
  expiresAt: number;
  used: boolean;
  /** Set once the seller has agreed on SHEIN's page. */
  storeId?: string;
  /**
   * Made anew by each consent, and compared with what the exchange sends.
   */
  tempToken?: string;
}

const GRANT_LIFETIME = 10 * 60_000;
/**
 * Used for the address of the authorization page and for the consent's return address, so that
 * both lead to the same place.
 */
const CORE_CALLBACK = "http://127.0.0.1:17891/api/shein/auth/callback";

export function createOAuth({ state, now }: ServiceContext, stores: Stores): { routes: Route[]; empower: ControlHandler } {
  // The list is replaced as a whole further down, so it has to be reached through this object and
  // not through a kept reference.
  const data = state.section("oauth", () => ({ grants: [] as Grant[] }));
  // An unknown, used or expired state gives undefined alike; at the very moment of expiry a grant
  // is already closed.
  const openGrant = (value: unknown) => data.grants.find((grant) => grant.state === value && !grant.used && grant.expiresAt > now());

  const routes: Route[] = [
    {
      method: "GET",
      path: "shein/oauth/capabilities",
      access: "member",
      handle: () => ({
        schemaVersion: 1,
        applications: { SEMI_MANAGED: { configured: true }, SELF_OPERATED: { configured: true }, FULL_MANAGED: { configured: true } },
      }),
    },
    {
      method: "POST",
      path: "shein/oauth/authorization",
      access: "member",
      handle({ member, body }) {
        const { businessMode } = normalizeSheinOAuthAuthorization(body) ?? refuse("INVALID_REQUEST");
        const grant: Grant = { state: randomBytes(32).toString("base64url"), memberId: member.dataId, businessMode, expiresAt: now() + GRANT_LIFETIME, used: false };
        // Each new grant clears out the expired ones, which keeps the list short. Used grants stay
        // until they expire.
        data.grants = [...data.grants.filter((candidate) => candidate.expiresAt > now()), grant];
        // SEMI_MANAGED gives the appid "workbench-semi-managed".
        const parameters = new URLSearchParams({
          appid: `workbench-${businessMode.toLowerCase().replaceAll("_", "-")}`,
          redirectUrl: Buffer.from(CORE_CALLBACK).toString("base64"),
          state: grant.state,
        });
        return {
          authorizationUrl: `https://${SHEIN_AUTHORIZATION_HOST}/#/empower?${parameters}`,
          state: grant.state,
          expiresAt: timeText(grant.expiresAt),
          businessMode,
        };
      },
    },
    {
      method: "POST",
      path: "shein/oauth/exchange",
      access: "member",
      handle({ member, body }) {
        const input = normalizeSheinOAuthExchange(body) ?? refuse("INVALID_REQUEST");
        const grant = openGrant(input.state);
        // The store is missing until the seller has agreed. All these cases share one code, so the
        // caller does not learn which of them applied.
        if (!grant?.storeId || grant.memberId !== member.dataId || grant.tempToken !== input.tempToken) refuse("SHEIN_OAUTH_GRANT_INVALID");
        // Marked only after every check has passed, so a wrong token or another member's attempt
        // leaves the grant open.
        grant.used = true;
        const { storeId, businessMode } = grant;
        // A store outside the samples gets a name made from its number and the site "US", or
        // "GLOBAL" if it is fully managed.
        const { displayName = `新授权店铺 ${storeId}`, siteCode = businessMode === "FULL_MANAGED" ? "GLOBAL" : "US" } =
          SAMPLE_STORES.find((sample) => sample.externalStoreId === storeId) ?? {};
        const store = stores.bind({
          externalStoreId: storeId,
          displayName,
          siteCode,
          status: "active",
          configured: true,
          businessMode,
          memberId: member.dataId,
        });
        return { externalStoreId: storeId, displayName: store.displayName, siteCode: store.siteCode, configured: true, businessMode };
      },
    },
  ];

  return {
    routes,
    /** The seller's consent on SHEIN's page; opening the answered address is the browser's return from it. */
    empower({ state: value, storeId }) {
      const grant = openGrant(value) ?? refuse("SHEIN_OAUTH_GRANT_INVALID");
      // Accepts 5 to 32 digits without a leading zero, and only as text.
      if (typeof storeId !== "string" || !/^[1-9][0-9]{4,31}$/.test(storeId)) refuse("INVALID_REQUEST");
      grant.storeId = storeId;
      // A second consent on an open grant replaces store and token, after which the earlier token
      // no longer fits.
      grant.tempToken = randomBytes(16).toString("base64url");
      return { tempToken: grant.tempToken, callbackUrl: `${CORE_CALLBACK}?${new URLSearchParams({ state: grant.state, tempToken: grant.tempToken })}` };
    },
  };
}
