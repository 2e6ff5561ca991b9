// What the Core tells of the seller's BitBrowser profiles. A store's login hangs on them, so a reply with one wrong field is refused whole.
import type { BusinessMode } from "../../../contracts/bridge";
import { errorMessageOr } from "../../shared/requests/error-message";

export interface BitBrowserConfig {
  base_url: string;
  /**
   * Tells only whether a key is stored. The key itself is not a field of the settings.
   */
  api_key_configured: boolean;
}

export interface BitBrowserProfile {
  id: string;
  name: string;
  group_name?: string;
}

export interface BitBrowserProfilePage {
  items: BitBrowserProfile[];
  /**
   * Counts the profiles of all pages, so it may exceed the items here but not fall below them.
   */
  total: number;
  /** From 0. */
  page: number;
  page_size: number;
  has_more: boolean;
}

export type OpenPurpose = "collector" | "seller";

export interface BitBrowserOpenResult {
  opened: boolean;
  profile_id: string;
  extension_state: "connected" | "needs_attention";
  /** "managed" is the extension that the workbench prepares, "existing" the one already installed there. */
  collector_loading: "managed" | "existing";
  extension_path: string;
  message?: string;
}

export interface BitBrowserBinding {
  credential_id: string;
  supplier_id: string;
  profile_id: string;
  profile_name?: string;
  state: "verified" | "needs_reverification";
  extension_connected?: boolean;
}

export interface BitBrowserAuthorization {
  operation_id: string;
  status: "pending" | "succeeded" | "mismatch" | "failed" | "expired";
  profile_id: string;
  expires_at: string;
  message?: string;
  binding?: BitBrowserBinding | null;
  complete?: boolean;
  /**
   * Has to fit both complete and the binding; checkAuthorization holds the permitted combinations.
   */
  binding_state?: "verified" | "needs_reverification" | "removed" | "changed";
}

/** An authorization under way, and the store it is meant for, if any. */
export interface FollowedAuthorization extends BitBrowserAuthorization {
  business_mode: BusinessMode;
}

export interface BitBrowserStore {
  id: string;
  /** Empty when unknown; then it is not compared. */
  supplierId: string;
}

/**
 * Serves both as the size asked for and as the size the reply must confirm, so the two cannot
 * drift apart.
 */
export const PROFILE_PAGE_SIZE = 100;
const MAX_BINDINGS = 1000;

type Fields = Record<string, unknown>;

/**
 * Turns null, text or any other non-object into an empty record. Destructuring then cannot throw,
 * and the missing fields fail the checks with the proper message.
 */
const fieldsOf = (value: unknown): Fields => (typeof value === "object" && value !== null ? (value as Fields) : {});
// oxlint-disable-next-line no-control-regex -- Those are what it looks for.
const hasControls = (text: string) => /[\u0000-\u001f\u007f]/.test(text);
const isText = (value: unknown): value is string => typeof value === "string";
const isTextOrAbsent = (value: unknown) => value === undefined || isText(value);
const isBoolean = (value: unknown) => typeof value === "boolean";
/**
 * An id is compared exactly and sent back to the Core, so it is refused rather than trimmed: "p1 "
 * with its trailing space does not pass.
 */
const isId = (value: unknown): value is string =>
  isText(value) && value.length > 0 && value.length <= 200 && value.trim() === value && !hasControls(value);
/**
 * Lowercase hexadecimal only, in groups of 8, 4, 4, 4 and 12.
 */
const isOperationId = (value: unknown) => isText(value) && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(value);
/**
 * Date.parse gives NaN for text it cannot read, and NaN is not finite.
 */
const isTime = (value: unknown) => isText(value) && Number.isFinite(Date.parse(value));
const isOneOf = (value: unknown, ...values: string[]) => isText(value) && values.includes(value);
const isUnique = (values: readonly unknown[]) => new Set(values).size === values.length;

/**
 * The one place where an unknown reply gets its type. The cast proves nothing by itself, so
 * isValid must cover the fields that the type promises. The reply is returned as it came, not
 * copied.
 */
function accept<Reply>(reply: unknown, isValid: boolean, failure: string): Reply {
  if (!isValid) throw new Error(failure);
  return reply as Reply;
}

