/*
 * Drives a real gateway broker over loopback HTTP, with mocks in place of the executors behind its
 * routes. A fresh broker starts before each test and stops after it, and the helpers read the
 * current endpoint when they are called. Route samples feed the common tests, which cover the good
 * path and the refusals, while later tests take up concurrency, failed executors, answer
 * contracts, cancellation and the life cycle. The mocks are shared by the whole file, so a test
 * that installs a lasting implementation puts a plain answer back at its end.
 */
import { request as httpRequest } from "node:http";
import { connect } from "node:net";
import { text } from "node:stream/consumers";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";

import type { CommandExecution, GatewayExecutors } from "./broker-routes";
import type { JsonRecord } from "../../contracts/checks/contract-values";
import { CAPABILITY_SCHEME, createSheinGatewayBroker, type GatewayBroker, type GatewayBrokerOptions, type GatewayEndpoint } from "./shein-gateway-broker";
import type { SheinOperation } from "./shein-operations";
import { commandFor, HASH, MEMBER, publication, REQUEST_ID, routeSamples, STORE } from "./test-samples";

/** Long enough for the largest body on a busy machine. */
const BODY_TIMEOUT_MS = 2000;

/**
 * Builds one mock per route sample, keyed by executor name and answering with the sample's result.
 * A sample added to the list therefore joins the route tests without further wiring.
 */
const executors = Object.fromEntries(
  routeSamples.map(({ executor, result }) => [executor, vi.fn((..._inputs: unknown[]): Promise<unknown> => Promise.resolve(result))]),
) as Record<keyof GatewayExecutors, ReturnType<typeof vi.fn<(...inputs: unknown[]) => Promise<unknown>>>>;
const warn = vi.fn();

let broker: GatewayBroker;
let endpoint: GatewayEndpoint;

beforeEach(async () => {
  // The mocks are spread in as options, so the broker sees a function for each sampled executor.
  // The short body timeout lets the stalled caller further down be answered within the test.
  broker = createSheinGatewayBroker({ ...executors, logger: { warn }, requestBodyTimeoutMs: BODY_TIMEOUT_MS } as GatewayBrokerOptions);
  endpoint = await broker.start();
});

afterEach(async () => {
  await broker.stop();
});

interface Call {
  path: string;
  method?: string;
  /** Raw header lines; a value of undefined leaves the usual one out. */
  headers?: Record<string, string | string[] | undefined>;
  /**
   * Strings and buffers are sent as they are, which permits broken JSON; other values are
   * serialised.
   */
  body?: unknown;
}

interface Reply {
  status: number;
  headers: NodeJS.Dict<string | string[]>;
  body: JsonRecord;
}

/**
 * Sends one request with valid defaults, so a test states only what it changes. Given headers
 * replace defaults by exact name, so a differently cased name would add a second line instead. The
 * endpoint is read at call time, and a test may swap it to reach another broker.
 */
function call({ path, method = "POST", headers = {}, body = {} }: Call): Promise<Reply> {
  const { port } = new URL(endpoint.origin);
  const content = typeof body === "string" || Buffer.isBuffer(body) ? body : JSON.stringify(body);
  const lines: Record<string, string | string[] | undefined> = {
    Authorization: `${CAPABILITY_SCHEME} ${endpoint.capability}`,
    "Content-Type": "application/json",
    "Content-Length": String(Buffer.byteLength(content)),
    Host: `127.0.0.1:${port}`,
    ...headers,
  };
  // Node takes a flat list of alternating names and values, which can repeat a header. A value of
  // ["a", "b"] gives [name, "a", name, "b"], a plain string gives one pair, and undefined becomes
  // an empty list and gives none.
  const rawHeaders = Object.entries(lines).flatMap(([name, value]) => [value ?? []].flat().flatMap((entry) => [name, entry]));
  return new Promise((resolve, reject) => {
    // With setHost off, Node does not add the Host line that a test has left out. Without a shared
    // agent, no connection is reused between calls.
    const request = httpRequest({ host: "127.0.0.1", port, path, method, headers: rawHeaders, setHost: false, agent: false }, (response) => {
      text(response).then((reply) => resolve({ status: response.statusCode ?? 0, headers: response.headers, body: JSON.parse(reply) as JsonRecord }), reject);
    });
    // Connection errors reject the call; the test of a stopped broker waits for exactly that.
    request.on("error", reject);
    request.end(content);
  });
}

