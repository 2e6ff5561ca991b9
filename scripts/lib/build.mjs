import { cpSync } from "node:fs";
import { inRepository, root } from "./repository.mjs";
import { whenChanged } from "./when-changed.mjs";

// The host, the services and the bridge scripts are one file each, so `import.meta.dirname` of every unit
// is the folder of that file: `dist/desktop` for the host, `dist/services/core` and `dist/services/member`.

/** Builds into `dist` what has changed. Packages stay outside the bundles and come from `node_modules`. */
export async function build() {
  const shared = ["contracts", "package-lock.json"];
  await Promise.all([
    whenChanged("programs", ["desktop", "services", "tenant-manifest.json", "scripts/lib/build.mjs", ...shared], buildPrograms),
    whenChanged("page", ["workbench", "vite.config.ts", ...shared], buildPage),
  ]);
}

async function buildPage() {
  const vite = await import("vite");
  await vite.build({ root: inRepository("workbench"), configFile: inRepository("vite.config.ts"), logLevel: "warn" });
}

async function buildPrograms() {
  const esbuild = await import("esbuild");
  const common = { absWorkingDir: root, bundle: true, logLevel: "warning", charset: "utf8" };
  copyFiles();
  await Promise.all([
    esbuild.build({
      ...common,
      entryPoints: ["desktop/chromium-main", "desktop/electron-main", "services/core/main", "services/member/main"].map((entry) => ({ in: `${entry}.ts`, out: entry })),
      outdir: "dist",
      platform: "node",
      format: "esm",
      target: "node20",
      packages: "external",
      sourcemap: true,
      sourcesContent: false, // the sources lie beside; reading them would hold up each start
    }),
    esbuild.build({
      ...common,
      entryPoints: ["desktop/account/sign-in-page/sign-in-page.ts"],
      outdir: "dist/desktop/account/sign-in-page",
      format: "iife",
    }),
    ...buildBridges(esbuild, common),
  ]);
  await esbuild.stop(); // it would go on beside the application
}

/** Each bridge exists twice: as a script for the page's own world, and as a preload for a world of its own. */
function buildBridges(esbuild, common) {
  const bridges = { "window-bridge": "./window-bridge", "sign-in-bridge": "./account/sign-in-bridge" };
  const variants = { chromium: { format: "iife", platform: "browser", extension: "js" }, electron: { format: "cjs", platform: "node", extension: "cjs" } };
  return Object.entries(bridges).flatMap(([name, source]) =>
    Object.entries(variants).map(([variant, { extension, ...options }]) =>
      esbuild.build({
        ...common,
        ...options,
        stdin: {
          contents: `import { expose } from "${source}"; import { provide } from "./platform/${variant}/page-side"; provide(expose);`,
          resolveDir: inRepository("desktop"),
          loader: "ts",
        },
        external: ["electron"],
        outfile: `dist/desktop/bridges/${variant}/${name}.${extension}`,
      }),
    ),
  );
}

/** Files that the programs read beside themselves: texts, pictures, style sheets, JSON. */
function copyFiles() {
  const isProgram = (path) => /\.(ts|py|pyc)$/.test(path);
  for (const source of ["desktop", "services", "tenant-manifest.json"]) {
    cpSync(inRepository(source), inRepository("dist", source), { recursive: true, filter: (path) => !isProgram(path) });
  }
}
