/*
 * Imitates a local fingerprint browser: a fixed list of profiles, the connection settings, and the
 * bindings between stores and profiles. An authorization is started once and then polled; each
 * poll is counted, and the count, the profile and the expiry decide the answer. A successful poll
 * for a chosen store writes the binding, just as a direct verification does. New connection
 * settings put the existing bindings in doubt until they are verified again.
 */
import { randomUUID } from "node:crypto";
import type { BusinessMode } from "../../../../contracts/bridge";
import { found, refuse } from "../../api-error";
import type { Core, Family } from "../../core";
import type { CoreRequest } from "../../router";
import { findStore } from "../../stores/credentials";

const BASE = "/api/browser-environments/bitbrowser";
const PAGE_SIZE = 100;
const PENDING_LOOKS = 3;
const AUTHORIZATION_MS = 10 * 60_000;

/** Profiles whose authorization takes another course than the good one. */
const MISMATCHED = "bit-profile-02";
/**
 * Stays pending at each poll until the operation expires.
 */
const SLOW = "bit-profile-03";

interface Settings {
  base_url: string;
  api_key: string;
}

interface BitBinding {
  /** The store's id. */
  id: string;
  supplier_id: string;
  profile_id: string;
  profile_name: string;
  state: "verified" | "needs_reverification";
  extension_connected: boolean;
}

interface Operation {
  id: string;
  profile_id: string;
  business_mode: BusinessMode;
  /**
   * Empty when the authorization was started without choosing a store.
   */
  credential_id: string;
  expires_at: string;
  /**
   * How often the status has been asked for; it stands in for the time that a real login would
   * take.
   */
  looks: number;
}

interface Profile {
  id: string;
  name: string;
  group_name?: string;
}

/**
 * Yields bit-profile-01 to bit-profile-14. Indexes divisible by 3 give 0, which spreads to
 * nothing, so profiles 01, 04, 07, 10 and 13 have no group.
 */
const PROFILES: Profile[] = Array.from({ length: 14 }, (_, index) => {
  const number = String(index + 1).padStart(2, "0");
  return { id: `bit-profile-${number}`, name: `比特环境 ${number}`, ...(index % 3 && { group_name: "美国店铺" }) };
});

