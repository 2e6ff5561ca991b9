/*
 * Runs the Core's Python helper scripts as real processes on temporary folders and judges them by
 * exit code, JSON lines and the files they leave. Two scripts copy data folders that `fillData`
 * prepares through the real store, so the copied database can be opened again and read. The export
 * script instead gets the address of a live Core server within the test's own process.
 */
import { spawn, spawnSync } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { createApp } from "./app";
import { readEnvironment } from "./environment";
import { families } from "./families";
import { createCoreServer } from "./server";
import { openStore } from "./store";

const CORE_FOLDER = import.meta.dirname;
const DATA_ID = "11111111-2222-4333-8444-555555555555";

/**
 * Waits for the script to end and parses every line it printed, so a script that prints nothing,
 * or anything but JSON, fails the test here. `-B` keeps Python from writing bytecode beside the
 * scripts.
 */
function run(script: string, args: string[]) {
  const { status, stdout } = spawnSync("python3", ["-B", join(CORE_FOLDER, script), ...args], { cwd: CORE_FOLDER, encoding: "utf8" });
  const lines = stdout.trim().split("\n").map((line) => JSON.parse(line) as Record<string, unknown>);
  return { status, lines, last: lines.at(-1) ?? {} };
}

const temporaryFolder = () => mkdtempSync(join(tmpdir(), "helpers-"));

/**
 * Leaves three files: a database, a picture with a Chinese name and the note of the owner's id.
 * The store is closed before a script reads the folder, so no open connection is left on the
 * database.
 */
function fillData(folder: string): void {
  const store = openStore(join(folder, "db", "app.sqlite3"));
  store.value("greeting", "").set("你好");
  store.close();
  mkdirSync(join(folder, "assets", "products"), { recursive: true });
  writeFileSync(join(folder, "assets", "products", "图片.jpg"), "picture");
  writeFileSync(join(folder, "member-data-id.v1.json"), JSON.stringify({ schemaVersion: 1, dataId: DATA_ID }));
}

function greetingIn(folder: string): string {
  const store = openStore(join(folder, "db", "app.sqlite3"));
  const greeting = store.value("greeting", "").get();
  store.close();
  return greeting;
}

test("old shared data is copied once, and never over other data", () => {
  const root = temporaryFolder();
  const [source, target] = [join(root, "SHEIN Lumora"), join(root, "Quenta工作台")];
  const migrate = () => run("business_data_migration.py", ["--source-dir", source, "--target-dir", target]);
  // The source folder does not exist yet, and that counts as success, not as an error.
  expect(migrate()).toMatchObject({ status: 0, last: { status: "no-source", target_dir: target } });

  fillData(source);
  writeFileSync(join(source, "window-state.json"), "{}");
  const { status, lines } = migrate();
  expect(status).toBe(0);
  // Two files, the database and the picture: the window state and the owner's id stay behind, as
  // the folder listing below confirms.
  expect(lines).toEqual([{
    status: "migrated", target_dir: target, copied_bytes: expect.any(Number), copied_file_count: 2, rewritten_path_count: 0,
  }]);
  expect(greetingIn(target)).toBe("你好");
  expect(readdirSync(target).sort()).toEqual(["assets", "business-data-migration.v1.json", "db"]);
  const marker = JSON.parse(readFileSync(join(target, "business-data-migration.v1.json"), "utf8")) as { files: string[] };
  expect(marker).toMatchObject({ schemaVersion: 1, sourceName: "SHEIN Lumora", state: "complete", targetName: "Quenta工作台" });
  expect(marker.files).toHaveLength(2);
  expect(migrate().last.status).toBe("already-migrated");

  // Without the marker the same files count as foreign data, so the script must refuse instead of
  // copying again.
  rmSync(join(target, "business-data-migration.v1.json"));
  expect(migrate()).toMatchObject({ status: 1, last: { status: "error", message: "目标目录已有其他业务数据，未覆盖任何文件" } });
});