const sampleOf = (executor: keyof GatewayExecutors) => {
  const sample = routeSamples.find((candidate) => candidate.executor === executor);
  // A missing sample fails loudly here instead of sending a request to an undefined path.
  if (!sample) throw new Error(executor);
  return { path: sample.path, body: sample.input, result: sample.result };
};
const command = (operation: SheinOperation = "query_brand_list") => ({ path: "/v1/commands", body: commandFor(operation) });
const codeOf = ({ body }: Reply) => (body.error as JsonRecord).code;
const messageOf = ({ body }: Reply) => (body.error as JsonRecord).message;

/**
 * Refusals must stay out of the log as well, so the silent logger is part of this check.
 */
function expectNoExecutorCall(): void {
  for (const executor of Object.values(executors)) expect(executor).not.toHaveBeenCalled();
  expect(warn).not.toHaveBeenCalled();
}

/**
 * Routes of these executors also check Origin and Host, and answer 403 when either is foreign.
 */
const LOCAL_ONLY = ["authorizeAccountCloud", "authorizeCore", "authorizeStoreWrite", "authorizeNegotiation", "authorizePublishReview"];

describe.each(routeSamples)("$path", ({ path, executor, input, result }) => {
  test("hands a good request to its executor and the answer back", async () => {
    const reply = await call({ path, body: input });
    // The account cloud route lays the members of its result beside ok; the other routes wrap
    // theirs in data.
    const members = executor === "authorizeAccountCloud" ? result : { data: result };
    expect(reply.body).toEqual({ ok: true, ...members });
    expect(reply.status).toBe(200);
    expect(reply.headers).toMatchObject({
      "cache-control": "no-store", connection: "close", "content-type": "application/json; charset=utf-8", "x-content-type-options": "nosniff",
    });
    // A sample's kind is sent on the wire but is not handed to the executor.
    const { kind: _, ...normalised } = input;
    expect(executors[executor]).toHaveBeenCalledOnce();
    expect(executors[executor]?.mock.calls[0]?.[0]).toEqual(normalised);
    expect(warn).not.toHaveBeenCalled();
  });

  test("refuses a broken request before its executor", async () => {
    const right = `${CAPABILITY_SCHEME} ${endpoint.capability}`;
    const isLocalOnly = LOCAL_ONLY.includes(executor);
    // Body limits by route: 5 MiB for image uploads, 15 MiB for negotiation, 264 KiB for the
    // account cloud and 256 KiB for the rest.
    const limit = { authorizeImageUpload: 5_242_880, authorizeNegotiation: 15_728_640, authorizeAccountCloud: 270_336 }[executor as string] ?? 262_144;
    // This code is for bodies that parse as JSON but break the contract. Text that does not parse
    // gives INVALID_COMMAND on every sampled route.
    const invalid = isLocalOnly && executor !== "authorizeAccountCloud" ? "INVALID_REQUEST" : "INVALID_COMMAND";
    // At 200,009 characters this stays below the smallest limit of 262,144, so it is refused for
    // its nesting and not for its size.
    const deep = `{"data":${"[".repeat(100_000)}${"]".repeat(100_000)}}`;
    // The text is patched by hand because __proto__ in an object literal would set the prototype
    // and vanish from the JSON. Parsed from text, it arrives as an own key.
    const hostile = JSON.stringify(input).replace("{", '{"__proto__":{"x":1},');
    // Each row changes one thing in a good request, so the expected code names the check that
    // stopped it. The altered capability differs in its last character alone and keeps its length.
    // Size is tried both declared and chunked at one byte over the limit; a body of exactly the
    // limit passes the size check and then fails to parse, since it is all spaces.
    const refusals: [Partial<Call>, number, string][] = [
      [{ path: `${path}?a=1` }, 404, "ROUTE_NOT_FOUND"],
      [{ path: `${endpoint.origin}${path}` }, 404, "ROUTE_NOT_FOUND"],
      [{ method: "GET" }, 405, "METHOD_NOT_ALLOWED"],
      [{ headers: { Authorization: undefined } }, 401, "INVALID_CAPABILITY"],
      [{ headers: { Authorization: `Bearer ${endpoint.capability}` } }, 401, "INVALID_CAPABILITY"],
      [{ headers: { Authorization: right.slice(0, -1) + (right.endsWith("A") ? "B" : "A") } }, 401, "INVALID_CAPABILITY"],
      [{ headers: { Authorization: [right, "Bearer x"] } }, 401, "INVALID_CAPABILITY"],
      [{ headers: { "Content-Type": "text/plain" } }, 415, "UNSUPPORTED_MEDIA_TYPE"],
      [{ headers: { "Content-Type": "application/json; charset=utf-8" } }, 415, "UNSUPPORTED_MEDIA_TYPE"],
      [{ headers: { "Content-Type": ["application/json", "text/plain"] } }, 415, "UNSUPPORTED_MEDIA_TYPE"],
      [{ body: Buffer.alloc(limit + 1, " ") }, 413, "REQUEST_TOO_LARGE"],
      [{ body: Buffer.alloc(limit + 1, " "), headers: { "Content-Length": undefined, "Transfer-Encoding": "chunked" } }, 413, "REQUEST_TOO_LARGE"],
      [{ body: Buffer.alloc(limit, " ") }, 400, "INVALID_COMMAND"],
      [{ body: "" }, 400, "INVALID_COMMAND"],
      [{ body: "{" }, 400, "INVALID_COMMAND"],
      [{ body: "null" }, 400, invalid],
      [{ body: deep }, 400, invalid],
      [{ body: hostile }, 400, invalid],
      [{ body: { ...input, url: "https://example.com" } }, 400, invalid],
    ];
    if (isLocalOnly) {
      // The second entry keeps the right port but says localhost, so the host must match as a
      // literal address and not merely lead to the same machine.
      const foreign = [{ Origin: "null" }, { Host: endpoint.origin.replace("http://127.0.0.1", "localhost") }, { Host: undefined }];
      for (const headers of foreign) refusals.push([{ headers }, 403, "INVALID_ORIGIN"]);
    }
    for (const [index, [change, status, code]] of refusals.entries()) {
      const reply = await call({ path, body: input, ...change });
      // The index goes into the failure text, because one test covers the whole list.
      expect([reply.status, codeOf(reply)], `refusal ${index}`).toEqual([status, code]);
      // The exact key list proves that a refusal carries no further details.
      expect(Object.keys(reply.body.error as object)).toEqual(["code", "message"]);
      expect(reply.headers.location).toBeUndefined();
    }
    expectNoExecutorCall();
  });
});

