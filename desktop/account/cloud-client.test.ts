/*
 * Checks the cloud client and its configuration against a scripted fetch, without a network. The
 * client helper feeds answers in order and notes each wait instead of sleeping, so a test can
 * compare the outcome with what was sent, how often and after which pauses. The cases cover
 * canonical addresses, error codes, reply limits, time-outs, repeats of reads, single sends of
 * writes, the command queue and the remaining member operations.
 */
import { describe, expect, it, vi } from "vitest";
import { createCloudClient } from "./cloud-client";
import { CloudClientError } from "./cloud-client-error";
import { loadCloudConfig, normalizeCloudConfig } from "./cloud-config";

const BASE = "https://member.test/base/";
const TOKEN = "access.token-1";
const MEMBER = "6f9619ff-8b86-4d01-b42d-00cf4fc964ff";

/**
 * An Error is thrown by fetch, as a lost connection would be; a string body is sent as it stands,
 * so a reply can be something other than JSON.
 */
type Answer = { status?: number; body?: unknown; headers?: Record<string, string> } | Error;

const success = (data: unknown): Answer => ({ body: { ok: true, data } });
const failure = (status: number, code: string, headers?: Record<string, string>): Answer => ({
  status,
  body: { ok: false, error: { code, message: "server words" } },
  ...(headers && { headers }),
});

/** A client whose service gives the answers in order, the last one again and again. */
function client(...answers: Answer[]) {
  const sent: { url: string; init: RequestInit; body: unknown }[] = [];
  const waits: number[] = [];
  const fetchImpl = vi.fn(async (url: string, init: RequestInit) => {
    // sent still counts only the earlier requests here, so two answers are used in the order 0, 1,
    // 1, 1.
    const answer = answers[Math.min(sent.length, answers.length - 1)]!;
    sent.push({ url, init, body: init.body === undefined ? undefined : JSON.parse(String(init.body)) });
    // Thrown after the request is recorded, so a broken connection still counts as sent.
    if (answer instanceof Error) throw answer;
    const text = typeof answer.body === "string" ? answer.body : JSON.stringify(answer.body);
    return new Response(text, { status: answer.status ?? 200, headers: answer.headers ?? {} });
  });
  const api = createCloudClient({
    config: { apiBaseUrl: BASE, requestTimeoutMs: 25_000 },
    fetchImpl,
    // Waits are noted and end at once; [300, 900] means two pauses, before a second and a third
    // send.
    sleepImpl: async (milliseconds) => void waits.push(milliseconds),
  });
  // more is spread last and can replace the store ID or add a requestId; execution carries the
  // deadline, signal and beforeDispatch.
  const run = (operation: string, payload: object = {}, more: object = {}, execution = {}) =>
    api.executeSheinCommand({ accessToken: TOKEN, command: { storeId: "7100001", operation, payload, ...more } }, execution);
  return { ...api, sent, waits, run };
}

const login = { username: " demo ", password: " pass ", deviceName: "PC", appVersion: "1.2.3" };
const shelfWrite = (api: ReturnType<typeof client>) => api.run("modify_skc_shelf", { a: 1 }, { requestId: MEMBER });

describe("configuration", () => {
  // Returns a function, because toThrow has to make the call itself to catch the error.
  const config = (apiBaseUrl: unknown, requestTimeoutMs: unknown = 25_000) => () => normalizeCloudConfig({ apiBaseUrl, requestTimeoutMs });

  it.each([
    ["https://member.test", "https://member.test/"],
    [" https://member.test/base// ", "https://member.test/base/"],
  ])("gives %j its canonical form", (value, url) => {
    expect(config(value, "25000")()).toEqual({ apiBaseUrl: url, requestTimeoutMs: 25_000 });
  });

  // A blank address counts as not configured, the other rows as invalid. 999 is refused as too
  // short and 2,500.5 because it is no whole number; a time-out of null is not replaced by a
  // default.
  it.each<[string, unknown, unknown, string]>([
    ["blank", " ", 25_000, "授权服务尚未配置"],
    ["not encrypted", "http://member.test", 25_000, "授权配置无效"],
    ["with a user name", "https://a@member.test", 25_000, "授权配置无效"],
    ["with a query", "https://member.test/?a=1", 25_000, "授权配置无效"],
    ["time-out too short", BASE, 999, "授权配置无效"],
    ["time-out with a fraction", BASE, 2_500.5, "授权配置无效"],
    ["time-out missing", BASE, null, "授权配置无效"],
  ])("refuses: %s", (_name, url, timeout, message) => {
    expect(config(url, timeout)).toThrow(message);
  });

  it("reads the shipped file, and says so when there is none", () => {
    // Reads the real cloud-service.json beside this test, so a new time-out there has to be
    // entered here too.
    expect(loadCloudConfig({ configPath: `${import.meta.dirname}/cloud-service.json` }).requestTimeoutMs).toBe(25_000);
    expect(() => loadCloudConfig({ configPath: "/nowhere.json" })).toThrow("授权服务尚未配置");
  });
});

