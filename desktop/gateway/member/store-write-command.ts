/*
 * Checks the commands that guard writing to a store, and the answers to them. Two tables hold the
 * rules for each action, and the key lists are derived from the same tables, so a new field needs
 * its rule in just one place. A command passes the table first and then the rules that span
 * several fields. Its checked form is needed again to check the answer, which must fit the action
 * and the store that were asked for.
 */
import { admitsRepublication, type ConfirmedRepublication, normalizeConfirmedRepublication } from "../operations/confirmed-republication-command";
import {
  hasExactOwnKeys,
  hasOwnKeys,
  HASH,
  isBoolean,
  isBoundedInteger,
  isCleanText,
  isOneOf,
  isRecord,
  type JsonRecord,
  matches,
  STORE_ID,
  UUID,
} from "../../../contracts/checks/contract-values";
import type { Check } from "../../../contracts/checks/record-checks";
import { normalizeSourcePublication, type SourcePublication } from "../operations/source-publication-command";

export type StoreWriteAction = "acquire" | "inspect" | "release" | "review" | "begin" | "complete" | "discard";

/**
 * The action decides which other fields exist, so code must narrow on it before reading them.
 */
export type StoreWriteCommand = { readonly storeId: string } & (
  | { readonly action: "acquire" | "inspect" | "release" }
  | { readonly action: "review"; readonly confirmed: true; readonly fingerprint: string; readonly reason: string }
  | {
      readonly action: "begin";
      readonly requestId: string;
      readonly fingerprint: string;
      readonly sourcePublication?: SourcePublication;
      readonly confirmedRepublication?: ConfirmedRepublication;
    }
  | {
      readonly action: "complete";
      readonly requestId: string;
      readonly fingerprint: string;
      readonly outcome: "confirmed" | "unknown" | "not_sent";
      readonly spuName: string;
    }
  | { readonly action: "discard"; readonly requestId: string; readonly confirmed: true }
);

export type StoreWriteResult = Readonly<JsonRecord> & { readonly storeId: string };

const isTrue: Check = (value) => value === true;
const isRequestId: Check = (value) => matches(value, UUID);
const isFingerprint: Check = (value) => matches(value, HASH);
/** The length limit holds before trimming, the minimum after it. */
const isReason: Check = (value) => typeof value === "string" && value.length <= 500 && value.trim().length >= 10;
const isDeviceName: Check = (value) => value === null || (typeof value === "string" && value.length <= 255);

/**
 * Holds the required fields alone. The two optional records of "begin" are handled in
 * normalizeStoreWriteInput, since they are replaced by their normalized form.
 */
const COMMAND_RULES: Readonly<Record<StoreWriteAction, Readonly<Record<string, Check>>>> = {
  acquire: {},
  inspect: {},
  release: {},
  review: { confirmed: isTrue, fingerprint: isFingerprint, reason: isReason },
  begin: { requestId: isRequestId, fingerprint: isFingerprint },
  complete: {
    requestId: isRequestId,
    fingerprint: isFingerprint,
    outcome: (value) => isOneOf(value, ["confirmed", "unknown", "not_sent"]),
    // Empty text passes here, because a name is required only for a confirmed outcome; that rule
    // is applied later.
    spuName: (value) => isCleanText(value, 0, 160),
  },
  discard: { requestId: isRequestId, confirmed: isTrue },
};

/**
 * Where a rule is isTrue, the answer can only confirm: a false value makes the whole answer
 * invalid instead of reporting a refusal. Only "inspect" may answer with false.
 */
const ANSWER_RULES: Readonly<Record<StoreWriteAction, Readonly<Record<string, Check>>>> = {
  acquire: { ownedByCurrentDevice: isTrue },
  inspect: {
    ownedByCurrentDevice: isBoolean,
    ownerOnline: isBoolean,
    ownerDeviceName: isDeviceName,
    pendingCount: (value) => isBoundedInteger(value, 0, Number.MAX_SAFE_INTEGER),
    reviewRequired: isBoolean,
    reviewFingerprint: isFingerprint,
  },
  release: { released: isTrue },
  review: { reviewRecorded: isTrue, originalRequestsUnchanged: isTrue },
  begin: { proceed: isTrue },
  complete: { recorded: isTrue, originalRequestRetained: isTrue },
  discard: { requestId: isRequestId, discarded: isTrue, originalRequestRetained: isTrue },
};

/**
 * Looks at the listed keys alone; extra keys are caught by the key checks of both callers, which
 * run before it.
 */
function follows(value: JsonRecord, rules: Readonly<Record<string, Check>>): boolean {
  return Object.entries(rules).every(([key, holds]) => holds(value[key]));
}

export function normalizeStoreWriteInput(value: unknown): StoreWriteCommand | null {
  // Object.hasOwn keeps inherited names such as "toString" from being taken for an action, which
  // makes the cast below sound.
  if (!isRecord(value) || typeof value.action !== "string" || !Object.hasOwn(COMMAND_RULES, value.action)) return null;
  const rules = COMMAND_RULES[value.action as StoreWriteAction];
  const optional = value.action === "begin" ? ["sourcePublication", "confirmedRepublication"] : [];
  if (!matches(value.storeId, STORE_ID) || !hasOwnKeys(value, ["action", "storeId", ...Object.keys(rules)], optional)) return null;
  if (!follows(value, rules)) return null;

  // A copy, so that trimming and normalizing leave the caller's object untouched.
  const command: JsonRecord = { ...value };
  // The reason is known to be text by now, since the rules for "review" have passed. Its minimum
  // of 10 characters was measured on the trimmed form, so trimming can't make it too short.
  if (value.action === "review") command.reason = (value.reason as string).trim();
  // Only "complete" can have an outcome, because the key check refuses that key elsewhere. A
  // confirmed one needs a name that isn't blank; "unknown" and "not_sent" may leave it empty.
  if (value.outcome === "confirmed" && (value.spuName as string).trim() === "") return null;
  // Presence is what counts: a key that is there with the value undefined is still normalized, not
  // skipped.
  if (Object.hasOwn(value, "sourcePublication")) {
    command.sourcePublication = normalizeSourcePublication(value.sourcePublication);
    if (!command.sourcePublication) return null;
  }
  if (Object.hasOwn(value, "confirmedRepublication")) {
    command.confirmedRepublication = normalizeConfirmedRepublication(value.confirmedRepublication);
    // Reads the normalized source, so the source step must stay above this one. A republication
    // without a source is refused.
    const source = command.sourcePublication as SourcePublication | undefined;
    if (!command.confirmedRepublication || !admitsRepublication(source)) return null;
  }
  return Object.freeze(command) as StoreWriteCommand;
}

export function normalizeStoreWriteResult(answer: unknown, command: StoreWriteCommand): StoreWriteResult | null {
  const rules = ANSWER_RULES[command.action];
  if (!isRecord(answer) || !hasExactOwnKeys(answer, ["storeId", ...Object.keys(rules)])) return null;
  if (answer.storeId !== command.storeId || !follows(answer, rules)) return null;
  // Ties the answer to the very request that was discarded, as the table can check only the form
  // of the id.
  if (command.action === "discard" && answer.requestId !== command.requestId) return null;
  return Object.freeze({ ...answer }) as StoreWriteResult;
}