test("the refusals have their fixed texts", async () => {
  const { path, body } = command();
  expect((await call({ path, method: "PUT" })).headers.allow).toBe("POST");
  // One byte above the limit, which the message states in bytes.
  expect(messageOf(await call({ path, body: Buffer.alloc(262_145) }))).toBe("Gateway request exceeds 262144 bytes.");
  // The address is the broker's own but the port is missing, and that already makes the origin
  // foreign.
  const foreign = { headers: { Origin: "http://127.0.0.1" } };
  const texts: [keyof GatewayExecutors, string][] = [
    ["authorizeCore", "仅允许本机核心服务调用"],
    ["authorizePublishReview", "Only local Core can read publication results."],
    ["authorizeNegotiation", "Only local Core can request negotiation."],
    ["authorizeStoreWrite", "Only the local Core can request submission ownership."],
  ];
  for (const [executor, message] of texts) expect(messageOf(await call({ ...sampleOf(executor), ...foreign }))).toBe(message);
  // The early check comes before the media type.
  const early = { ...sampleOf("authorizeCore"), headers: { Origin: "x", "Content-Type": "text/plain" } };
  // This request breaks two rules, origin and media type; 403 instead of 415 shows which is
  // checked first.
  expect((await call(early)).status).toBe(403);
  // The command route is not among the local-only ones, so the same foreign Origin passes.
  expect((await call({ path, body, ...foreign })).status).toBe(200);
});