describe("requests", () => {
  // The user name loses its outer blanks but the password keeps them, since a blank can be part of
  // a password.
  it("go below the base URL with the bearer, and with no redirect", async () => {
    const api = client(success({}));
    await api.login(login);
    await api.changePassword({ accessToken: TOKEN, currentPassword: "a", nextPassword: "b", appVersion: "1" });
    expect(api.sent[0]).toMatchObject({
      url: `${BASE}api/v1/plugin/login`,
      body: { username: "demo", password: " pass ", deviceName: "PC", pluginVersion: "1.2.3" },
      init: { method: "POST", redirect: "error", headers: { Accept: "application/json", "Content-Type": "application/json" } },
    });
    expect(api.sent[0]?.init.headers).not.toHaveProperty("Authorization");
    expect(api.sent[1]?.init.headers).toHaveProperty("Authorization", `Bearer ${TOKEN}`);
  });

  // A cloud code is believed only if its status fits: CLOUD_SERVICE_UNAVAILABLE stands with 503
  // but becomes SERVICE_UNAVAILABLE with 500. A wait of 30 s is cut to 5,000 ms for RATE_LIMITED,
  // and one of 300 s to 120,000 ms for GATEWAY_RATE_LIMITED. A date in retry-after gives 0, and so
  // does a number of seconds on a 503.
  it.each<[string, Answer, object]>([
    ["known code", failure(401, "INVALID_CREDENTIALS"), { code: "INVALID_CREDENTIALS", message: "账号或密码错误", statusCode: 401, retryable: false }],
    ["unknown code, no access", failure(403, "SOMETHING"), { code: "AUTHORIZATION_INVALID", retryable: false }],
    ["unavailable for good", failure(400, "SERVICE_UNAVAILABLE"), { code: "RESPONSE_INVALID", statusCode: 400, retryable: false }],
    ["cloud code with its status", failure(503, "CLOUD_SERVICE_UNAVAILABLE"), { code: "CLOUD_SERVICE_UNAVAILABLE", retryable: false }],
    ["cloud code with another status", failure(500, "CLOUD_SERVICE_UNAVAILABLE"), { code: "SERVICE_UNAVAILABLE", retryable: true }],
    ["key of the prototype as code", failure(400, "constructor"), { code: "RESPONSE_INVALID" }],
    ["list as data", success([]), { code: "RESPONSE_INVALID", statusCode: 200 }],
    ["no JSON", { body: "<html>" }, { code: "RESPONSE_INVALID", statusCode: 200 }],
    ["broken connection", new Error("ECONNRESET 10.0.0.1"), { code: "SERVICE_UNAVAILABLE", statusCode: 503, retryable: true, message: "授权服务暂时不可用，请稍后重试" }],
    ["wait, capped", failure(429, "RATE_LIMITED", { "retry-after": "30" }), { retryAfterMs: 5_000 }],
    ["long wait of the service", failure(429, "GATEWAY_RATE_LIMITED", { "retry-after": "300" }), { retryAfterMs: 120_000 }],
    ["wait as a date", failure(429, "RATE_LIMITED", { "retry-after": "Fri, 25 Dec 2026 00:00:00 GMT" }), { retryAfterMs: 0 }],
    ["wait without a limit", failure(503, "SERVICE_UNAVAILABLE", { "retry-after": "3" }), { retryAfterMs: 0 }],
  ])("fail with a sentence of ours: %s", async (_name, answer, expected) => {
    const error = await client(answer).login(login).catch((thrown: unknown) => thrown);
    expect(error).toMatchObject({ name: "CloudClientError", ...expected });
    // Neither the service's text nor an address from a network error may reach the member through
    // the message.
    expect(String(error)).not.toMatch(/server words|10\.0\.0\.1/);
  });

  it("give up a reply beyond its limit, announced or not", async () => {
    const command = { operation: "get_settings", payload: {}, expectedDataId: MEMBER };
    // updatedAt alone fills 1,048,576 characters, so the envelope around it takes the body beyond
    // that size.
    const data = { schemaVersion: 1, revision: 1, settings: null, updatedAt: "x".repeat(1_048_576) };
    await expect(client(success(data)).executeAccountCloud({ accessToken: TOKEN, command })).rejects.toMatchObject({ code: "RESPONSE_INVALID" });
    // This body is short; its header announces one byte more than 1,048,576.
    const announced = { body: { ok: true, data: { ...data, updatedAt: "" } }, headers: { "content-length": "1048577" } };
    await expect(client(announced).executeAccountCloud({ accessToken: TOKEN, command })).rejects.toMatchObject({ code: "RESPONSE_INVALID" });
  });

  it("end after the configured time", async () => {
    vi.useFakeTimers();
    try {
      // Does not answer by itself and rejects only on abort, so the call ends only if the client
      // aborts its signal after the 1,000 ms.
      const hanging = (_url: string, init: RequestInit) =>
        new Promise<Response>((_resolve, reject) => init.signal?.addEventListener("abort", () => reject(new Error("aborted"))));
      const api = createCloudClient({ config: { apiBaseUrl: BASE, requestTimeoutMs: 1_000 }, fetchImpl: hanging });
      // The expectation is attached before the clock moves; otherwise the rejection would occur
      // with no handler and be reported as unhandled.
      const outcome = expect(api.login(login)).rejects.toMatchObject({ code: "SERVICE_UNAVAILABLE" });
      await vi.advanceTimersByTimeAsync(1_000);
      await outcome;
    } finally {
      vi.useRealTimers();
    }
  });
});

