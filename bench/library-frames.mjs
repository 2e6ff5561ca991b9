// Frames of the product library with 1,000 rows on one page, as it is shipped. Run by hand: node bench/library-frames.mjs
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { build, preview } from "vite";

const root = join(import.meta.dirname, "..");
const ROWS = 1000;
/**
 * Serves as the limit for two things: the gap between two frames, and the processor time of the
 * longest task.
 */
const BUDGET_MS = 50;

const STATUSES = ["采集成功", "发布成功", "发布失败", "发布中"];
/**
 * The remainders mix the rows: the status changes with each row and repeats after four, every
 * fifth pack is still to be made, every second row has a store, and rows 0, 1 and 2 carry two, one
 * and no tags.
 */
const products = Array.from({ length: ROWS }, (_, index) => ({
  id: `product-${index}`,
  title: `法式碎叶印花收腰连衣裙 无袖蝴蝶结大摆中长裙 第 ${index} 款`,
  sku: `SZUS${10_000 + index}`,
  price: "18.49",
  price_currency: "USD",
  description: "面料：97% 聚酯纤维，3% 氨纶。".repeat(5),
  image_count: 12,
  workflow_status: STATUSES[index % STATUSES.length],
  pack_status: index % 5 ? "已生成" : "待生成",
  latest_publish_store: index % 2 ? "晨光家居美国店" : "",
  latest_publish_at: "2026-12-20T08:00:00Z",
  updated_at: "2026-12-24T08:00:00Z",
  tags: ["新品", "夏季"].slice(index % 3),
  trend_keyword_id: "",
  target_market: "US",
  is_import_placeholder: false,
  import_source_url: "",
  import_source_platform: "SHEIN",
  import_task_status: "",
  import_task_id: "",
}));
/**
 * Builds an answer with one entry per id in the query: product_id=a&product_id=b gives items with
 * the keys a and b. The index is the id's place in this request, not the row's number.
 */
const forEach = (query, name, entry) => ({ items: Object.fromEntries(query.getAll(name).map((id, index) => [id, entry(id, index)])) });
const failure = (id) => ({ record_id: `record-${id}`, store_name: "晨光家居美国店", step: "提交商品", messages: ["主图尺寸不符合要求，请更换后重试", "缺少材质"], publish_mode: "normal", updated_at: "2026-12-24T08:00:00Z" });

/**
 * Keyed by the path of the request; each function gets the search parameters. The thumbnails
 * answer with the bare map, the other lookups with the map under items.
 */
const ANSWERS = {
  "/api/settings/active-market": () => ({ market_code: "US" }),
  "/api/products": () => ({ items: products, total: ROWS, page: 1, page_size: ROWS }),
  "/api/products/thumbnails": (query) =>
    forEach(query, "product_id", (id) => ({ id: "a", product_id: id, original_name: "主图.jpg", content_type: "image/jpeg", usage: "", thumbnail_path: "t" })).items,
  "/api/workflow-details/products": (query) =>
    forEach(query, "product_id", (id, index) => ({
      failures: index % 4 === 2 ? [failure(id)] : [],
      publication_pending: false,
      publication_manual_confirmed: false,
      successful_publish_modes: ["normal"],
    })),
  "/api/packs/copy-batch/status": (query) => forEach(query, "product_id", () => ({ state: "running", label: "文案生成中", reason: "" })),
};
const PICTURE = Buffer.from("R0lGODlhAQABAIAAAMzd7gAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==", "base64");

async function answer(route) {
  // What the rows show besides the product itself arrives later, and makes them higher.
  if (/product-status|workflow-details/.test(route.request().url())) await new Promise((resolve) => setTimeout(resolve, 150));
  const { pathname, searchParams } = new URL(route.request().url());
  // The page comes from port 5197 and asks port 17891, which is another origin to the browser, so
  // without these headers it would refuse the answers.
  const headers = { "Access-Control-Allow-Origin": "*", "Access-Control-Allow-Headers": "*" };
  if (pathname.endsWith("/thumbnail")) return route.fulfill({ headers, contentType: "image/gif", body: PICTURE });
  // A path without an entry gets an empty list, so that the page's other requests succeed as well.
  return route.fulfill({ headers, json: ANSWERS[pathname]?.(searchParams) ?? { items: [] } });
}