test("bad callers do not hold up 200 requests in flight", async () => {
  let release = () => undefined as void;
  const released = new Promise<void>((resolve) => (release = resolve));
  // The executor holds its requests until release is called, and echoes the store id so that
  // replies can be matched to requests.
  executors.authorizeRequest.mockImplementation(async (received) => {
    await released;
    return { echo: (received as { storeId: string }).storeId };
  });
  const inFlight = Array.from({ length: 200 }, (_, index) => call({ path: "/v1/commands", body: { ...commandFor("query_brand_list"), storeId: String(index + 1) } }));
  // The bad callers must not start before all 200 requests have reached the executor; otherwise
  // nothing would be in flight beside them.
  await vi.waitFor(() => expect(executors.authorizeRequest).toHaveBeenCalledTimes(200));

  const { port } = new URL(endpoint.origin);
  // This caller announces 100 bytes and sends one, so its request ends by the body timeout. It
  // needs a raw socket because the call helper sends complete bodies.
  const stalled = connect(Number(port), "127.0.0.1");
  stalled.write(
    `POST /v1/commands HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nAuthorization: ${CAPABILITY_SCHEME} ${endpoint.capability}\r\n` +
      "Content-Type: application/json\r\nContent-Length: 100\r\n\r\n{",
  );
  const stalledReply = text(stalled);
  // The three fail at different stages: capability, size (3,000,000 bytes against 262,144) and
  // parsing (200,000 brackets fit the limit but are not valid JSON).
  const refused = await Promise.all([
    call({ ...command(), headers: { Authorization: "x" } }),
    call({ path: "/v1/commands", body: Buffer.alloc(3_000_000) }),
    call({ path: "/v1/commands", body: "[".repeat(200_000) }),
  ]);
  expect(refused.map((reply) => reply.status)).toEqual([401, 413, 400]);
  expect(await stalledReply).toContain('HTTP/1.1 408 Request Timeout');
  // None of the bad callers, the stalled one included, reached the executor.
  expect(executors.authorizeRequest).toHaveBeenCalledTimes(200);

  release();
  const replies = await Promise.all(inFlight);
  // Every echo must stand at the index of its own request, so crossed replies would show up here.
  expect(replies.map(({ body }) => (body.data as JsonRecord).echo)).toEqual(Array.from({ length: 200 }, (_, index) => String(index + 1)));
  // The held implementation would outlive this test, so a plain answer takes its place.
  executors.authorizeRequest.mockResolvedValue({ brands: [] });
});