describe("SHEIN commands", () => {
  const busy = failure(503, "SERVICE_UNAVAILABLE");
  const limited = (seconds?: number) => failure(429, "RATE_LIMITED", seconds ? { "retry-after": String(seconds) } : undefined);

  it("send a read with its payload alone", async () => {
    const api = client(success({ sites: [] }));
    expect(await api.run("query_site_list")).toEqual({ sites: [] });
    expect(api.sent[0]).toMatchObject({ url: `${BASE}api/v1/plugin/shein/stores/7100001/operations/query_site_list`, body: { payload: {} } });
  });

  // The third column lists the expected pauses, and one more request than pauses must have been
  // sent: a connection that keeps failing gives 300 and 900 ms, three sends and then the error. A
  // limit uses the wait of the service, 2 s as 2,000 ms, or else 1,000 and 2,000. A cool-down, a
  // lost authorization and another store's answer, here supplier 9 for store 7100001, end the read
  // at once.
  it.each<[string, Answer[], number[], object | undefined]>([
    ["transient failures", [busy, busy, success({})], [300, 900], undefined],
    ["connection that never comes", [new Error("x")], [300, 900], { code: "SERVICE_UNAVAILABLE", retryable: true }],
    ["limit with a wait", [limited(2), success({})], [2_000], undefined],
    ["limit without a wait", [limited()], [1_000, 2_000], { code: "SHEIN_RATE_LIMITED", message: "SHEIN 请求过于频繁，请稍后重试" }],
    ["cool-down of the service", [failure(429, "GATEWAY_RATE_LIMITED", { "retry-after": "90" })], [], { code: "GATEWAY_RATE_LIMITED", retryAfterMs: 90_000 }],
    ["lost authorization", [failure(409, "STORE_REAUTHORIZATION_REQUIRED")], [], { code: "STORE_REAUTHORIZATION_REQUIRED", statusCode: 409 }],
    ["another store's answer", [success({ storeInfo: { supplierId: 9 } })], [], { code: "STORE_ID_MISMATCH" }],
  ])("repeat a read only where a repeat helps: %s", async (_name, answers, waits, error) => {
    const api = client(...answers);
    await (error ? expect(api.run("query_store_info")).rejects.toMatchObject(error) : api.run("query_store_info"));
    expect(api.waits).toEqual(waits);
    expect(api.sent).toHaveLength(waits.length + 1);
  });

  // A write may have taken effect although its answer was lost, so a second send could carry it
  // out twice. A limit without a wait tells the caller 60,000 ms, and one of 3 s tells 3,000 ms.
  it.each<[string, Answer, object]>([
    ["service busy", busy, { code: "SERVICE_UNAVAILABLE" }],
    ["broken connection", new Error("x"), { code: "SERVICE_UNAVAILABLE" }],
    ["limit", limited(), { code: "RATE_LIMITED", retryAfterMs: 60_000, message: "提交请求暂时受限，请稍后重新检查" }],
    ["limit with a wait", limited(3), { code: "RATE_LIMITED", retryAfterMs: 3_000 }],
    ["outcome unknown", failure(409, "UPSTREAM_OUTCOME_UNKNOWN"), { code: "UPSTREAM_OUTCOME_UNKNOWN", retryable: false }],
  ])("never repeat a write: %s", async (_name, answer, error) => {
    const api = client(answer);
    await expect(shelfWrite(api)).rejects.toMatchObject(error);
    expect(api.sent).toHaveLength(1);
  });

  it("end when the session refuses them before a send", async () => {
    const api = client(success({}));
    // With 503 and retryable, this error would earn a repeat if it came from the service. Coming
    // from beforeDispatch, the same object must reach the caller, with no pause and no send.
    const refusal = new CloudClientError("SERVICE_UNAVAILABLE", "x", { statusCode: 503, retryable: true });
    await expect(api.run("query_site_list", {}, {}, { beforeDispatch: () => Promise.reject(refusal) })).rejects.toBe(refusal);
    expect([api.waits, api.sent]).toEqual([[], []]);
  });

  it("refuse a malformed command before sending", async () => {
    const api = client(success({}));
    // In turn: a payload key that the operation does not take, an unknown operation, and a store
    // ID with a leading zero.
    const commands = [["query_site_list", { url: "x" }], ["query_nothing", {}], ["query_site_list", {}, { storeId: "0123" }]] as const;
    for (const [operation, payload, more] of commands) {
      await expect(api.run(operation, payload, more)).rejects.toMatchObject({ code: "INVALID_REQUEST" });
    }
    expect(api.sent).toHaveLength(0);
  });

  it("run one at a time, and leave the queue unsent when nobody waits any more", async () => {
    let release = (): void => undefined;
    const held = new Promise<void>((resolve) => (release = resolve));
    const api = client(success({}));
    const abort = new AbortController();
    // Holds the head of the queue until release, so the three behind it are still waiting when the
    // abort comes.
    const first = api.run("query_site_list", {}, {}, { beforeDispatch: () => held });
    // The deadline has already passed, so this one must fail with QUEUE_TIMEOUT, unsent.
    const late = api.run("query_site_list", {}, {}, { deadline: Date.now() - 1 });
    const cancelled = api.run("query_site_list", {}, {}, { signal: abort.signal });
    const last = api.run("query_site_list", {}, {}, { beforeDispatch: async () => "renewed" });
    // Collected before the abort and the release, so each rejection has a handler from the start.
    const outcomes = Promise.allSettled([first, late, cancelled, last]);
    abort.abort();
    expect(api.sent).toHaveLength(0);
    release();
    expect(await outcomes).toMatchObject([
      { status: "fulfilled" },
      { reason: { code: "QUEUE_TIMEOUT", statusCode: 408 } },
      { reason: { code: "REQUEST_CANCELLED", statusCode: 409 } },
      { status: "fulfilled" },
    ]);
    // The token that beforeDispatch returns replaces the one of the command; held resolves with
    // nothing, so the first request keeps its own.
    expect(api.sent.map(({ init }) => (init.headers as Record<string, string>).Authorization)).toEqual([`Bearer ${TOKEN}`, "Bearer renewed"]);
  });
});

