/*
 * Fuzzes the gateway's record contracts with damaged copies of valid samples. A table of subjects
 * pairs a sample with the contract that reads it and, where the contract rewrites accepted values,
 * a tidy function that predicts the rewriting. Each subject is first checked undamaged, then
 * changed at random 1,500 times from a seed derived from its name. A changed record must either be
 * refused with null or come out equal to its tidied self, and what comes out must pass the same
 * contract again unchanged. The contracts are called without a try block, so a contract that
 * throws fails the test as well.
 */
import { describe, expect, test } from "vitest";

import { normalizeBindingsInput, normalizeBindingsResult } from "./member/cloud-store-bindings";
import type { JsonRecord } from "../../contracts/checks/contract-values";
import { normalizeNegotiationInput, normalizeNegotiationResult } from "./member/negotiation-command";
import { normalizePublishReviewInput, normalizePublishReviewResult } from "./member/publish-review-command";
import { normalizeSheinCommand, SHEIN_OPERATIONS } from "./operations/shein-gateway-command";
import { normalizeSheinImageUpload } from "./operations/shein-image-upload";
import {
  normalizeSheinOAuthAuthorization,
  normalizeSheinOAuthAuthorizationResult,
  normalizeSheinOAuthExchange,
  normalizeSheinOAuthExchangeResult,
} from "./member/shein-oauth";
import { normalizeSheinStoreMigration, normalizeSheinStoreMigrationResult } from "./member/shein-store-migration";
import { normalizeSheinStoreUnbind, normalizeSheinStoreUnbindResult } from "./member/shein-store-unbind";
import { normalizeStoreWriteInput, normalizeStoreWriteResult } from "./member/store-write-command";
import { commandFor, confirmedRepublication, HASH, payloads, REQUEST_ID, routeSamples, sourcePublication, STORE } from "./test-samples";

/**
 * Returns null for a refused value and the accepted record otherwise; the fuzz loop tells the two
 * apart by null alone.
 */
type Contract = (value: unknown) => unknown;
/**
 * One row of the fuzz table. The sample has to be acceptable as it stands, because the test begins
 * by passing it through the contract unchanged.
 */
interface Subject {
  name: string;
  sample: JsonRecord;
  contract: Contract;
  /** How an accepted value may differ from what came in; not at all when absent. */
  tidy?: (value: JsonRecord) => JsonRecord;
}

/**
 * Trims only strings at the top level; nested records and values of other types are passed on as
 * they are.
 */
const trimmed = (value: JsonRecord) =>
  Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, typeof entry === "string" ? entry.trim() : entry]));

/**
 * Looks up the route sample by executor name and throws when there is none, so a renamed executor
 * stops the suite while it loads instead of silently dropping a subject.
 */
function sampleOf(executor: string): { input: JsonRecord; result: JsonRecord } {
  const sample = routeSamples.find((candidate) => candidate.executor === executor);
  if (!sample) throw new Error(`no sample for ${executor}`);
  return sample;
}

/** Results are checked against the command that they answer. */
function against<Command>(
  project: (result: unknown, command: Command) => unknown,
  normalize: (input: unknown) => Command | null,
  input: JsonRecord,
): Contract {
  // The command is normalized once, while the subjects table is being built. A refused sample
  // command therefore fails the whole file at load time, and every round of the fuzz loop compares
  // its result with the same command.
  const command = normalize(input);
  if (!command) throw new Error("the sample command is refused");
  return (result) => project(result, command);
}

/**
 * The route's input carries a kind that is left out here; the remaining fields are the sample for
 * the migration contract.
 */
const { kind: _, ...migration } = sampleOf("authorizeMigration").input;
/**
 * Serves twice: as a subject of its own and as the command against which the negotiation reply is
 * checked. The reply sample repeats its store, its discuss_sn N1 and its action, so these have to
 * be changed together.
 */