describe("a failed executor", () => {
  const secret = "Bearer top.secret";
  // The error text contains a credential and a store id, so passing it on to reply or log would be
  // noticed.
  const fails = (details: object) => Object.assign(new Error(`${secret} ${STORE}`), details);
  const generic = [503, "AUTHORIZATION_UNAVAILABLE", "网关授权暂时不可用，请稍后重试"] as const;

  // A known code counts only together with its expected status and route. RATE_LIMITED keeps its
  // code with 429 but turns generic with 503; RESPONSE_INVALID with status 0 has its own answer
  // for a command and none for a migration. The account cloud has a fallback of its own, so even
  // the SHEIN limit that commands report becomes CLOUD_SERVICE_UNAVAILABLE there.
  test.each<[keyof GatewayExecutors, object, readonly [number, string, string]]>([
    ["authorizeRequest", { code: "SHEIN_RATE_LIMITED", statusCode: 429 }, [429, "SHEIN_RATE_LIMITED", "SHEIN requests are temporarily rate limited."]],
    ["authorizeRequest", { code: "RATE_LIMITED", statusCode: 429 }, [429, "RATE_LIMITED", "授权请求过于频繁，请稍后重试"]],
    ["authorizeRequest", { code: "RATE_LIMITED", statusCode: 503 }, generic],
    ["authorizeRequest", { code: "INVALID_REQUEST" }, generic],
    ["authorizeRequest", { code: "toString", statusCode: 400 }, generic],
    ["authorizeRequest", { code: "RESPONSE_INVALID", statusCode: 0 }, [502, "MEMBER_RESPONSE_INVALID", "会员服务响应异常，本次未进入 SHEIN 发布，请稍后重试"]],
    ["authorizeRequest", { code: "RESPONSE_INVALID", statusCode: 502 }, generic],
    ["authorizeMigration", { code: "RESPONSE_INVALID", statusCode: 0 }, generic],
    ["authorizeOAuthExchange", { code: "STORE_ALREADY_BOUND", statusCode: 409 }, [409, "STORE_ALREADY_BOUND", "该 SHEIN 店铺已绑定其他会员账号，请联系管理员处理"]],
    ["authorizeNegotiation", { code: "STORE_UNAVAILABLE", statusCode: 403 }, [403, "STORE_UNAVAILABLE", "店铺授权、有效期或托管模式不满足核价条件"]],
    ["authorizeNegotiation", { code: "PLAN_NOT_FOUND", statusCode: 404 }, generic],
    ["authorizePublishReview", { code: "PUBLISH_REVIEW_STALE", statusCode: 409 }, [409, "PUBLISH_REVIEW_STALE", "核对依据已过期或原记录已变化，请重新取证。"]],
    ["authorizeAccountCloud", { code: "CLOUD_REVISION_CONFLICT", statusCode: 409 }, [409, "CLOUD_REVISION_CONFLICT", "云端设置已更新，请先读取并确认同步内容"]],
    ["authorizeAccountCloud", { code: "SHEIN_RATE_LIMITED", statusCode: 429 }, [503, "CLOUD_SERVICE_UNAVAILABLE", "云同步暂不可用，本地设置与记录仍保留"]],
  ])("%s with %j", async (executor, details, [status, code, message]) => {
    executors[executor].mockRejectedValueOnce(fails(details));
    const reply = await call(sampleOf(executor));
    expect(reply.status).toBe(status);
    // A failed account cloud call still names the member it was made for; the other routes send
    // the error alone.
    expect(reply.body).toEqual({ ok: false, ...(executor === "authorizeAccountCloud" && { dataId: MEMBER }), error: { code, message } });
    expect(warn).toHaveBeenCalledOnce();
    expect(JSON.stringify(warn.mock.calls)).not.toMatch(new RegExp(`secret|Bearer|${STORE}|${endpoint.capability}`));
  });

  // The delay is kept between 1,000 and 120,000 ms: 500 is raised and 300,000 is cut. Zero is
  // treated like a missing value and gives the default of 60,000, not the lower bound.
  test.each([
    [0, 60_000],
    [500, 1_000],
    [300_000, 120_000],
    [undefined, 60_000],
  ])("passes on the delay %s of the submission limit as %s", async (retryAfterMs, expected) => {
    executors.authorizeRequest.mockRejectedValueOnce(fails({ code: "GATEWAY_RATE_LIMITED", statusCode: 429, retryAfterMs }));
    const reply = await call(command());
    expect(reply.status).toBe(429);
    expect(reply.body.error).toEqual({ code: "GATEWAY_RATE_LIMITED", message: "会员服务器提交额度暂满，请等待后继续", retryAfterMs: expected });
  });

  // The same failure on the default command says that nothing entered publication. A delivery
  // confirmation may already have taken effect, so its text calls the result uncertain and forbids
  // repeating it.
  test("never says that an unread delivery confirmation was not sent", async () => {
    executors.authorizeRequest.mockRejectedValueOnce(fails({ code: "RESPONSE_INVALID", statusCode: 0 }));
    const reply = await call(command("confirm_full_managed_delivery"));
    expect([reply.status, codeOf(reply), messageOf(reply)]).toEqual([
      502, "MEMBER_RESPONSE_INVALID", "上次提交结果不确定，请先到 SHEIN 后台核对，禁止重复提交",
    ]);
  });

  test("is logged once, by class only, whatever the logger does", async () => {
    // The logger throws once, and the caller must still get the ordinary 503.
    warn.mockImplementationOnce(() => {
      throw new Error("disk full");
    });
    executors.authorizeRequest.mockRejectedValueOnce(fails({ code: "SERVICE_UNAVAILABLE", statusCode: 503 }));
    expect((await call(command("query_category_tree"))).status).toBe(503);
    // Neither the lower-case code nor the status 302 is logged as given; they appear as
    // UNCLASSIFIED_ERROR and 0.
    executors.authorizeCore.mockRejectedValueOnce(fails({ code: "lower_case", statusCode: 302 }));
    await call(sampleOf("authorizeCore"));
    const durationMs = expect.any(Number) as number;
    // The full call list is compared, which proves one entry per failure and no members beyond
    // these. A route without an operation logs "unknown".
    expect(warn.mock.calls).toEqual([
      ["[shein-gateway] request failed", { route: "command", operation: "query_category_tree", errorCode: "SERVICE_UNAVAILABLE", statusCode: 503, durationMs }],
      ["[shein-gateway] request failed", { route: "core-authorization", operation: "unknown", errorCode: "UNCLASSIFIED_ERROR", statusCode: 0, durationMs }],
    ]);
  });
});