test("a data folder is copied and proved, and the original stays", () => {
  const root = temporaryFolder();
  const source = join(root, "member-data");
  const target = join(root, "new disk", "member-data");
  // Only the parent is made: a target that exists already is refused, as the last step shows.
  mkdirSync(join(root, "new disk"));
  fillData(source);
  const relocate = (mode: string, id = DATA_ID) =>
    run("data_relocation.py", ["--mode", mode, "--source", source, "--target", target, "--data-id", id]);

  // Three files here, because the owner's id moves along. Neither the preview nor the refused id
  // may leave a target behind, or the real move after them would fail.
  expect(relocate("preview").lines).toEqual([{ result: { bytes: expect.any(Number), files: 3 } }]);
  expect(relocate("migrate", "22222222-2222-4333-8444-555555555555")).toMatchObject({ status: 1, last: { error: "数据目录不属于当前会员账号" } });
  const { status, lines, last } = relocate("migrate");
  expect(status).toBe(0);
  expect(last).toEqual({ result: { status: "verified", source, target, data_id: DATA_ID } });
  expect(lines.slice(0, -1).every((line) => "progress" in line)).toBe(true);
  expect([greetingIn(source), greetingIn(target)]).toEqual(["你好", "你好"]);
  expect(relocate("migrate")).toMatchObject({ status: 1, last: { error: "目标位置已有同名目录，请选择其他目录" } });
});

// Each case names the damage and does it to a filled source just before the move.
test.each([
  ["a damaged database", (source: string) => writeFileSync(join(source, "db", "app.sqlite3"), "no database at all")],
  ["a link that leads out", (source: string) => symlinkSync("/etc", join(source, "assets", "etc"))],
])("%s ends the move without a trace", (_, spoil) => {
  const root = temporaryFolder();
  const source = join(root, "member-data");
  mkdirSync(join(root, "disk"));
  fillData(source);
  spoil(source);
  const target = join(root, "disk", "member-data");
  const { status, last } = run("data_relocation.py", ["--mode", "migrate", "--source", source, "--target", target, "--data-id", DATA_ID]);
  expect(status).toBe(1);
  expect(last.error).toEqual(expect.any(String));
  // Neither the target nor a half-finished copy under another name may remain.
  expect(readdirSync(join(root, "disk"))).toEqual([]);
});

test("the export packs the selected products with their pictures", async () => {
  const folder = temporaryFolder();
  const app = createApp({ environment: readEnvironment({ TROVEL_DATA_DIR: join(folder, "data") }), families });
  const server = createCoreServer({ token: "secret", accessLog: false, answer: app.answer });
  // Port 0 lets the system choose a free port, which the order below reads back from the server.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
    app.close();
  });
  app.core.store.collection("products").patch("product-us-001", { title: "=1+1\ud83d" } as object); // cut in the middle of an emoji
  // Two of the three chosen products exist; the third must end as a warning and not stop the
  // export.
  const order = {
    selection: ["product-us-001", "product-us-003", "product-gone"],
    filters: { target_market: "US" },
    api_base_url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    local_api_token: "secret",
    work_dir: folder,
  };
  // Must not be `spawnSync`: that would block this process, and with it the server whose address
  // the script is given.
  const child = spawn("python3", ["-B", "-X", "utf8", join(CORE_FOLDER, "app/services/miaoshou_export.py")], { cwd: CORE_FOLDER });
  let output = "";
  child.stdout.on("data", (chunk: Buffer) => (output += chunk.toString()));
  child.stdin.end(`${JSON.stringify(order)}\n`);
  // "close" comes after the output streams have ended, while "exit" may come before the last lines
  // are read.
  const code = await new Promise((resolve) => child.on("close", resolve));
  const lines = output.trim().split("\n").map((line) => JSON.parse(line) as Record<string, unknown>);
  expect(code).toBe(0);
  expect(lines.filter((line) => line.type === "progress")).toHaveLength(2);
  const archive = join(folder, "妙手素材包.zip");
  expect(lines.at(-1)).toMatchObject({
    type: "result", archive, product_count: 2, sku_count: 15, warnings: ["商品 product-gone 已不存在，已跳过"],
  });
  expect(existsSync(archive)).toBe(true);
  // UTF-8 mode lets Python print the Chinese file names whatever the machine's locale is.
  const listing = spawnSync("python3", ["-m", "zipfile", "-l", archive], { encoding: "utf8", env: { ...process.env, PYTHONUTF8: "1" } });
  expect(listing.stdout).toContain("导出清单.json");
  const table = spawnSync("python3", ["-c", "import sys, zipfile; sys.stdout.buffer.write(zipfile.ZipFile(sys.argv[1]).read('商品资料.csv'))", archive], { encoding: "utf8" });
  // The commas on both sides show the whole cell: the formula is marked with an apostrophe, and
  // the half emoji has left nothing behind.
  expect(table.stdout).toContain(",'=1+1,");
});
