/*
 * Builds and serves the workbench, together with files that do not come out of its module graph:
 * stand-alone scripts and the control kit's style sheet. Both are produced by one function each,
 * which the build writes out as an asset and the development server calls on request, under the
 * same name. A further plugin rewrites the kit's icon component while it is loaded.
 */
import react from "@vitejs/plugin-react";
import { ConfigProvider } from "antd";
import { build as bundle } from "esbuild";
import { readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { createElement } from "react";
import { defineConfig, type Plugin } from "vite";
import { APP_THEME } from "./workbench/theme.ts";

const workbench = join(import.meta.dirname, "workbench");

/** Add-ons that stand alone: the host reads the first one by its name, so none has a hash. They run in this order, before the page. */
const PAGE_SCRIPTS = [
  "stores/ai-store-binding-bridge",
  "stores/store-capability-overview",
  "records/opportunity-category-tree-snapshots",
  "records/attribute-template-snapshots",
];

/**
 * Bundles one add-on with its imports into a self-contained function and returns the text without
 * writing a file. A classic script has no import.meta, so the base address is put in as a literal
 * at build time, or an empty string if the variable is unset.
 */
async function classicScript(script: string): Promise<string> {
  const { outputFiles } = await bundle({
    entryPoints: [join(workbench, `${script}.ts`)],
    bundle: true,
    format: "iife",
    target: "es2022",
    charset: "utf8",
    define: { "import.meta.env.VITE_API_BASE_URL": JSON.stringify(process.env.VITE_API_BASE_URL ?? "") },
    minify: true,
    write: false,
  });
  return outputFiles[0]!.text;
}

function pageScripts(): Plugin {
  return {
    name: "page-scripts",
    // Deferred scripts run in document order once the page is parsed, and so do module scripts.
    // Standing first in the head therefore puts these before the page's own module.
    transformIndexHtml: () =>
      PAGE_SCRIPTS.map((script) => ({
        tag: "script",
        attrs: { defer: true, src: `./assets/${basename(script)}.js` },
        injectTo: "head-prepend",
      })),
    async generateBundle() {
      for (const script of PAGE_SCRIPTS) {
        // With fileName the asset keeps exactly this name; with name alone the bundler could add a
        // hash, and the tags above would miss it.
        this.emitFile({ type: "asset", fileName: `assets/${basename(script)}.js`, source: await classicScript(script) });
      }
    },
    configureServer({ middlewares }) {
      for (const script of PAGE_SCRIPTS) {
        middlewares.use(`/assets/${basename(script)}.js`, (_request, response, next) => {
          response.setHeader("Content-Type", "text/javascript");
          // Bundled anew at each request, so a reload shows an edit. A failed bundle goes to next
          // as an error.
          classicScript(script).then((text) => response.end(text), next);
        });
      }
      // The installed page finds the brand icon in the host's folder beside its own.
      middlewares.use("/desktop/branding/corvel-marvik-icon.svg", (_request, response) => {
        response.setHeader("Content-Type", "image/svg+xml");
        response.end(readFileSync(join(import.meta.dirname, "desktop/branding/corvel-marvik-icon.svg")));
      });
    },
  };
}

/** The styles of all of the kit's controls under the workbench's theme. */
async function kitStyles(): Promise<string> {
  // Loaded when styles are first asked for, not when the configuration is read.
  const { extractStyle } = await import("@ant-design/static-style-extract");
  // With zeroRuntime on, the kit generates no styles while rendering and there would be nothing to
  // extract, so it is switched off here whatever the theme says.
  return extractStyle((controls) => createElement(ConfigProvider, { theme: { ...APP_THEME, zeroRuntime: false } }, controls));
}

function kitStyleSheet(): Plugin {
  return {
    name: "kit-styles",
    async generateBundle() {
      this.emitFile({ type: "asset", fileName: "assets/kit.css", source: await kitStyles() });
    },
    configureServer({ middlewares }) {
      middlewares.use("/assets/kit.css", (_request, response, next) => {
        response.setHeader("Content-Type", "text/css");
        kitStyles().then((text) => response.end(text), next);
      });
    },
  };
}

/** The kit gives each icon an English name, which screen readers would put before the caption of its button. */
function silentIcons(): Plugin {
  return {
    name: "silent-icons",
    transform: {
      filter: { id: /@ant-design\/icons\/es\/components\/AntdIcon(Light)?\.js$/ },
      handler(code) {
        // An icon given a label by its caller stays an image with that name; the others are hidden
        // from screen readers. If the pattern no longer fits the kit's code, the text comes back
        // unchanged and the build stops, rather than letting the names return unnoticed.
        const silent = code.replace(/role: "img",\s*"aria-label": icon\.name/, `...(restProps["aria-label"] ? { role: "img" } : { "aria-hidden": true })`);
        return silent === code ? this.error("The kit's icons are put together in another way now") : silent;
      },
    },
  };
}

/**
 * The output path counts from the root, so it lies beside the workbench folder. Vite does not
 * empty a folder outside the root unless told to, hence emptyOutDir.
 */
export default defineConfig({
  root: workbench,
  base: "./",
  plugins: [react(), silentIcons(), pageScripts(), kitStyleSheet()],
  build: { outDir: "../dist/workbench", emptyOutDir: true, target: "es2022", chunkSizeWarningLimit: 2000 },
});