// Here the executors succeed, but with answers that break their contract. The filled text alone is
// 1,048,576 characters and its JSON wrapper takes it over 1 MiB; the bigint cannot be serialised
// by JSON.stringify at all. The code depends on the route, and an unusable core token reads as a
// missing sign-in.
test.each<[keyof GatewayExecutors, unknown, number, string]>([
  ["authorizeRequest", "text", 503, "AUTHORIZATION_UNAVAILABLE"],
  ["authorizeRequest", [], 503, "AUTHORIZATION_UNAVAILABLE"],
  ["authorizeRequest", { fill: "x".repeat(1_048_576) }, 503, "AUTHORIZATION_UNAVAILABLE"],
  ["authorizeRequest", { amount: 1n }, 503, "AUTHORIZATION_UNAVAILABLE"],
  ["authorizeMigration", { ...sampleOf("authorizeMigration").result, secretKey: "very secret" }, 503, "AUTHORIZATION_UNAVAILABLE"],
  ["authorizeStoreWrite", { storeId: STORE, proceed: false }, 502, "RESPONSE_INVALID"],
  ["authorizeNegotiation", {}, 502, "RESPONSE_INVALID"],
  ["authorizePublishReview", {}, 502, "RESPONSE_INVALID"],
  ["authorizeAccountCloud", {}, 502, "CLOUD_RESPONSE_INVALID"],
  ["authorizeCore", { token: "x".repeat(8_193) }, 403, "AUTHENTICATION_REQUIRED"],
])("%s answers against its contract (%#)", async (executor, result, status, code) => {
  executors[executor].mockResolvedValueOnce(result);
  const reply = await call(sampleOf(executor));
  expect([reply.status, codeOf(reply)]).toEqual([status, code]);
  expect(JSON.stringify(reply.body)).not.toContain("secret");
  // A rejected answer is logged just like a failed executor.
  expect(warn).toHaveBeenCalledOnce();
});

test("category tree and order detail may answer up to 16 MiB", async () => {
  // Two million characters would be too many for an ordinary command, and the bare array would be
  // refused there too; order detail accepts both.
  executors.authorizeRequest.mockResolvedValueOnce(["x".repeat(2_000_000)]);
  expect((await call(command("query_order_detail"))).status).toBe(200);
  // The fill alone is 16 MiB, so the surrounding JSON pushes the answer just over the limit.
  executors.authorizeRequest.mockResolvedValueOnce({ fill: "x".repeat(16_777_216) });
  const reply = await call(command("query_category_tree"));
  expect([reply.status, codeOf(reply)]).toEqual([502, "SHEIN_RESPONSE_TOO_LARGE"]);
});