const requote = {
  storeId: STORE,
  action: "prepare",
  data: {
    discuss_sn: "N1", action: "requote", prices: [{ sku_code: "A", cost: "12.50", currency: "CNY" }], reason: "成本上涨",
    files: [{ file_name: "a.png", object_key: "k/a.png", type: 1, url: "https://img.example.com/a.png" }],
  },
};
const sourcePrices = {
  storeId: STORE,
  action: "source_prices",
  data: {
    items: [{
      sku_code: "A", source_snapshot_id: "s1", source_price: "9.90", source_currency: "CNY", evidence_basis: "offer_page",
      source_url: "https://detail.1688.com/offer/1.html", source_market: "CN", captured_at: "2026-01-01", time_verified: true,
      unit: "件", match_status: "exact",
    }],
  },
};
/**
 * Adds the source publication and the confirmed republication to the store write sample, so that
 * mutations also reach into these nested records.
 */
const beginWithSource = { ...sampleOf("authorizeStoreWrite").input, sourcePublication, confirmedRepublication };
const review = { action: "review", storeId: STORE, confirmed: true, fingerprint: HASH, reason: "已在平台逐项核对过一次" };

/**
 * Predicts that an accepted source publication comes out with its part ids sorted. The list is
 * copied before sorting because sort works in place and would otherwise alter the record under
 * test.
 */
const sortedParts = (value: JsonRecord): JsonRecord => {
  const source = value.sourcePublication as typeof sourcePublication | undefined;
  return source ? { ...value, sourcePublication: { ...source, partIds: [...source.partIds].sort() } } : value;
};
/**
 * Predicts the default prefix S for allocate_supplier_code. The default stands before the spread,
 * so a prefix that the payload brings itself wins.
 */
const withPrefix = (value: JsonRecord): JsonRecord =>
  value.operation === "allocate_supplier_code"
    ? { ...value, payload: { supplier_code_prefix: "S", ...(value.payload as JsonRecord) } }
    : value;

const subjects: Subject[] = [
  ...SHEIN_OPERATIONS.map((operation) => ({
    name: operation,
    sample: commandFor(operation),
    contract: normalizeSheinCommand,
    // Both predictions run for every operation; each returns the record untouched when it has no
    // source publication or is a different operation.
    tidy: (value: JsonRecord) => withPrefix(sortedParts(value)),
  })),
  {
    name: "confirmed republication",
    sample: { ...commandFor("publish_or_edit"), sourcePublication, confirmedRepublication },
    contract: normalizeSheinCommand,
    tidy: sortedParts,
  },
  {
    name: "migration",
    sample: migration,
    contract: normalizeSheinStoreMigration,
    // The migration contract is expected to trim the display name, and to trim the site code and
    // put it in capitals.
    tidy: (value) => ({
      ...value,
      displayName: String(value.displayName).trim(),
      siteCode: String(value.siteCode).trim().toUpperCase(),
    }),
  },
  { name: "migration result", sample: sampleOf("authorizeMigration").result, contract: normalizeSheinStoreMigrationResult },
  { name: "unbind", sample: sampleOf("authorizeStoreUnbind").input, contract: normalizeSheinStoreUnbind, tidy: trimmed },
  { name: "unbind result", sample: sampleOf("authorizeStoreUnbind").result, contract: normalizeSheinStoreUnbindResult },
  { name: "authorization", sample: sampleOf("authorizeOAuthAuthorization").input, contract: normalizeSheinOAuthAuthorization },
  { name: "authorization result", sample: sampleOf("authorizeOAuthAuthorization").result, contract: normalizeSheinOAuthAuthorizationResult },
  { name: "exchange", sample: sampleOf("authorizeOAuthExchange").input, contract: normalizeSheinOAuthExchange },
  { name: "exchange result", sample: sampleOf("authorizeOAuthExchange").result, contract: normalizeSheinOAuthExchangeResult },
  { name: "image upload", sample: sampleOf("authorizeImageUpload").input, contract: normalizeSheinImageUpload },
  { name: "bindings", sample: sampleOf("authorizeStoreBindings").input, contract: normalizeBindingsInput },
  {
    name: "bindings result",
    sample: sampleOf("authorizeStoreBindings").result,
    contract: normalizeBindingsResult,
    // Unknown keys are dropped and a missing business mode becomes null.
    tidy: ({ stores }) => ({
      stores: (stores as JsonRecord[]).map(({ externalStoreId, displayName, siteCode, status, configured, businessMode }) => ({
        externalStoreId, displayName, siteCode, status, configured, businessMode: businessMode ?? null,
      })),
    }),
  },
  { name: "write guard", sample: beginWithSource, contract: normalizeStoreWriteInput, tidy: sortedParts },
  { name: "write review", sample: review, contract: normalizeStoreWriteInput, tidy: (value) => ({ ...value, reason: String(value.reason).trim() }) },
  {
    name: "write guard result",
    sample: {
      storeId: STORE, ownedByCurrentDevice: false, ownerOnline: true, ownerDeviceName: "PC", pendingCount: 2, reviewRequired: true, reviewFingerprint: HASH,
    },
    contract: against(normalizeStoreWriteResult, normalizeStoreWriteInput, { action: "inspect", storeId: STORE }),
  },
  { name: "requote", sample: requote, contract: normalizeNegotiationInput },
  { name: "source prices", sample: sourcePrices, contract: normalizeNegotiationInput },
  {
    name: "negotiation reply",
    sample: {
      store_id: STORE, version: 1, plan_id: REQUEST_ID, discuss_sn: "N1", action: "requote", fingerprint: HASH, expires_at: "", summary: { rows: [1] },
    },
    contract: against(normalizeNegotiationResult, normalizeNegotiationInput, requote),
  },
  {
    name: "review lookup",
    sample: sampleOf("authorizePublishReview").input,
    contract: normalizePublishReviewInput,
    // Lowercasing the JSON text also hits the keys, so expectedDataId gets its capitals back
    // afterwards. Another key with capitals in this record would need the same treatment.
    tidy: (value) => JSON.parse(JSON.stringify(value).toLowerCase().replace("expecteddataid", "expectedDataId")) as JsonRecord,
  },
  {
    name: "review result",
    sample: sampleOf("authorizePublishReview").result,
    contract: against(normalizePublishReviewResult, normalizePublishReviewInput, sampleOf("authorizePublishReview").input),
  },
];

