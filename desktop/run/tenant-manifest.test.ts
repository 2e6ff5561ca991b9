/*
 * Checks the manifest rules in two ways. The two tables change a few fields on top of the default
 * manifest and call the normalizer directly. The last test writes real files into temporary
 * folders and goes through the loader, so it also covers the search order and the path in the
 * error message.
 */
import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { DEFAULT_TENANT_MANIFEST, loadTenantManifest, normalizeTenantManifest } from "./tenant-manifest";

const normalize = (changes: object) => normalizeTenantManifest({ ...DEFAULT_TENANT_MANIFEST, ...changes });

// An undefined distributionCode takes the tenant code, here "acme-1" after trimming and
// lowercasing. "SHEIN Lumora" keeps its capitals and space, unlike other namespaces.
it.each([
  [{ tenantCode: " Acme-1 ", distributionCode: undefined }, { tenantCode: "acme-1", distributionCode: "acme-1" }],
  [{ storageNamespace: "My-Store" }, { storageNamespace: "my-store" }],
  [{ storageNamespace: "SHEIN Lumora" }, { storageNamespace: "SHEIN Lumora" }],
  [{ appId: "org.seller_1.desk-app" }, { appId: "org.seller_1.desk-app" }],
])("accepts %o", (changes, expected) => {
  expect(normalize(changes)).toMatchObject(expected);
});

// The lengths 81 and 161 lie one above their limits. The blank distributionCode counts as given,
// so it is refused and does not fall back to the tenant code.
it.each([
  [{ tenantCode: "ab" }, "租户桌面清单 tenantCode 格式无效"],
  [{ tenantCode: "abc-" }, "租户桌面清单 tenantCode 格式无效"],
  [{ distributionCode: "  " }, "租户桌面清单 distributionCode 无效"],
  [{ appId: "desktop" }, "租户桌面清单 appId 格式无效"],
  [{ appName: "a".repeat(81) }, "租户桌面清单 appName 无效"],
  [{ appSubtitle: "a".repeat(161) }, "租户桌面清单字段过长"],
  [{ storageNamespace: "My Store" }, "租户桌面清单 storageNamespace 格式无效"],
  [{ logoUrl: "http://example.com/logo.png" }, "租户桌面清单 Logo 地址必须使用 HTTPS"],
])("refuses %o", (changes, message) => {
  expect(() => normalize(changes)).toThrow(message);
});

it("takes the first manifest file that exists, and never passes over a broken one", () => {
  const folder = (name: string, content?: string) => {
    const path = mkdtempSync(join(tmpdir(), `${name}-`));
    if (content) writeFileSync(join(path, "tenant-manifest.json"), content);
    return path;
  };
  const manifest = (tenantCode: string) => JSON.stringify({ ...DEFAULT_TENANT_MANIFEST, tenantCode });
  const appDir = folder("app", manifest("from-app"));
  const resourcesPath = folder("resources", manifest("from-resources"));
  // This file does not exist, so the search has to move on to the next candidate.
  const env = { SHEIN_TENANT_MANIFEST_PATH: join(appDir, "missing.json") };

  expect(loadTenantManifest({ isPackaged: true, resourcesPath, appDir, env }).tenantCode).toBe("from-resources");
  // Unpackaged, the resources folder is skipped although it holds a manifest.
  expect(loadTenantManifest({ isPackaged: false, resourcesPath, appDir, env }).tenantCode).toBe("from-app");
  expect(loadTenantManifest({ isPackaged: false, resourcesPath, appDir: folder("empty"), env }).tenantCode).toBe("shein");
  // Cut-off JSON must fail even though appDir still offers a valid manifest.
  const broken = folder("broken", "{");
  expect(() => loadTenantManifest({ isPackaged: true, resourcesPath: broken, appDir, env })).toThrow(
    `租户桌面清单无效（${join(broken, "tenant-manifest.json")}）：`,
  );
});
