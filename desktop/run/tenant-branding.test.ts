/*
 * Checks the branding refresh from end to end with made-up server answers and a real cache file in
 * a temporary folder. Each test calls refresh one or more times on the same cachePath, so a later
 * call sees what an earlier one cached.
 */
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, it } from "vitest";
import { resolveTenantBrandingOnStartup } from "./tenant-branding";
import { DEFAULT_TENANT_MANIFEST, normalizeTenantManifest } from "./tenant-manifest";

const embeddedManifest = normalizeTenantManifest(DEFAULT_TENANT_MANIFEST);
const logoUrl = "https://cdn.example/logo.png";
const remote = { tenantCode: "shein", distributionCode: "shein", appName: "New name", appSubtitle: "", logoUrl };
/**
 * The bytes 1, 2, 3 are AQID in base64, which the expected data URLs contain.
 */
const logo = (type = "image/png", bytes = new Uint8Array([1, 2, 3])) => new Response(bytes, { headers: { "content-type": type } });

let cachePath: string;
beforeEach(() => {
  // The user-data folder does not exist yet, so writing the cache has to create it.
  cachePath = join(mkdtempSync(join(tmpdir(), "branding-")), "user-data", "tenant-branding-cache.json");
});

/** Refreshes against the given answers and notes what was asked for. */
async function refresh(manifestAnswer: Response, logoAnswer?: Response, options = {}) {
  const requests: string[] = [];
  const result = await resolveTenantBrandingOnStartup({
    embeddedManifest,
    embeddedLogoDataUrl: "",
    cachePath,
    opsApiBaseUrl: "https://ops.example/api/ops",
    fetchImpl: async (url) => {
      requests.push(url);
      const answer = url === logoUrl ? logoAnswer : manifestAnswer;
      // For a logo this error would only turn into a warning, which is why the tests also look at
      // warning and requests.
      if (!answer) throw new Error(`Unexpected request to ${url}`);
      return answer;
    },
    ...options,
  });
  return { ...result, requests };
}

it("shows and caches the remote branding, and fetches a known logo only once", async () => {
  const first = await refresh(Response.json(remote), logo());
  expect(first).toMatchObject({ source: "remote", warning: "", branding: { appName: "New name", logoDataUrl: "data:image/png;base64,AQID" } });
  expect(first.requests).toEqual(["https://ops.example/api/ops/desktop/distributions/shein/manifest", logoUrl]);
  const second = await refresh(Response.json(remote));
  expect(second).toMatchObject({ warning: "", branding: { logoDataUrl: "data:image/png;base64,AQID" } });
  // The cached branding has the same logoUrl and its data, so only the manifest is asked for.
  expect(second.requests).toHaveLength(1);
});

// The answers are functions because a Response body can be read only once and each case needs two.
it.each([
  ["an error status", () => new Response("", { status: 503 }), "品牌配置刷新失败：Ops 返回 HTTP 503"],
  ["another tenant", () => Response.json({ ...remote, tenantCode: "other" }), "品牌配置刷新失败：远端租户身份不匹配"],
  ["no name", () => Response.json({ ...remote, logoUrl: "", appName: " " }), "品牌配置刷新失败：应用名称无效"],
])("keeps what it has after %s", async (_, answer, warning) => {
  expect(await refresh(answer(), logo())).toMatchObject({ source: "embedded", warning, branding: { appName: "Corvel ERP" } });
  // A failed refresh must not write the embedded branding as if it had come from the server.
  expect(existsSync(cachePath)).toBe(false);
  await refresh(Response.json(remote), logo());
  const cache = readFileSync(cachePath, "utf8");
  expect(await refresh(answer(), logo())).toMatchObject({ source: "cache", warning, branding: { appName: "New name" } });
  // Compared as text: a rewrite would at least change updatedAt.
  expect(readFileSync(cachePath, "utf8")).toBe(cache);
});

// These responses carry no content-length, so the size is judged by the bytes received.
it.each([
  ["another type", logo("image/svg+xml"), "Logo 刷新失败：图片格式无效"],
  ["no content", logo("image/png", new Uint8Array()), "Logo 刷新失败：图片为空或超过 5 MB"],
  ["too much content", logo("image/png", new Uint8Array(5 * 1024 * 1024 + 1)), "Logo 刷新失败：图片为空或超过 5 MB"],
])("goes on without a logo of %s", async (_, answer, warning) => {
  expect(await refresh(Response.json(remote), answer)).toMatchObject({
    source: "remote",
    warning,
    branding: { appName: "New name", logoDataUrl: "" },
  });
});

it("accepts a logo of exactly 5 MB, and ignores the cache of another build", async () => {
  // The parameter after the semicolon must not spoil the type check. 5,242,880 bytes become
  // 6,990,508 base64 characters, which the limit for data URLs has to admit.
  const { branding } = await refresh(Response.json(remote), logo("image/png; charset=x", new Uint8Array(5 * 1024 * 1024)));
  expect(branding.logoDataUrl.length).toBeGreaterThan(6_900_000);
  // The text to replace has a space after the colon because the cache is written with indentation.
  writeFileSync(cachePath, readFileSync(cachePath, "utf8").replace('"distributionCode": "shein"', '"distributionCode": "other"'));
  expect(await refresh(new Response("", { status: 500 }))).toMatchObject({ source: "embedded" });
});

it("stops at an operations address that is not HTTPS", async () => {
  // Unlike the failures above this rejects, since the address is checked outside the part that
  // degrades.
  await expect(refresh(Response.json(remote), undefined, { opsApiBaseUrl: "http://ops.example" })).rejects.toThrow("必须使用 HTTPS");
});
