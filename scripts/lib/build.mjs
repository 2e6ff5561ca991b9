import { createHash } from "node:crypto";
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { inRepository, root } from "./repository.mjs";

// The host, the services and the bridge scripts are one file each, so `import.meta.dirname` of every unit
// is the folder of that file: `dist/desktop` for the host, `dist/services/core` and `dist/services/member`.

/** Builds everything into `dist`. Packages stay outside the bundles and come from `node_modules`. */
export async function build() {
  const esbuild = await import("esbuild");
  copyFiles();
  await Promise.all([buildPrograms(esbuild), buildBridges(esbuild), buildSignInPage(esbuild), buildPage()]);
}

const common = { absWorkingDir: root, bundle: true, sourcemap: true, logLevel: "warning", charset: "utf8" };

async function buildPrograms(esbuild) {
  const services = readdirSync(inRepository("services")).map((name) => `services/${name}/main`);
  const entries = ["desktop/chromium-main", "desktop/electron-main", ...services].filter((entry) => existsSync(inRepository(`${entry}.ts`)));
  await esbuild.build({
    ...common,
    entryPoints: Object.fromEntries(entries.map((entry) => [entry, `${entry}.ts`])),
    outdir: "dist",
    platform: "node",
    format: "esm",
    target: "node20",
    packages: "external",
    loader: { ".sql": "text" },
  });
}

/** Each bridge exists twice: as a script for the page's own world, and as a preload for a world of its own. */
async function buildBridges(esbuild) {
  const bridges = { "window-bridge": "./window-bridge", "sign-in-bridge": "./account/sign-in-bridge" };
  const variants = { chromium: { format: "iife", platform: "browser", extension: "js" }, electron: { format: "cjs", platform: "node", extension: "cjs" } };
  const jobs = Object.entries(bridges)
    .filter(([, source]) => existsSync(inRepository("desktop", `${source}.ts`)))
    .flatMap(([name, source]) =>
      Object.entries(variants).map(([variant, { extension, ...options }]) =>
        esbuild.build({
          ...common,
          ...options,
          sourcemap: false,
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
  await Promise.all(jobs);
}

async function buildSignInPage(esbuild) {
  const folder = "desktop/account/sign-in-page";
  if (!existsSync(inRepository(folder))) return;
  const scripts = readdirSync(inRepository(folder)).filter((name) => name.endsWith(".ts") && !/\.(test|d)\.ts$/.test(name));
  await esbuild.build({
    ...common,
    entryPoints: scripts.map((name) => `${folder}/${name}`),
    outdir: `dist/${folder}`,
    platform: "browser",
    format: "iife",
  });
}

/** Files that the programs read beside themselves: texts, pictures, style sheets, JSON. */
function copyFiles() {
  const isSource = (path) => /\.(ts|tsx|py|pyc)$/.test(path) || path.endsWith("__pycache__");
  for (const room of ["desktop", "services"]) {
    if (existsSync(inRepository(room))) {
      cpSync(inRepository(room), inRepository("dist", room), { recursive: true, filter: (path) => !isSource(path) });
    }
  }
  if (existsSync(inRepository("tenant-manifest.json"))) {
    cpSync(inRepository("tenant-manifest.json"), inRepository("dist", "tenant-manifest.json"));
  }
}

async function buildPage() {
  if (!existsSync(inRepository("workbench", "index.html"))) return;
  const stamp = inRepository("dist", "workbench.stamp");
  const state = fingerprint(["workbench", "contracts", "vite.config.ts", "package-lock.json"]);
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === state && existsSync(inRepository("dist", "workbench", "index.html"))) return;
  rmSync(stamp, { force: true });
  const vite = await import("vite");
  await vite.build({ root: inRepository("workbench"), configFile: inRepository("vite.config.ts"), logLevel: "warn" });
  mkdirSync(inRepository("dist"), { recursive: true });
  writeFileSync(stamp, state);
}

function fingerprint(paths) {
  const hash = createHash("sha256");
  const add = (path) => {
    const info = statSync(path);
    if (info.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name));
    else hash.update(`${path}\0${info.size}\0${info.mtimeMs}\n`);
  };
  for (const path of paths) add(inRepository(path));
  return hash.digest("hex");
}