/**
 * The caller supplies the message, because an incomplete reply after saving means something else
 * than one on a plain reading.
 */
export function checkConfig(reply: unknown, failure: string): BitBrowserConfig {
  const { base_url, api_key_configured } = fieldsOf(reply);
  return accept(reply, isText(base_url) && isBoolean(api_key_configured), failure);
}

export function checkHealth(reply: unknown): { connected: boolean } {
  return accept(reply, isBoolean(fieldsOf(reply).connected), "比特连接检查返回不完整");
}

/**
 * Checks the page against the request as well as its shape. With page 2 asked for, a sound reply
 * for page 1 is refused, since it would be shown under the wrong number.
 */
export function checkProfilePage(reply: unknown, askedPage: number): BitBrowserProfilePage {
  const { items, total, page, page_size, has_more } = fieldsOf(reply);
  // The empty list only keeps the next lines from throwing; a reply without an array is still
  // refused by the first condition.
  const profiles = Array.isArray(items) ? items.map(fieldsOf) : [];
  const isValid =
    Array.isArray(items) &&
    profiles.length <= PROFILE_PAGE_SIZE &&
    profiles.every(({ id, name, group_name }) => isId(id) && isText(name) && isTextOrAbsent(group_name)) &&
    isUnique(profiles.map(({ id }) => id)) &&
    Number.isSafeInteger(total) &&
    Number(total) >= profiles.length &&
    page === askedPage &&
    page_size === PROFILE_PAGE_SIZE &&
    isBoolean(has_more);
  return accept(reply, isValid, "比特环境列表不完整，请重新读取");
}

/**
 * The profile must be the one that was asked for, or the seller would be told about a window that
 * belongs to another profile.
 */
export function checkOpenResult(reply: unknown, profileId: string): BitBrowserOpenResult {
  const { opened, profile_id, extension_state, collector_loading, extension_path, message } = fieldsOf(reply);
  const isValid =
    isBoolean(opened) &&
    profile_id === profileId &&
    isOneOf(extension_state, "connected", "needs_attention") &&
    isOneOf(collector_loading, "managed", "existing") &&
    isText(extension_path) &&
    extension_path.length > 0 &&
    extension_path.length <= 2000 &&
    !hasControls(extension_path) &&
    isTextOrAbsent(message);
  return accept(reply, isValid, "比特打开结果与选定环境不一致或插件状态不完整");
}

/**
 * The three ids are required, and extension_connected must be a real boolean although the type
 * lets it be absent.
 */
function isBinding(value: unknown): value is BitBrowserBinding {
  const { credential_id, supplier_id, profile_id, profile_name, state, extension_connected } = fieldsOf(value);
  return (
    [credential_id, supplier_id, profile_id].every(isId) &&
    isTextOrAbsent(profile_name) &&
    isOneOf(state, "verified", "needs_reverification") &&
    isBoolean(extension_connected)
  );
}

/**
 * Without a store only the profile is compared. With one, its id must match too, and the supplier
 * only if it is known: a store with an empty supplierId accepts any supplier_id.
 */
const belongs = (binding: BitBrowserBinding, profileId: string, store: BitBrowserStore | undefined) =>
  binding.profile_id === profileId &&
  (!store || (binding.credential_id === store.id && (!store.supplierId || binding.supplier_id === store.supplierId)));

/**
 * The binding may still be in the state needs_reverification. This check settles whose binding it
 * is, and the caller looks at the state.
 */
export function checkVerifiedBinding(reply: unknown, profileId: string, store: BitBrowserStore): { binding: BitBrowserBinding; message?: string } {
  const { binding, message } = fieldsOf(reply);
  const isValid = isBinding(binding) && belongs(binding, profileId, store) && isTextOrAbsent(message);
  return accept(reply, isValid, "返回的环境与店铺身份不一致，绑定结果待核对");
}

/**
 * Returns nothing; a plain return means removed. Only a literal true counts, so a missing field is
 * treated as an unsettled removal.
 */
export function checkRemoval(reply: unknown): void {
  accept(reply, fieldsOf(reply).removed === true, "解绑结果待核对，请刷新");
}

/**
 * Returns the list without its envelope. A store may have one binding at most, while one profile
 * may occur under several stores.
 */