/** A small generator with a seed, so that a failure can be repeated. */
function createRandom(seed: number): (bound: number) => number {
  // The state is kept as an unsigned 32-bit integer: Math.imul multiplies modulo 2^32 and the
  // shift by zero removes the sign. Dividing by 2^32 gives a fraction below 1, so the result runs
  // from 0 to bound - 1. From state 0, the next state is 1,013,904,223, about 0.236 of the range,
  // and a bound of 5 returns 1.
  let state = seed;
  return (bound) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * bound);
  };
}

/**
 * Values at the borders of common checks: 2 ** 53 is one above the largest safe integer, and the
 * arrays nested 5,000 deep strain recursive code. JSON.parse is used for the __proto__ entry
 * because it creates an own property of that name, whereas an object literal would set the
 * prototype instead.
 */
const hostileValues: readonly unknown[] = [
  null, true, false, 0, 1, -1, 2, 1.5, 2 ** 53, "", " ", "x", "X", " x ", "0", "1", "a\nb", "\u0000", "😀", "__proto__", "constructor",
  "x".repeat(5_000), [], {}, [[]], [null], { x: 1 }, JSON.parse('{"__proto__":{"polluted":true}}'),
  JSON.parse("[".repeat(5_000) + "]".repeat(5_000)),
];
/**
 * Names that exist on every plain object, names that are unknown to a record, and storeId, which
 * may overwrite a field that is already there.
 */
const hostileKeys = ["__proto__", "constructor", "toString", "extra", "storeId", "accessToken", " "];

