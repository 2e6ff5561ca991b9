// Compares the host's workbook writer with exceljs' streaming writer: node bench/workbook-writer.mjs [rows]
// Each writer runs in a process of its own, so that time, memory and event loop are its alone.
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, statSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { monitorEventLoopDelay, performance } from "node:perf_hooks";
import { fileURLToPath, pathToFileURL } from "node:url";
import { build } from "esbuild";

const root = dirname(dirname(fileURLToPath(import.meta.url)));
/**
 * `timeShare` is a fraction of the time exceljs takes, so 0.5 means half; the other two are
 * absolute bounds for the host's own writer, in megabytes and milliseconds.
 */
const GOALS = { timeShare: 0.5, memoryMb: 400, blockedMs: 50 };

/** Like real records: texts that differ from row to row, numbers, and empty cells. */
function createRows(columns, count) {
  // A column whose key stands here gets the same text in every row; the other text columns vary by
  // row.
  const texts = { status: "发布失败", publishMode: "普通发布", businessMode: "半托管", market: "US", source: "Temu" };
  const createRow = (row) =>
    Object.fromEntries(
      columns.map(({ key, kind }, column) => {
        // The remainder keeps numbers within 0 to 99,999. Row 1 of column 0 gives 7919, which a
        // price column shows as 79.19.
        if (kind) return [key, ((row * 7919 + column * 104_729) % 100_000) / (kind === "price" ? 100 : 1)];
        // Such a cell is empty in one row of five: column 7 has none in rows 2, 7, 12 and so on.
        return [key, texts[key] ?? (row % 5 === column % 5 ? null : `${key} ${(row * 2_654_435_761 + column).toString(36)} 商品`)];
      }),
    );
  // Rows reach the host as a message, so their texts are flat and not joined lazily.
  return Array.from({ length: count }, (_, row) => JSON.parse(JSON.stringify(createRow(row))));
}

/**
 * The keys double as the command-line names by which a child process picks its writer.
 */
const writers = {
  async own({ createWorkbook }, rows, path) {
    await writeFile(path, await createWorkbook({ rows }));
  },
  async exceljs({ COLUMNS }, rows, path) {
    const { default: ExcelJS } = await import("exceljs");
    const workbook = new ExcelJS.stream.xlsx.WorkbookWriter({ filename: path, useStyles: true, useSharedStrings: false });
    const sheet = workbook.addWorksheet("发布记录");
    sheet.columns = COLUMNS.map(({ key, header, width }) => ({ key, header, width }));
    for (const row of rows) sheet.addRow(row).commit();
    await workbook.commit();
  },
};

/**
 * Runs in the child process. Its single line of JSON is what the parent parses, so any further
 * output to stdout would break the comparison.
 */
async function measure(name, bundle, count, path) {
  const module = await import(pathToFileURL(bundle).href);
  const rows = createRows(module.COLUMNS, count);
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  // The first sample only sets the monitor's clock.
  await new Promise((resolve) => setTimeout(resolve, 20));
  delay.reset();
  const start = performance.now();
  await writers[name](module, rows, path);
  const seconds = (performance.now() - start) / 1000;
  // Gives the monitor a turn to record a block that lasted until the writer's end; the time was
  // taken before, so this wait isn't counted.
  await new Promise((resolve) => setTimeout(resolve, 5));
  // The delay comes in nanoseconds and `maxRSS` in kilobytes. The latter is the peak of the whole
  // process, so creating the rows counts too.
  const result = { seconds, blockedMs: delay.max / 1e6, memoryMb: process.resourceUsage().maxRSS / 1024, fileMb: statSync(path).size / 1e6 };
  console.log(JSON.stringify(result));
}

async function compare(count) {
  const folder = mkdtempSync(join(tmpdir(), "workbook-"));
  try {
    const bundle = join(folder, "writer.mjs");
    const entryPoints = [join(root, "desktop/exports/publish-record-export.ts")];
    await build({ entryPoints, outfile: bundle, bundle: true, platform: "node", format: "esm", logLevel: "error" });
    // Blocks until the child exits, so the two writers never compete for the processor.
    const run = (name) => {
      const args = [fileURLToPath(import.meta.url), name, bundle, String(count), join(folder, `${name}.xlsx`)];
      return JSON.parse(execFileSync(process.execPath, args, { encoding: "utf8" }));
    };
    const results = { exceljs: run("exceljs"), own: run("own") };
    console.log(`${count} rows`);
    console.table(results);
    const { own, exceljs } = results;
    const share = own.seconds / exceljs.seconds;
    console.log(`time: ${(share * 100).toFixed(0)} % of exceljs (goal: at most ${GOALS.timeShare * 100} %)`);
    // Time and blocking may equal their goals, but memory must stay below its own.
    const isMet = share <= GOALS.timeShare && own.memoryMb < GOALS.memoryMb && own.blockedMs <= GOALS.blockedMs;
    console.log(isMet ? "all goals met" : "a goal was missed");
    process.exitCode = isMet ? 0 : 1;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/**
 * A first argument that names no writer is the row count: `5000` compares with 5000 rows, and no
 * argument with 100,000.
 */
const [first, bundle, count, path] = process.argv.slice(2);
if (first in writers) await measure(first, bundle, Number(count), path);
else await compare(Number(first ?? 100_000));