/** Profiles of the seller's fingerprint browser, and the stores that are authorized in them. */
export function bitbrowserFamily(core: Core): Family {
  const settings = core.store.value<Settings>("bitbrowser-settings", { base_url: "http://127.0.0.1:54345", api_key: "" });
  const bindings = core.store.collection<BitBinding>("bitbrowser-bindings");
  const operations = core.store.collection<Operation>("bitbrowser-authorizations");
  // Remembers for each profile whether the collector was last loaded as managed.
  const loading = core.store.collection<{ id: string; managed: boolean }>("bitbrowser-collectors");
  const profile = (id: string | undefined) => found(PROFILES.find((entry) => entry.id === id), "比特浏览器中没有这个环境，请刷新后重试");
  // Inside, the store's id is the key of the record; callers see it as credential_id.
  const publicBinding = ({ id, ...binding }: BitBinding) => ({ credential_id: id, ...binding });

  // The store's id is the key, so a store has one binding at most, and binding it to another
  // profile replaces the first. The profile is looked up before the write, so an unknown one
  // leaves the old binding in place.
  function bind(credentialId: string, profileId: string): BitBinding {
    const { id, supplier_id } = findStore(core, credentialId);
    const { name } = profile(profileId);
    return bindings.put({ id, supplier_id, profile_id: profileId, profile_name: name, state: "verified", extension_connected: true });
  }

  function saveSettings(request: CoreRequest): void {
    const { base_url = "", api_key, clear_api_key } = request.json<Settings & { clear_api_key: boolean }>();
    // An address that can't be parsed becomes undefined and meets the same refusal as one with
    // another protocol or host.
    const address = URL.canParse(base_url) ? new URL(base_url) : undefined;
    // The key travels there in clear text.
    if (address?.protocol !== "http:" || !["127.0.0.1", "localhost"].includes(address.hostname)) refuse(422, "接口地址须为本机地址，例如 http://127.0.0.1:54345");
    // The clear flag wins over a key that is sent along. Without the flag, a key that was left out
    // keeps the stored one.
    settings.set({ base_url, api_key: clear_api_key ? "" : api_key ?? settings.get().api_key });
    // Runs on every save, even one that changes nothing; bind sets a record back to verified.
    for (const binding of bindings.all()) bindings.put({ ...binding, state: "needs_reverification" });
  }

  function authorizationStatus(request: CoreRequest) {
    const operation = found(operations.get(request.json<{ operation_id: string }>().operation_id ?? ""), "授权操作不存在，请重新发起");
    // The raised count is stored, while operation still holds the count from before this poll,
    // which the check below uses.
    const { id: operation_id, profile_id, expires_at, credential_id } = operations.put({ ...operation, looks: operation.looks + 1 });
    const answer = (status: string, rest: object = {}) => ({ operation_id, status, profile_id, expires_at, ...rest });
    // Checked first, so that an operation that would otherwise stay pending still comes to an end.
    // Both times need the same ISO form, as they are compared as text.
    if (expires_at < core.now()) return answer("expired", { message: "授权已超时，请重新发起" });
    // The counts before the first three polls are 0, 1 and 2, so those answer "pending" and the
    // fourth is the first to settle.
    if (profile_id === SLOW || operation.looks < PENDING_LOOKS) return answer("pending");
    if (profile_id === MISMATCHED) return answer("mismatch", { message: "环境中登录的店铺与所选店铺不一致" });
    // The login worked, but with no store chosen there is nothing to bind, so complete stays
    // false.
    if (!credential_id) return answer("succeeded", { complete: false, binding_state: "changed", binding: null });
    // The binding is written during the poll. A further poll before expiry writes it again under
    // the same store id, so no second record appears.
    return answer("succeeded", { complete: true, binding_state: "verified", binding: publicBinding(bind(credential_id, profile_id)) });
  }

  return {
    seed: () => void bind("store-us-1", "bit-profile-01"),
    routes: {
      // Says only whether a key is set, never the key itself.
      [`GET ${BASE}/config`]: () => ({ base_url: settings.get().base_url, api_key_configured: settings.get().api_key !== "" }),
      [`PUT ${BASE}/config`]: saveSettings,
      [`POST ${BASE}/health`]: () => ({ connected: true }),
      [`POST ${BASE}/profiles`]: (request) => {
        const { page = 0 } = request.json<{ page: number }>();
        const start = page * PAGE_SIZE;
        // Pages count from 0. With 14 profiles, page 0 holds them all and has_more is false; page
        // 1 is empty.
        return { items: PROFILES.slice(start, start + PAGE_SIZE), total: PROFILES.length, page, page_size: PAGE_SIZE, has_more: PROFILES.length > start + PAGE_SIZE };
      },
      [`POST ${BASE}/open`]: (request) => {
        const { profile_id, load_collector } = request.json<{ profile_id: string; load_collector: boolean }>();
        const { id } = profile(profile_id);
        // An explicit choice wins, then the one remembered for this profile, then false. The
        // result is stored, so a later call without the flag repeats it.
        const { managed } = loading.put({ id, managed: load_collector ?? loading.get(id)?.managed ?? false });
        return {
          opened: true, profile_id: id, extension_state: "connected", collector_loading: managed ? "managed" : "existing", extension_path: `${core.environment.dataDir}/collector`,
        };
      },
      [`POST ${BASE}/binding/verify`]: (request) => {
        const { credential_id = "", profile_id = "" } = request.json<{ credential_id: string; profile_id: string }>();
        return { binding: publicBinding(bind(credential_id, profile_id)) };
      },
      [`POST ${BASE}/binding/remove`]: (request) => {
        const { credential_id = "", confirmed } = request.json<{ credential_id: string; confirmed: boolean }>();
        // Only a literal true passes; a missing or merely truthy value is refused.
        if (confirmed !== true) refuse(422, "请先确认解除绑定");
        bindings.remove(credential_id);
        return { removed: true };
      },
      [`POST ${BASE}/authorization/start`]: (request) => {
        const { profile_id, business_mode = "SEMI_MANAGED", credential_id = "" } = request.json<Operation>();
        // An unknown profile throws while the record is being built, so no operation is stored for
        // it.
        const operation = operations.put({
          id: randomUUID(), profile_id: profile(profile_id).id, business_mode, credential_id, looks: 0,
          expires_at: new Date(Date.parse(core.now()) + AUTHORIZATION_MS).toISOString(),
        });
        return { operation_id: operation.id, status: "pending", profile_id: operation.profile_id, expires_at: operation.expires_at };
      },
      [`POST ${BASE}/authorization/status`]: authorizationStatus,
      [`GET ${BASE}/bindings`]: () => ({ items: bindings.all().map(publicBinding) }),
    },
  };
}