/** Changes one value anywhere in the record. */
function mutate(record: JsonRecord, random: (bound: number) => number): void {
  // Lists each property in the tree together with the object or array that holds it, so that one
  // draw can pick a place at any level. Array entries appear under their index as a string.
  const places: [holder: Record<string, unknown>, key: string][] = [];
  const collect = (holder: Record<string, unknown>, depth = 0) => {
    for (const key of Object.keys(holder)) {
      places.push([holder, key]);
      const value = holder[key];
      // The depth limit matters for a second mutation, when the first may have inserted the array
      // that is nested 5,000 deep.
      if (typeof value === "object" && value !== null && depth < 10) collect(value as Record<string, unknown>, depth + 1);
    }
  };
  collect(record);
  // An empty record has no places; the draw then finds nothing and the change falls on the record
  // itself under the key extra.
  const [holder, key] = places[random(places.length)] ?? [record, "extra"];
  const value = holder[key];
  // Defines the property instead of assigning it, because an assignment to __proto__ would change
  // the prototype and leave no own key for the contract to see.
  const setOwn = (name: string, entry: unknown) =>
    Object.defineProperty(holder, name, { value: entry, enumerable: true, configurable: true, writable: true });
  // Cases 0 to 2 have one chance in five each; the draws 3 and 4 both reach the default, which
  // replaces the value outright.
  switch (random(5)) {
    case 0:
      // Splicing closes the gap, whereas delete would leave a hole in the array.
      if (Array.isArray(holder)) holder.splice(Number(key), 1);
      else delete holder[key];
      break;
    case 1:
      // Pushing the chosen entry once more creates a duplicate, which tests lists whose entries
      // must be distinct.
      if (Array.isArray(holder)) holder.push(value);
      else setOwn(hostileKeys[random(hostileKeys.length)] ?? "", hostileValues[random(hostileValues.length)]);
      break;
    case 2:
      // Small changes that keep the type, such as other capitals or one extra character; numbers
      // may instead turn into their own text, such as 2 into "2".
      if (typeof value === "string") setOwn(key, random(2) ? value.toUpperCase() : `${value}${["0", " ", "\t", "é"][random(4)]}`);
      else if (typeof value === "number") setOwn(key, random(2) ? value + 1 : String(value));
      else setOwn(key, hostileValues[random(hostileValues.length)]);
      break;
    default:
      setOwn(key, hostileValues[random(hostileValues.length)]);
  }
}

/**
 * The JSON round trip drops undefined fields and prototypes, so the comparison sees only what
 * would be sent on.
 */
const asJson = (value: unknown) => JSON.parse(JSON.stringify(value)) as JsonRecord;

describe("every contract", () => {
  test("knows the 47 operations, and the samples cover them", () => {
    expect(SHEIN_OPERATIONS).toHaveLength(47);
    // Comparing both sorted lists finds an operation without a payload as well as a payload
    // without an operation, which the count alone would miss.
    expect(Object.keys(payloads).sort()).toEqual([...SHEIN_OPERATIONS].sort());
  });

  test.each(subjects)("$name: a changed record passes equal, or is refused", ({ name, sample, contract, tidy = (value) => value }) => {
    expect(asJson(contract(sample))).toEqual(tidy(sample));
    // The seed depends on the name only: "unbind" gives 6 * 7,919 + 117 = 47,631. Renaming a
    // subject therefore changes its sequence of mutations.
    const random = createRandom(name.length * 7_919 + name.charCodeAt(0));
    let refused = 0;
    for (let round = 0; round < 1_500; round += 1) {
      const changed = structuredClone(sample);
      mutate(changed, random);
      // About one record in four is changed twice, which reaches combinations such as a hostile
      // value altered again.
      if (random(4) === 0) mutate(changed, random);
      const accepted = contract(changed);
      if (accepted === null) {
        refused += 1;
        continue;
      }
      const output = asJson(accepted);
      // tidy is applied to the changed record and not to the sample, so a mutation that the
      // contract lets through must show up in the output unaltered.
      expect(output).toEqual(tidy(changed));
      // Every record is checked again at the next hop.
      expect(asJson(contract(output))).toEqual(output);
    }
    // A contract that accepts everything could satisfy the loop, so at least one refusal is
    // required.
    expect(refused).toBeGreaterThan(0);
    // A fresh object shows whether a contract merged the hostile __proto__ entry into the
    // prototype that all plain objects share.
    expect({}).not.toHaveProperty("polluted");
  });
});
