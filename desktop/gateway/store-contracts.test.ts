/*
 * Checks that store records, commands and authorization addresses are accepted only in their exact
 * form. The normalize functions take an unknown value and give back a tidied record, or null if
 * something in it is wrong; the address checks answer with a boolean or a rejection. Most cases
 * start from a valid sample and change one thing, so a refusal points to that change.
 */
import { expect, test } from "vitest";

import { normalizeBindingsInput, normalizeBindingsResult } from "./member/cloud-store-bindings";
import type { JsonRecord } from "../../contracts/checks/contract-values";
import { copySheinAuthorizationUrl } from "./member/shein-authorization-clipboard";
import { MAX_IMAGE_BYTES, normalizeSheinImageUpload } from "./operations/shein-image-upload";
import { isFixedAuthorizationUrl } from "./member/shein-oauth";
import { normalizeSheinStoreMigration } from "./member/shein-store-migration";
import { normalizeSheinStoreUnbind } from "./member/shein-store-unbind";
import { normalizeStoreWriteInput, normalizeStoreWriteResult, type StoreWriteCommand } from "./member/store-write-command";
import { authorizationUrl, confirmedRepublication, HASH, NONCE, REQUEST_ID, sourcePublication, STORE } from "./test-samples";

const url = authorizationUrl(NONCE);

// An upper-case host and the default port 443 name the same address and pass. Refused are another
// port, http, a user name, a longer path, a query before the #, an extra parameter, and a state
// given twice even with the same value. Without %3D%3D the callback is base64 with its padding cut
// off; the address after it encodes port 17892 instead of 17891.
test.each([
  [url, true],
  [url.replace("https://openapi", "https://OPENAPI"), true],
  [url.replace(".com/", ".com:443/"), true],
  [url.replace(".com/", ".com:8443/"), false],
  [url.replace("https:", "http:"), false],
  [url.replace("https://", "https://me@"), false],
  [url.replace("/#/", "/x#/"), false],
  [url.replace("/#/", "/?a=1#/"), false],
  [`${url}&lang=zh`, false],
  [`${url}&state=${NONCE}`, false],
  [url.replace("%3D%3D", ""), false],
  [authorizationUrl(NONCE, { redirectUrl: Buffer.from("http://127.0.0.1:17892/api/shein/auth/callback").toString("base64") }), false],
  ["no address", false],
])("authorization address %s: %s", (value, accepted) => {
  expect(isFixedAuthorizationUrl(value, NONCE)).toBe(accepted);
  // The same address fails against another nonce. replace changes only the first A, so the two
  // nonces differ in one character.
  expect(isFixedAuthorizationUrl(value, NONCE.replace("A", "B"))).toBe(false);
});

test("only a checked address reaches the clipboard", async () => {
  const written: string[] = [];
  const clipboard = { writeText: (text: string) => void written.push(text) };
  await expect(copySheinAuthorizationUrl(clipboard, url)).resolves.toBe(true);
  // The state in the third value has 42 characters instead of 43. The last value is a correct
  // address before 4,096 spaces; a URL parser would drop them, so parsing alone would not refuse
  // it.
  for (const value of [undefined, "x", authorizationUrl(NONCE.slice(1)), url + " ".repeat(4_096)]) {
    await expect(copySheinAuthorizationUrl(clipboard, value)).rejects.toThrow("Invalid SHEIN authorization URL.");
  }
  expect(written).toEqual([url]);
  // A clipboard that fails leads to the same sentence, so its own error text does not reach the
  // caller.
  const refusing = { writeText: () => Promise.reject(new Error("no display")) };
  await expect(copySheinAuthorizationUrl(refusing, url)).rejects.toThrow("Invalid SHEIN authorization URL.");
});

test("migration tidies the names, keeps the credentials and bounds both", () => {
  const migration = { externalStoreId: STORE, displayName: " 春日店 ", siteCode: " mx ", openKeyId: " k ", secretKey: " s " };
  // Only the name and the site code are trimmed, and the site code is put in upper case. The
  // credentials come back with their spaces.
  expect(normalizeSheinStoreMigration(migration)).toEqual({ ...migration, displayName: "春日店", siteCode: "MX" });
  const broken = [{ siteCode: "m" }, { displayName: "x".repeat(256) }, { openKeyId: "k".repeat(513) }, { secretKey: " " }, { externalStoreId: 71 }];
  for (const change of broken) expect(normalizeSheinStoreMigration({ ...migration, ...change })).toBeNull();
});

test("an unbind needs a reason", () => {
  expect(normalizeSheinStoreUnbind({ storeId: ` ${STORE} `, reason: " 停用 " })).toEqual({ storeId: STORE, reason: "停用" });
  for (const reason of [undefined, " ", "x".repeat(501)]) expect(normalizeSheinStoreUnbind({ storeId: STORE, reason })).toBeNull();
});

