/*
 * Runs createCoreSheinOAuthAuthorization against a fake fetch, so no request leaves the process.
 * The create helper supplies valid defaults for both answers and records what was sent, and a test
 * overrides just the answer or option it is about. The tests cover the two requests in order, the
 * message for each refusal and the exact size limit of an answer.
 */
import { expect, test } from "vitest";

import { createCoreSheinOAuthAuthorization, FIXED_CORE_ORIGIN } from "./shein-core-oauth-authorization";
import { authorizationUrl, NONCE } from "../test-samples";

/**
 * The padded lower-case mode of "full" must still match FULL_MANAGED. The id "-x" starts with a
 * hyphen and fails the id pattern, so SELF_OPERATED counts as not configured although a profile
 * names it.
 */
const profiles = [{ id: "semi", business_mode: "SEMI_MANAGED" }, { id: "full", business_mode: " full_managed " }, { id: "-x", business_mode: "SELF_OPERATED" }];
const created = { app_profile_id: "semi", state: NONCE, authorization_url: authorizationUrl(NONCE), expires_at: "2999-01-01T00:00:00+08:00" };

const json = (value: unknown, status = 200, type = "Application/JSON; charset=utf-8") =>
  new Response(JSON.stringify(value), { status, headers: { "content-type": type } });
/**
 * Trailing spaces keep the JSON valid while setting its size, and the profiles are plain ASCII, so
 * the padded length equals the byte count.
 */
const padded = (bytes: number) => new Response(JSON.stringify(profiles).padEnd(bytes), { headers: { "content-type": "application/json" } });

interface Answers {
  list?: () => Response | Promise<Response>;
  create?: () => Response;
}

async function create({ list = () => json(profiles), create = () => json(created) }: Answers = {}, options = {}) {
  const requests: [string, RequestInit][] = [];
  const result = await createCoreSheinOAuthAuthorization({
    businessMode: "SEMI_MANAGED",
    coreBaseUrl: FIXED_CORE_ORIGIN,
    localApiToken: NONCE,
    // The profile list is told apart by the end of its URL; every other request gets the create
    // answer.
    fetchImpl: async (url, init) => {
      requests.push([url, init]);
      return url.endsWith("/app-profiles") ? list() : create();
    },
    ...options,
  });
  return { result, requests };
}

test("the Core is asked twice, and only the checked address leaves", async () => {
  const { result, requests } = await create();
  expect(result).toEqual({ authorizationUrl: created.authorization_url });
  expect(requests.map(([url, { method, body, redirect }]) => [method, url, body, redirect])).toEqual([
    ["GET", "http://127.0.0.1:17891/api/shein/app-profiles", undefined, "error"],
    ["POST", "http://127.0.0.1:17891/api/shein/auth/url", '{"app_profile_id":"semi"}', "error"],
  ]);
  expect(requests[1]?.[1].headers).toEqual({
    Accept: "application/json", "Content-Type": "application/json", "X-Shein-Local-Token": NONCE,
  });
});

/**
 * Headers arrive intact and the body fails on the first read, which reaches the catch in readText
 * instead of the one around fetch.
 */
const broken = () =>
  new Response(new ReadableStream({ start: (stream) => stream.error(new Error("reset")) }), { headers: { "content-type": "application/json" } });

// Each row gives the expected message, the answers and the option overrides. The 404 row has a
// JSON body and so reports its status, while the 500 row is HTML and is refused for its media type
// first. Several rows share a message, hence the index in the title.
test.each<[string, Answers, object?]>([
  ["SHEIN 店铺业务模式无效", {}, { businessMode: "OTHER" }],
  ["本地 SHEIN 授权服务地址无效", {}, { coreBaseUrl: `${FIXED_CORE_ORIGIN}/` }],
  ["本地 SHEIN 授权凭证无效", {}, { localApiToken: "short" }],
  ["本地 SHEIN 应用配置响应无效", { list: () => json({}) }],
  ["半托管 SHEIN 应用尚未配置", { list: () => json([]) }],
  ["自运营 SHEIN 应用尚未配置", {}, { businessMode: "SELF_OPERATED" }],
  ["全托管 SHEIN 应用配置重复，请先在设置中整理", { list: () => json([profiles[1], profiles[1]]) }, { businessMode: "FULL_MANAGED" }],
  ["本地 SHEIN 授权服务请求失败（404）", { list: () => json({ detail: "x" }, 404) }],
  ["本地 SHEIN 授权服务返回了异常数据", { list: () => json("x", 500, "text/html") }],
  ["本地 SHEIN 授权服务返回了异常数据", { list: () => new Response(null, { headers: { "content-type": "application/json" } }) }],
  ["本地 SHEIN 授权服务响应过大", { list: () => padded(65_537) }],
  ["本地 SHEIN 授权服务暂时不可用，请稍后重试", { list: () => Promise.reject(new Error("refused")) }],
  ["本地 SHEIN 授权服务暂时不可用，请稍后重试", { list: broken }],
  ["本地 SHEIN 授权地址响应无效", { create: () => json({ ...created, app_profile_id: "full" }) }],
  ["本地 SHEIN 授权地址响应无效", { create: () => json({ ...created, expires_at: "2020-01-01T00:00:00Z" }) }],
  ["本地 SHEIN 授权地址响应无效", { create: () => json({ ...created, state: NONCE.replace("A", "B") }) }],
])("%s (%#)", async (message, answers, options) => {
  await expect(create(answers, options)).rejects.toThrow(message);
});

// The limit itself is allowed: 65,536 bytes pass here, and 65,537 are refused in the table above.
test("an answer of exactly 64 KiB is read", async () => {
  await expect(create({ list: () => padded(65_536) })).resolves.toBeDefined();
});