test("an absent executor is an unavailable service", async () => {
  // Only the executor for commands is given, so the other routes exist without anything behind
  // them.
  const bare = createSheinGatewayBroker({ authorizeRequest: () => Promise.resolve({}) });
  const full = endpoint;
  // The call helper reads this shared variable, so it is pointed at the second broker and set back
  // before the assertions.
  endpoint = await bare.start();
  const statuses: [string, number, unknown][] = [];
  // The first sample is skipped because its executor is present. The expected list below follows
  // the order of the remaining samples.
  for (const { path, input } of routeSamples.slice(1)) {
    const reply = await call({ path, body: input });
    statuses.push([path, reply.status, codeOf(reply)]);
  }
  await bare.stop();
  endpoint = full;
  expect(statuses).toEqual([
    ...["migrations/shein-store", "stores/shein/unbind", "oauth/authorization", "oauth/exchange", "uploads/shein-image", "stores/shein/bindings"].map(
      (path) => [`/v1/${path}`, 503, "AUTHORIZATION_UNAVAILABLE"],
    ),
    ["/v1/account/cloud", 502, "CLOUD_RESPONSE_INVALID"],
    ["/v1/core/authorization", 403, "AUTHENTICATION_REQUIRED"],
    ...["stores/shein/write", "stores/shein/negotiation", "publish/review"].map((path) => [`/v1/${path}`, 503, "SERVICE_UNAVAILABLE"]),
  ]);
});

describe("publication review", () => {
  const { path, body, result } = sampleOf("authorizePublishReview");
  const original = { storeId: STORE, operation: "publish_or_edit", requestId: REQUEST_ID, payload: publication };
  // The stubbed record claims wireVerified: true in every case, so a false or missing value in the
  // reply must come from the broker.
  const recorded = (requestHash: string) => ({
    ...result,
    original: { ...(result.original as JsonRecord), userId: MEMBER, storeId: STORE, requestHash, updatedAt: "2026-01-01", response: null, wireVerified: true },
  });
  const verified = (reply: Reply) => ((reply.body.data as JsonRecord).original as JsonRecord).wireVerified;

  test("compares the record with the original command itself", async () => {
    // Written out rather than computed, so that a change in how commands are canonicalised or
    // hashed fails here.
    const hash = "413e7dc39102b5b513de3d0e5ea5e818b1c568ff690347b8737658755bfcb5d0";
    // The third case keeps the matching record hash but changes one field of the payload, which
    // must break the match. Without an original command the flag is absent, not false.
    const cases: [string, object, unknown][] = [
      [hash, { originalCommand: original }, true],
      [HASH, { originalCommand: original }, false],
      [hash, { originalCommand: { ...original, payload: { ...publication, supplier_code: "S10002" } } }, false],
      [hash, {}, undefined],
    ];
    for (const [requestHash, extra, expected] of cases) {
      executors.authorizePublishReview.mockResolvedValueOnce(recorded(requestHash));
      expect(verified(await call({ path, body: { ...body, ...extra } }))).toBe(expected);
    }
  });

  // The rows differ in request id, operation, action and value. The explicit null shows that
  // supplying the key is enough to have it checked.
  test.each([
    { originalCommand: { ...original, requestId: MEMBER } },
    { originalCommand: commandFor("modify_skc_shelf") },
    { originalCommand: original, action: "receipt" },
    { originalCommand: null },
  ])("refuses an original command that is not the one looked up (%#)", async (change) => {
    expect(messageOf(await call({ path, body: { ...body, ...change } }))).toBe("Invalid original publication command.");
    expectNoExecutorCall();
  });
});