describe("operations of the member service", () => {
  const migration = { externalStoreId: "7100001", displayName: "店铺", siteCode: "us", openKeyId: "key", secretKey: "secret-key" };

  it("move a store's credentials without ever returning one", async () => {
    const stored = { externalStoreId: "7100001", displayName: "店铺", siteCode: "US", configured: true };
    const api = client(success(stored), success({ ...stored, secretKey: "secret-key" }));
    expect(await api.migrateSheinStoreCredentials({ accessToken: TOKEN, migration })).toEqual(stored);
    // The site code us goes out as US, the form in which the service sends it back.
    expect(api.sent[0]?.body).toEqual({ ...migration, siteCode: "US" });
    const error = await api.migrateSheinStoreCredentials({ accessToken: TOKEN, migration }).catch((thrown: unknown) => thrown);
    // The second reply carries the secret back, and the whole reply is refused instead of being
    // stripped of it.
    expect(error).toMatchObject({ code: "AUTHORIZATION_INVALID" });
    // JSON covers the error's own fields, and String adds the message, which JSON leaves out.
    expect(JSON.stringify(error) + String(error)).not.toContain("secret-key");
  });

  it("report the known stores before the bound ones are read", async () => {
    const stores = [{ externalStoreId: "7100001", businessMode: "SEMI_MANAGED", siteCode: "US" }];
    const api = client(success({ stores: [] }));
    await api.syncSheinStoreBindings({ accessToken: TOKEN, bindings: { stores: [] } });
    await api.syncSheinStoreBindings({ accessToken: TOKEN, bindings: { stores } });
    // An empty list sends only the GET; one known store sends a POST first and then the GET.
    expect(api.sent.map(({ init }) => init.method)).toEqual(["GET", "POST", "GET"]);
  });

  it("treat a service without store authorization as one to upgrade", async () => {
    const answer = await client(failure(404, "NOT_FOUND")).getSheinOAuthCapabilities({ accessToken: TOKEN });
    // The 404 becomes an ordinary answer in which nothing is configured, so the caller gets a
    // reason instead of an error.
    expect(answer).toMatchObject({ reason: "server_upgrade_required", applications: { FULL_MANAGED: { configured: false } } });
    const three = { SEMI_MANAGED: { configured: "yes" }, SELF_OPERATED: { configured: true }, FULL_MANAGED: { configured: true } };
    const wrong = client(success({ schemaVersion: 1, applications: three }));
    await expect(wrong.getSheinOAuthCapabilities({ accessToken: TOKEN })).rejects.toMatchObject({ code: "INVALID_REQUEST" });
  });

  it("send the account cloud's reads as a query, and nothing for a caller that left", async () => {
    const api = client(success({ events: [], nextCursor: "0", hasMore: false }));
    const command = { operation: "get_publish_records", payload: { cursor: "0", limit: 50 }, expectedDataId: MEMBER };
    const abort = new AbortController();
    // The caller leaves while the token is being fetched: a token is still returned, yet the
    // client has to look at the signal again before it sends.
    const beforeDispatch = async () => {
      abort.abort();
      return TOKEN;
    };
    await expect(
      api.executeAccountCloud({ accessToken: TOKEN, command }, { signal: abort.signal, beforeDispatch }),
    ).rejects.toMatchObject({ code: "REQUEST_CANCELLED" });
    expect(api.sent).toHaveLength(0);
    await api.executeAccountCloud({ accessToken: TOKEN, command });
    // The cancelled command left no entry, so the first one belongs to this call.
    expect(api.sent[0]?.url).toBe(`${BASE}api/v1/plugin/cloud/publish-records?cursor=0&limit=50`);
  });

  it("mark the exchange of a store authorization, and no other request", async () => {
    const api = client(success({ externalStoreId: "7100001", displayName: "店", siteCode: "US", configured: true, businessMode: "SEMI_MANAGED" }));
    await api.exchangeSheinOAuth({ accessToken: TOKEN, exchange: { state: "s".repeat(43), tempToken: "t" } });
    // Only the request headers matter here, so a rejection caused by the reply is ignored.
    await api.createSheinOAuthAuthorization({ accessToken: TOKEN, businessMode: "SEMI_MANAGED" }).catch(() => undefined);
    expect(api.sent.map(({ init }) => "x-corvel-store-experience" in (init.headers as object))).toEqual([true, false]);
  });

  it("believe a code of their own table only with its status", async () => {
    const command = { expectedDataId: MEMBER, action: "receipt", data: { id: MEMBER } };
    const stale = client(failure(409, "PUBLISH_REVIEW_STALE")).publishReview({ accessToken: TOKEN, command });
    await expect(stale).rejects.toMatchObject({ code: "PUBLISH_REVIEW_STALE" });
    const odd = client(failure(500, "PUBLISH_REVIEW_STALE")).publishReview({ accessToken: TOKEN, command });
    // With 500 the code is not believed, and the error shows 502 rather than the status received.
    await expect(odd).rejects.toMatchObject({ code: "RESPONSE_INVALID", statusCode: 502 });
  });
});