export function checkBindings(reply: unknown): BitBrowserBinding[] {
  const { items } = fieldsOf(reply);
  // The order matters: isBinding must have passed for the entries before their credential_id is
  // read.
  const isValid =
    Array.isArray(items) && items.length <= MAX_BINDINGS && items.every(isBinding) && isUnique(items.map(({ credential_id }) => credential_id));
  return accept(items, isValid, "比特绑定记录不完整或重复，请刷新核对");
}

/**
 * A new operation has to be pending. The failure text warns against starting again, because the
 * operation may exist although its reply was unusable.
 */
export function checkStartedAuthorization(reply: unknown, profileId: string): BitBrowserAuthorization {
  const { operation_id, status, profile_id, expires_at, message } = fieldsOf(reply);
  const isValid = isOperationId(operation_id) && status === "pending" && profile_id === profileId && isTime(expires_at) && isTextOrAbsent(message);
  return accept(reply, isValid, "授权操作返回不完整，请先核对结果，不要重复发起");
}

/**
 * Judges in three steps, each with its own message: the reply belongs to the operation, a binding
 * in it belongs to the profile and store, and the status agrees with that binding. Later steps
 * rely on the earlier ones.
 */
export function checkAuthorization(
  reply: unknown,
  operation: Pick<BitBrowserAuthorization, "operation_id" | "profile_id">,
  store: BitBrowserStore | undefined,
): BitBrowserAuthorization {
  const { operation_id, status, profile_id, expires_at, binding, complete, binding_state } = fieldsOf(reply);
  const isOfOperation =
    isOneOf(status, "pending", "succeeded", "mismatch", "failed", "expired") &&
    operation_id === operation.operation_id &&
    profile_id === operation.profile_id &&
    isTime(expires_at);
  accept(reply, isOfOperation, "授权核对结果与当前操作不一致或不完整");
  // At this point an absent binding and a null one count the same. The difference matters again
  // further down.
  const isPresent = binding !== undefined && binding !== null;
  accept(reply, !isPresent || (isBinding(binding) && belongs(binding, operation.profile_id, store)), "授权结果与选定环境或目标店铺不一致，请核对");
  // Before success no binding may come along, so that an unfinished authorization is not shown as
  // bound.
  if (status !== "succeeded") return accept(reply, !isPresent, "环境尚未完成核对，不能使用返回的绑定状态");

  // Becomes the state of the binding or, without one, the null or undefined itself. The test for
  // null below therefore refuses a reply that leaves the field out.
  const state = isPresent ? (binding as BitBrowserBinding).state : binding;
  // A complete authorization needs "verified" on both sides. An incomplete one needs either
  // "needs_reverification" on both sides, or "removed" or "changed" with a null binding. Anything
  // else, such as complete missing, is refused.
  const agrees =
    complete === true
      ? binding_state === "verified" && state === "verified"
      : complete === false &&
        ((binding_state === "needs_reverification" && state === "needs_reverification") ||
          (isOneOf(binding_state, "removed", "changed") && state === null));
  return accept(reply, agrees, "授权完成状态与当前环境绑定不一致，请刷新核对");
}

const HIDDEN = "[已隐藏]";
const BEARER = /bearer\s+[^\s,;]+/gi;
/**
 * Masks the name along with the value, up to a space, comma or semicolon. Chinese punctuation is
 * included, as the texts are often Chinese.
 */
const NAMED_SECRET = /(api[_-]?key|authorization|token|password)["']?\s*[=:：]\s*["']?[^\s,;，；]+/gi;

/** The failure's words without anything that could open an account. */
export function safeError(error: unknown, secret = ""): string {
  const text = errorMessageOr(error, "操作未完成，请稍后重试");
  // Without a secret this step must be skipped: replaceAll with an empty search text would put the
  // mask between all the characters.
  const known = secret ? text.replaceAll(secret, HIDDEN) : text;
  // The bearer pattern goes first, since the named one stops at the space after "Bearer" and would
  // leave the token standing. The cut to 500 characters comes last, so that it cannot split a
  // secret before the patterns have seen it whole.
  return known.replace(BEARER, HIDDEN).replace(NAMED_SECRET, HIDDEN).slice(0, 500);
}