test("a caller that goes away fires the signal; a complete reply never does", async () => {
  const executions: CommandExecution[] = [];
  // The first request is answered at once. The second settles only through its abort signal, so it
  // stays open until the caller leaves.
  executors.authorizeRequest.mockImplementation((_command, execution) => {
    executions.push(execution as CommandExecution);
    return executions.length === 1 ? Promise.resolve({}) : new Promise((_resolve, reject) => {
      (execution as CommandExecution).signal?.addEventListener("abort", () => reject(new Error("gone")));
    });
  });
  const before = Date.now();
  await call(command());
  const { path, body } = command();
  const content = JSON.stringify(body);
  const { port } = new URL(endpoint.origin);
  // A raw socket can be cut off after a complete request. The Host of x is accepted because this
  // route does not check it.
  const caller = connect(Number(port), "127.0.0.1");
  caller.write(
    `POST ${path} HTTP/1.1\r\nHost: x\r\nAuthorization: ${CAPABILITY_SCHEME} ${endpoint.capability}\r\n` +
      `Content-Type: application/json\r\nContent-Length: ${content.length}\r\n\r\n${content}`,
  );
  // Leaving earlier could cut the request off before the executor had received its signal.
  await vi.waitFor(() => expect(executions).toHaveLength(2));
  caller.destroy();
  await vi.waitFor(() => expect(executions[1]?.signal?.aborted).toBe(true));
  // The first connection has closed by now as well, yet a finished reply must not look like a
  // cancelled one.
  expect(executions[0]?.signal?.aborted).toBe(false);
  // The executor has at least 30 seconds, measured from before the call was sent.
  expect(executions[0]?.deadline).toBeGreaterThanOrEqual(before + 30_000);
  // Puts back an executor that answers, in place of the one that waits for an abort.
  executors.authorizeRequest.mockResolvedValue({ brands: [] });
});

describe("start and stop", () => {
  test("one endpoint while it runs, none after", async () => {
    // A repeated start returns the same endpoint object, so the capability does not change under
    // callers who already hold it.
    expect(await broker.start()).toBe(endpoint);
    expect(broker.address()).toBe(endpoint);
    expect(endpoint.capability).toMatch(/^[A-Za-z0-9_-]{43}$/);
    await broker.stop();
    // Stopping twice is allowed, and afterEach relies on it by stopping once more.
    await broker.stop();
    expect(broker.address()).toBeNull();
    await expect(call(command())).rejects.toThrow("ECONNREFUSED");
    // A stop is final; a new broker has to be created to serve again.
    await expect(broker.start()).rejects.toThrow("The gateway broker has stopped");
  });

  test("a stop during the start wins", async () => {
    const other = createSheinGatewayBroker({ authorizeRequest: () => Promise.resolve({}) });
    // The expectation is attached before the stop, so the rejection already has a handler when it
    // comes.
    const starting = expect(other.start()).rejects.toThrow("The gateway broker has stopped");
    await other.stop();
    await starting;
    expect(other.address()).toBeNull();
  });

  test("does not wait for callers that never send a request", async () => {
    const { port } = new URL(endpoint.origin);
    // One caller sends nothing and the other breaks off inside the request line, so neither has a
    // request that could be completed.
    const silent = connect(Number(port), "127.0.0.1");
    const half = connect(Number(port), "127.0.0.1");
    half.write("POST /v1/commands HT");
    // A socket error without a listener would be thrown by Node, and stopping the broker may reset
    // both connections.
    silent.on("error", () => undefined);
    half.on("error", () => undefined);
    await call(command());
    const before = Date.now();
    await broker.stop();
    // The bound is generous on purpose of a slow machine; what counts is that the stop ends
    // without the callers' help.
    expect(Date.now() - before).toBeLessThan(30_000);
  });

  test.each([
    [{ authorizeRequest: undefined }, "authorizeRequest must be a function"],
    [{ authorizeMigration: {} }, "authorizeMigration must be a function"],
    [{ logger: {} }, "logger.warn must be a function"],
    [{ requestBodyTimeoutMs: 0 }, "requestBodyTimeoutMs must be a positive integer"],
  ])("refuses bad options: %j", (options, message) => {
    // The options are spread last so that an explicit undefined overwrites the valid executor.
    // Checking happens on creation, before a port is opened.
    const build = () => createSheinGatewayBroker({ authorizeRequest: () => Promise.resolve({}), ...options } as unknown as GatewayBrokerOptions);
    expect(build).toThrow(new TypeError(message));
  });
});