test("one bad row refuses the whole list of bindings", () => {
  const pushed = { externalStoreId: STORE, businessMode: "FULL_MANAGED", siteCode: "US" };
  expect(normalizeBindingsInput({ stores: [] })).toEqual({ stores: [] });
  expect(normalizeBindingsInput({ stores: [pushed, { ...pushed, siteCode: "UK" }] })).toBeNull();
  expect(normalizeBindingsInput({ stores: Array.from({ length: 201 }, () => pushed) })).toBeNull();

  const listed = { externalStoreId: STORE, displayName: "店", siteCode: "US", status: "disabled", configured: true };
  // Unknown fields are dropped, here owner and total, and a missing businessMode comes back as
  // null. The same store listed twice refuses the whole answer.
  expect(normalizeBindingsResult({ stores: [{ ...listed, owner: "x" }], total: 1 })).toEqual({ stores: [{ ...listed, businessMode: null }] });
  expect(normalizeBindingsResult({ stores: [listed, listed] })).toBeNull();
  expect(normalizeBindingsResult({ stores: [{ ...listed, status: "unbound" }] })).toBeNull();
});

test("a picture is what its own bytes say, and no larger than the limit", () => {
  // The start of a JPEG followed by zeros, up to an exact size. With 4 bytes the text is /9j/AA==,
  // which the refused cases below alter.
  const jpeg = (bytes: number) => Buffer.concat([Buffer.from([0xff, 0xd8, 0xff]), Buffer.alloc(bytes - 3)]).toString("base64");
  const upload = { storeId: STORE, imageType: 2, contentType: "image/jpeg", dataBase64: jpeg(4) };
  expect(normalizeSheinImageUpload(upload)).toEqual(upload);
  expect(normalizeSheinImageUpload({ ...upload, dataBase64: jpeg(MAX_IMAGE_BYTES) })).not.toBeNull();
  // AB== decodes to the same byte as AA==, as only unused bits differ, but it is not the canonical
  // text. The underscore belongs to base64url, and a line break at the end is refused too.
  const refused = [
    { contentType: "image/webp" },
    { dataBase64: jpeg(MAX_IMAGE_BYTES + 1) },
    { dataBase64: upload.dataBase64.replace("==", "") },
    { dataBase64: `${upload.dataBase64}\n` },
    { dataBase64: upload.dataBase64.replace("AA==", "AB==") },
    { dataBase64: upload.dataBase64.replaceAll("/", "_") },
    { dataBase64: "" },
  ];
  for (const change of refused) expect(normalizeSheinImageUpload({ ...upload, ...change })).toBeNull();
});

const begin = { action: "begin", storeId: STORE, requestId: REQUEST_ID, fingerprint: HASH };
const complete = { ...begin, action: "complete", outcome: "unknown", spuName: "" };
const review = { action: "review", storeId: STORE, confirmed: true, fingerprint: HASH, reason: "x".repeat(10) };

// toString is a name that plain objects inherit, so a bare lookup by action would find something.
// The reason is measured twice: 9 letters within spaces are too few after trimming, and 10 letters
// with 491 spaces make 501 characters, too many before it. A request id may be in upper case, a
// fingerprint may not. confirmedRepublication needs a sourcePublication beside it.
test.each<[JsonRecord, boolean]>([
  [{ action: "acquire", storeId: STORE }, true],
  [{ action: "inspect", storeId: STORE, requestId: REQUEST_ID }, false],
  [{ action: "toString", storeId: STORE }, false],
  [{ ...review, reason: `  ${"x".repeat(9)}  ` }, false],
  [{ ...review, reason: `${"x".repeat(10)}${" ".repeat(491)}` }, false],
  [complete, true],
  [{ ...complete, outcome: "confirmed" }, false],
  [{ ...complete, outcome: "confirmed", spuName: "p1" }, true],
  [{ ...complete, sourcePublication }, false],
  [{ ...begin, requestId: REQUEST_ID.toUpperCase() }, true],
  [{ ...begin, fingerprint: HASH.toUpperCase() }, false],
  [{ ...begin, confirmedRepublication }, false],
  [{ ...begin, sourcePublication, confirmedRepublication }, true],
  [{ ...begin, sourcePublication: { ...sourcePublication, roundId: REQUEST_ID }, confirmedRepublication }, false],
])("write guard command %j: %s", (command, accepted) => {
  expect(normalizeStoreWriteInput(command) !== null).toBe(accepted);
});

test("a write guard answer belongs to its command and says yes", () => {
  const discard = { action: "discard", storeId: STORE, requestId: REQUEST_ID, confirmed: true } as StoreWriteCommand;
  const answer = { storeId: STORE, requestId: REQUEST_ID, discarded: true, originalRequestRetained: true };
  expect(normalizeStoreWriteResult(answer, discard)).toEqual(answer);
  // The answer must repeat the request id letter for letter, although a command may give it in
  // upper case. An extra field refuses the answer as well.
  const changes = [{ requestId: REQUEST_ID.toUpperCase() }, { storeId: "71" }, { discarded: false }, { note: "" }];
  for (const change of changes) expect(normalizeStoreWriteResult({ ...answer, ...change }, discard)).toBeNull();
});