/** Processor time of the page's longest task, which unlike the frames does not depend on what else the machine does. */
async function longestTask(work) {
  // The trace covers the whole browser and runs for exactly as long as the work does. Only one can
  // run at a time, so measurements must follow one another.
  await browser.startTracing(undefined, { categories: ["toplevel"] });
  await work();
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString());
  const thread = ({ pid, tid }) => `${pid}/${tid}`;
  // Name events tell which threads are the main threads of pages. Process and thread id together
  // identify a thread, so tasks of other threads are left out below.
  const pages = new Set(traceEvents.filter(({ name, args }) => name === "thread_name" && args.name === "CrRendererMain").map(thread));
  // The trace gives tdur in microseconds: 62,000 becomes 62 ms. An event without it counts as 0.
  return Math.max(...traceEvents.filter((event) => pages.has(thread(event)) && event.name.endsWith("RunTask")).map((event) => event.tdur ?? 0)) / 1000;
}

/** Runs the work while the page notes the time between its frames. */
async function measure(page, name, work) {
  await page.evaluate(() => {
    // The array is also the loop's stop signal: the loop goes on only while the window still holds
    // this very array.
    const gaps = (window.frameGaps = []);
    let last = performance.now();
    const next = (now) => {
      gaps.push(now - last);
      last = now;
      if (window.frameGaps === gaps) requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
  });
  // The frame loop keeps running in the page during this call, so the frames and the longest task
  // belong to the same work.
  const task = await longestTask(work);
  const gaps = await page.evaluate(() => {
    const { frameGaps } = window;
    window.frameGaps = undefined;
    // The first gap starts at a clock reading and not at a frame, so it is dropped. Sorting puts
    // the longest gap last and the median in the middle.
    return frameGaps.slice(1).toSorted((left, right) => left - right);
  });
  const longest = gaps.at(-1);
  // A gap of exactly 50 ms is still in time. Late frames alone do not fail the run: the longest
  // task has to be over the budget too.
  const late = gaps.filter((gap) => gap > BUDGET_MS).length;
  console.log(
    `${name}: ${gaps.length} frames, median ${gaps[gaps.length >> 1].toFixed(1)} ms, longest ${longest.toFixed(1)} ms, ` +
      `${late} over ${BUDGET_MS} ms; longest task ${task.toFixed(1)} ms of processor time`,
  );
  // On a busy machine frames wait for the processor, whatever the page does.
  return late === 0 || task <= BUDGET_MS;
}

/** The rows at the end are new, and grow when their states arrive; that must not move the list again and again. */
async function jumpToEnd(page, body) {
  await body.evaluate((element) => element.scrollTo(0, element.scrollHeight));
  // The states come after 150 ms, so two seconds leave time for them to arrive and for the rows to
  // grow before the counting starts.
  await page.waitForTimeout(2000);
  const rebuilt = await body.locator("tbody").evaluate(async (rows) => {
    let count = 0;
    // Only nodes added directly to the table body count. A row that is replaced or moved counts as
    // added; changes inside a row's cells do not.
    const changes = new MutationObserver((records) => records.forEach(({ addedNodes }) => (count += addedNodes.length)));
    changes.observe(rows, { childList: true });
    await new Promise((resolve) => setTimeout(resolve, 3000));
    changes.disconnect();
    return count;
  });
  console.log(`Jumping to the end: ${rebuilt} rows built anew in the 3 s after it has come to rest`);
  // The measurements that follow start from the top of the list again.
  await body.evaluate((element) => element.scrollTo(0, 0));
  return rebuilt === 0;
}

const folder = mkdtempSync(join(tmpdir(), "library-frames-"));
const outDir = join(folder, "page");
await build({ configFile: join(root, "vite.config.ts"), logLevel: "error", build: { outDir } });
const server = await preview({ configFile: join(root, "vite.config.ts"), build: { outDir }, preview: { host: "127.0.0.1", port: 5197 } });
/**
 * Chromium refuses to start as root with its sandbox on, hence the extra argument for that user
 * alone.
 */
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM_PATH ?? "/usr/bin/chromium",
  args: ["--disable-features=LocalNetworkAccessChecks", ...(process.getuid?.() === 0 ? ["--no-sandbox"] : [])],
});
try {
  const page = await browser.newPage({ viewport: { width: 1440, height: 960 } });
  // Has to be in place before the page is opened, or its first requests would go past the prepared
  // answers.
  await page.route("http://127.0.0.1:17891/**", answer);
  // The page size as the library remembers it.
  await page.addInitScript(
    (pageSize) => sessionStorage.setItem("library-state-v32-US", JSON.stringify({ market: "US", page: 1, pageSize })),
    ROWS,
  );
  await page.goto("http://127.0.0.1:5197/#/products");
  // The total comes from the prepared product list, so this text shows that the list has arrived
  // and been drawn.
  await page.getByText(`共 ${ROWS} 条记录`).waitFor();
  const body = page.locator(".library-table .ant-table-body");
  // Wheel events go to whatever lies under the pointer, so it has to rest on the list before the
  // scrolling is measured.
  await body.hover();
  await page.waitForTimeout(2000);
  const rows = await page.locator(".library-table .ant-table-row").count();
  const height = await body.evaluate((element) => element.scrollHeight);
  // At 60 pixels a row, 1,000 rows make at least 60,000. A lower list would not hold all the rows,
  // and its figures would say nothing.
  if (height < ROWS * 60) throw new Error(`The list is only ${height} pixels high`);
  console.log(`${rows} of ${ROWS} rows in the document`);

  // The entries run one after the other, as they share the page, its array of gaps and the
  // browser's trace. A missed budget does not stop the ones after it.
  const results = [
    await jumpToEnd(page, body),
    await measure(page, "Nothing to do but the refreshes", () => page.waitForTimeout(9000)),
    await measure(page, "Scrolling with the wheel", async () => {
      // Of every hundred turns 70 go down and 30 up, 120 pixels each: 4,800 pixels further per
      // hundred, with a change of direction on the way.
      for (let turn = 0; turn < 200; turn += 1) {
        await page.mouse.wheel(0, turn % 100 < 70 ? 120 : -120);
        await page.waitForTimeout(30);
      }
    }),
    await measure(page, "Dragging the scroll bar", async () => {
      for (let step = 0; step < 60; step += 1) {
        // As 37 and 60 have no common factor, the 60 steps reach 60 different places in leaps: 0,
        // 37, 14, 51 and 28 sixtieths of the height, and so on.
        await body.evaluate((element, part) => element.scrollTo(0, element.scrollHeight * part), ((step * 37) % 60) / 60);
        await page.waitForTimeout(50);
      }
    }),
    await measure(page, "Typing in the search field", async () => {
      const field = page.getByPlaceholder("搜索商品标题、SKU");
      // The text has 120 characters, so at 45 ms each the typing takes at least about 5.4 s.
      await field.pressSequentially("french floral dress with a bow, size 38 ".repeat(3), { delay: 45 });
    }),
  ];
  // Sets the code without ending the process, so the cleaning up below still happens.
  if (results.includes(false)) process.exitCode = 1;
} finally {
  await browser.close();
  await server.close();
  // Comes last, because the preview server serves its files from this folder.
  rmSync(folder, { recursive: true, force: true });
}
