// What the page-wide layers and the start-up screen cost. Run by hand: node bench/page-layers.mjs
import react from "@vitejs/plugin-react";
import { chromium } from "playwright-core";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { build, createServer } from "vite";

const root = join(import.meta.dirname, "..");
const START_BUDGET_KB = 80;
const PASS_BUDGET_MS = 16;
/**
 * Each row of the page holds ten texts, so this makes 500 rows. The caption in the header comes on
 * top.
 */
const TEXT_NODES = 5000;
const failures = [];

/**
 * Prints a value and notes its name if it is over the budget. A value equal to the budget passes,
 * which the budget of 0 changes relies on.
 */
function report(name, value, budget, unit) {
  console.log(`${name}: ${value.toFixed(1)} ${unit} (at most ${budget} ${unit})`);
  if (value > budget) failures.push(name);
}

async function measureStart() {
  // Nothing is written to disk; the chunks come back in memory. A list of results or a watcher has
  // no single output to weigh and is refused below.
  const result = await build({ configFile: join(root, "vite.config.ts"), logLevel: "error", build: { write: false } });
  if (Array.isArray(result) || !("output" in result)) throw new Error("The build gave no output");
  const chunks = new Map(result.output.flatMap((file) => (file.type === "chunk" ? [[file.fileName, file]] : [])));
  const entry = [...chunks.values()].find((chunk) => chunk.isEntry);
  if (!entry) throw new Error("The build has no entry");
  // The imports are file names, hence the map by name. They are the static ones, which the browser
  // has to load before the entry can run; what is imported on demand is not counted.
  const scripts = [entry, ...entry.imports.map((name) => chunks.get(name))];
  // Each chunk is compressed by itself, as each is a file of its own.
  const bytes = scripts.reduce((sum, chunk) => sum + gzipSync(chunk.code).length, 0);
  report("Script before the start-up screen", bytes / 1024, START_BUDGET_KB, "KB compressed");
}

/** A list page of the usual mix: cells, tags, buttons. */
const PAGE = `
  <body><div id="root"><header class="app-header"><span class="halcy-header-caption">采集</span></header><main>
  ${Array.from(
    { length: TEXT_NODES / 10 },
    (_, row) => `<div class="row"><strong>法式连衣裙 ${row}</strong><span>SKU-${row}</span><span>USD 12.50</span>
      <span class="ant-tag">${row % 2 ? "采集成功" : "发布失败"}</span><span>热图 ${row}</span><span>C:/资料/热图</span>
      <small>2026/12/24 18:22</small><em>店铺</em><button>详情</button><button>删除</button></div>`,
  ).join("").replaceAll(/>\s+</g, "><")}
  </main></div></body>`;

async function measurePasses() {
  // Serves the source modules, so that the page can import the two layers by their paths below the
  // workbench folder.
  const server = await createServer({
    configFile: false,
    root: join(root, "workbench"),
    plugins: [react()],
    cacheDir: join(root, ".dev/vite-bench"),
    logLevel: "error",
    server: { host: "127.0.0.1", port: 5198, strictPort: true, hmr: false },
  });
  await server.listen();
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM_PATH ?? "/usr/bin/chromium",
    args: process.getuid?.() === 0 ? ["--no-sandbox"] : [],
  });
  try {
    const page = await browser.newPage();
    // Only the root address gets the prepared page. The modules lie under other paths and still
    // come from the server, and the application itself does not start.
    await page.route("http://127.0.0.1:5198/", (route) => route.fulfill({ contentType: "text/html; charset=utf-8", body: PAGE }));
    await page.goto("http://127.0.0.1:5198/");
    const result = await page.evaluate(async () => {
      const load = (path) => import(path);
      const branding = await load("/branding/quenta-workbench-branding.ts");
      const tenant = await load("/tenant-ui/marvik-ui.ts");
      // One pass of both layers, timed from start to end. Both calls are synchronous, so layout
      // and painting afterwards are not in the figure.
      const pass = () => {
        const start = performance.now();
        branding.applyBranding();
        tenant.reconcile();
        return performance.now() - start;
      };
      const median = (times) => times.toSorted((left, right) => left - right)[times.length >> 1];
      // Undecorated each time. The compiler has seen the layers before a list comes: on the start-up screen and the shell.
      const main = document.querySelector("main");
      // Taken before any pass has run, so it holds the undecorated rows.
      const content = main.innerHTML;
      const first = median(
        Array.from({ length: 9 }, () => {
          // Puts the undecorated rows back before the clock starts in pass, so parsing the HTML is
          // not part of the time.
          main.innerHTML = content;
          return pass();
        }),
      );
      // These run on the page that the last of the nine first passes has decorated, so they show
      // the cost of looking without much to change.
      const later = Array.from({ length: 21 }, pass);

      // Both layers at work: after one change they must come to rest.
      branding.startBranding();
      tenant.startTenantUi();
      const frames = (count) =>
        new Promise((resolve) => {
          // Counts down one animation frame at a time and resolves at 0.
          const next = (left) => (left ? requestAnimationFrame(() => next(left - 1)) : resolve());
          next(count);
        });
      await frames(5);
      // A change from outside, for the running layers to react to. The frames after it let their
      // answer to it finish before changes are counted.
      document.querySelector("main").append(Object.assign(document.createElement("button"), { textContent: "保存" }));
      await frames(5);
      let changes = 0;
      // Watches from here on only, when the page should be at rest, and counts change records of
      // every kind in the whole document.
      new MutationObserver((records) => (changes += records.length)).observe(document, {
        attributes: true,
        characterData: true,
        childList: true,
        subtree: true,
      });
      branding.applyBranding();
      tenant.reconcile();
      // The records are delivered after the passes have returned. The ten frames also catch layers
      // that keep setting each other off.
      await frames(10);
      return { decorated: document.querySelectorAll(".marvik-danger-action .marvik-button-icon").length, first, median: median(later), worst: Math.max(...later), changes };
    });
    // One icon is expected for each row's delete button, 500 in all. Passes that decorate nothing
    // would be quick and meet the budget without meaning anything.
    if (result.decorated !== TEXT_NODES / 10) throw new Error("The layers did not decorate the page");
    report("First pass, which decorates the whole page, median", result.first, PASS_BUDGET_MS, "ms");
    report(`One pass over ${TEXT_NODES} text nodes, median`, result.median, PASS_BUDGET_MS, "ms");
    console.log(`Slowest of the 21 passes: ${result.worst.toFixed(1)} ms`);
    report("Changes made by a pass that finds everything in place", result.changes, 0, "changes");
  } finally {
    await browser.close();
    await server.close();
  }
}

// The build ends before the passes begin, so its load does not slow them.
await measureStart();
await measurePasses();
// Exceeded budgets are gathered up to here, so one run shows them all.
if (failures.length) {
  console.error(`Over budget: ${failures.join(", ")}`);
  process.exitCode = 1;
}
