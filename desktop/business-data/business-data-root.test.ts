/*
 * Runs resolveBusinessDataRoot against real files in a fresh temporary folder for each test. The
 * groups follow the ways a directory is found: by data id, by user name in older layouts, from the
 * environment or a relocation, and through a migration script for the shared folder. Several tests
 * resolve, damage or move something on disk and resolve again, so the order of their steps
 * matters. Where ownership is in doubt, an error is expected instead of a new directory.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { beforeEach, describe, expect, it } from "vitest";
import { writeAccountMarker } from "./account-marker";
import { activateRoot } from "./relocation-pointer";
import { createAccountDirectoryName, createAccountKey, normalizeAccountUsername } from "./username-directory";
import { resolveBusinessDataRoot } from "./business-data-root";

const dataId = "11111111-2222-4333-8444-555555555555";
const otherId = "99999999-2222-4333-8444-555555555555";

let appDataDir: string;
let userDataDir: string;
let accounts: string;
// Only the base folder exists at first; the other two paths are just names.
beforeEach(() => {
  appDataDir = mkdtempSync(join(tmpdir(), "app-data-"));
  userDataDir = join(appDataDir, "SHEIN Lumora");
  accounts = join(appDataDir, "Quenta工作台", "accounts");
});

/**
 * The default data id applies only to a call without arguments: resolveRoot({ accountUsername })
 * passes no id at all. The empty env keeps the machine's own variables out.
 */
const resolveRoot = (options: object = { dataId }) =>
  resolveBusinessDataRoot({ env: {}, appDataDir, authorizationUserDataDir: userDataDir, coreDir: appDataDir, ...options });

const write = (path: string, content: string | object) => {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, typeof content === "string" ? content : JSON.stringify(content));
};
/**
 * Pairs of bare file name and content; the subfolder is lost.
 */
const readAll = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => [entry.name, readFileSync(join(entry.parentPath, entry.name), "utf8")]);

describe("a member's directory", () => {
  it("is made once and found again, whatever the letter case of the data id", async () => {
    const letters = "abcdefab-2222-4333-8444-555555555555";
    const root = await resolveRoot({ dataId: letters.toUpperCase() });
    expect(root).toMatchObject({
      dataDir: join(accounts, `member-${letters}`),
      databasePath: join(accounts, `member-${letters}`, "db", "app.sqlite3"),
      migrationStatus: "member-data-id",
      dataId: letters,
    });
    // The index by data id, the marker and the member record; no database is made yet.
    const files = readAll(accounts);
    expect(files.map(([name]) => name).sort()).toEqual([
      `${letters}.json`,
      "account-business-data.v1.json",
      "member-data-id.v1.json",
    ]);
    expect(await resolveRoot({ dataId: letters, accountUsername: "later name" })).toEqual(root);
    expect(readAll(accounts)).toEqual(files);
  });

  it("is finished after a first start that was cut short", async () => {
    const directory = join(accounts, `member-${dataId}`);
    // Such a leftover does not count as content, so the directory still passes as new.
    write(join(directory, "account-business-data.v1.json.tmp-1-abc"), "{");
    expect((await resolveRoot()).dataDir).toBe(directory);
  });

  it("is never replaced by a new one", async () => {
    const { dataDir } = await resolveRoot();
    write(join(dataDir, "member-data-id.v1.json"), { schemaVersion: 1, dataId: otherId });
    await expect(resolveRoot()).rejects.toThrow("此数据目录已归属其他会员数据 ID，已停止启动");
    // The index outside the directory survives and shows that data once existed; an empty
    // replacement would hide the loss.
    rmSync(dataDir, { recursive: true });
    await expect(resolveRoot()).rejects.toThrow("会员数据目录或归属记录缺失，请联系管理员核对");
    expect(existsSync(dataDir)).toBe(false);
  });

  it.each([
    ["not JSON", "{", "会员数据 ID 映射无效，请联系管理员核对"],
    ["of another member", { schemaVersion: 1, dataId: otherId, directoryName: "x", accountKey: "a".repeat(64) }, "会员数据 ID 映射无效"],
    ["leading outside", { schemaVersion: 1, dataId, directoryName: "..", accountKey: "a".repeat(64) }, "会员数据 ID 映射无效"],
  ])("is refused with an index %s", async (_, index, message) => {
    // The index is planted before the first resolve, so it is judged before any directory exists.
    // A directory name of two dots would lead out of the accounts folder.
    write(join(accounts, "by-data-id", `${dataId}.json`), index);
    await expect(resolveRoot()).rejects.toThrow(message);
  });

  it("is refused when it is a link or holds unmarked files", async () => {
    mkdirSync(accounts, { recursive: true });
    symlinkSync(tmpdir(), join(accounts, `member-${dataId}`));
    await expect(resolveRoot()).rejects.toThrow("会员数据目录不可用");
    write(join(accounts, `member-${otherId}`, "notes.txt"), "mine");
    await expect(resolveRoot({ dataId: otherId })).rejects.toThrow("账号业务数据目录缺少有效归属标记");
  });
});

describe("directories of earlier versions", () => {
  const accountUsername = "seller";
  const named = () => join(accounts, createAccountDirectoryName(accountUsername));
  const hashed = () => join(accounts, createAccountKey(accountUsername));
  const createOld = (directory: string) => {
    write(join(directory, "db", "app.sqlite3"), "data");
    writeAccountMarker(directory, createAccountKey(accountUsername));
  };

  it("stay where they are under their readable name", async () => {
    createOld(named());
    expect(await resolveRoot({ dataId, accountUsername })).toMatchObject({ dataDir: named(), migrationStatus: "member-data-id" });
    // The first call recorded the link, so the id alone now finds the old directory, and another
    // id cannot claim it.
    expect(await resolveRoot({ dataId })).toMatchObject({ dataDir: named() });
    await expect(resolveRoot({ dataId: otherId, accountUsername })).rejects.toThrow("此数据目录已归属其他会员数据 ID");
  });

  it("move from the hashed to the readable name, also when the move was cut short", async () => {
    createOld(hashed());
    expect(await resolveRoot({ accountUsername })).toMatchObject({ dataDir: named(), migrationStatus: "account-isolated" });
    expect(readFileSync(join(named(), "db", "app.sqlite3"), "utf8")).toBe("data");

    rmSync(named(), { recursive: true });
    createOld(hashed());
    // Renamed, but with the marker still naming the hashed directory: the state between the two
    // steps of the move.
    renameSync(hashed(), named());
    expect(await resolveRoot({ accountUsername })).toMatchObject({ dataDir: named() });

    // Neither directory is preferred when both exist, since either could hold the data that
    // counts.
    createOld(hashed());
    await expect(resolveRoot({ accountUsername })).rejects.toThrow("账号业务数据目录同时存在旧目录和新目录");
  });

  it.each([
    ["con", "_con"],
    ["LPT1.txt", "_LPT1.txt"],
    ["a/b", "a_b"],
    ["...", "member"],
    ["商".repeat(60), "商".repeat(48)],
  ])("are named safely for %s", (username, name) => {
    // Both a/b and a_b lead to the readable part a_b; only the 12 characters of the key can tell
    // such names apart.
    expect(createAccountDirectoryName(username)).toBe(`${name}--${createAccountKey(username).slice(0, 12)}`);
  });

  it("need a valid user name", () => {
    // Each emoji is one character but two UTF-16 units: 128 give a length of 256 and pass, 129 do
    // not.
    expect(normalizeAccountUsername("😀".repeat(128))).toHaveLength(256);
    for (const username of ["😀".repeat(129), " seller", "a\u0007b"]) {
      expect(() => normalizeAccountUsername(username)).toThrow("会员账号标识无效");
    }
  });
});

describe("a directory named from outside", () => {
  it("comes from the environment without a check", async () => {
    // The value is trimmed and taken relative to the working directory; the invalid data id goes
    // unnoticed.
    const env = { TROVEL_BUSINESS_DATA_DIR: " ./data " };
    expect(await resolveRoot({ env, dataId: "invalid" })).toMatchObject({ dataDir: join(process.cwd(), "data"), migrationStatus: "configured" });
    expect(existsSync(accounts)).toBe(false);
  });

  it("comes from a relocation, and stops the start when it is gone", async () => {
    const { dataDir } = await resolveRoot();
    // The last part of the path must stay the same, as the marker names it.
    const target = join(mkdtempSync(join(tmpdir(), "disk-")), basename(dataDir));
    write(join(dataDir, "db", "app.sqlite3"), "data");
    await expect(activateRoot(userDataDir, dataId, dataDir, target)).rejects.toThrow();
    mkdirSync(target);
    // readAll drops subfolders, so the database is put back under db; the marker and the member
    // record come along.
    for (const [name, content] of readAll(dataDir)) write(join(target, name === "app.sqlite3" ? "db/app.sqlite3" : name!), content!);
    await activateRoot(userDataDir, dataId, dataDir, target);
    expect(await resolveRoot()).toMatchObject({ dataDir: target, migrationStatus: "user-relocated", accountScoped: true });

    // The old directory is still there, yet it must not be used silently in place of the lost one.
    rmSync(target, { recursive: true });
    await expect(resolveRoot()).rejects.toThrow("自定义数据磁盘不可用或归属校验失败");
    // The link leads to this member's genuine directory and is still refused.
    symlinkSync(dataDir, target);
    await expect(resolveRoot()).rejects.toThrow("自定义数据磁盘不可用或归属校验失败");
    write(join(userDataDir, "data-locations", `${dataId}.json`), { schemaVersion: 1, dataId: otherId, activeRoot: dataDir });
    await expect(resolveRoot()).rejects.toThrow("自定义数据目录配置无效；不会自动改用旧目录");
  });
});

describe("the folder that members once shared", () => {
  const counts = { copied_bytes: 1, copied_file_count: 1, rewritten_path_count: 0 };
  const migrate = (script: string) => {
    write(join(appDataDir, "business_data_migration.py"), `import json, sys\ntarget = sys.argv[4]\n${script}`);
    const pythonConfig = { binary: "/usr/bin/python3", env: {} };
    // Without a data id or user name the shared folder is used. The host folder gets another name
    // here because the default one is the source of the migration, a case that the last test
    // covers.
    return resolveRoot({ authorizationUserDataDir: join(appDataDir, "host"), pythonConfig });
  };
  // target_dir is added in Python, where the path is known. The JSON sits between single quotes,
  // so it must hold no apostrophe or backslash.
  const print = (result: object) => `print(json.dumps({**json.loads('${JSON.stringify(result)}'), "target_dir": target}))`;

  it("is taken over by the Core's script", async () => {
    const target = join(appDataDir, "Quenta工作台");
    const none = await migrate(print({ ...counts, status: "no-source" }));
    expect(none).toMatchObject({ dataDir: target, markerPath: "", migrationStatus: "no-source", accountScoped: false });
    // The script's word is not enough: without the marker file a finished migration is refused.
    await expect(migrate(print({ ...counts, status: "migrated" }))).rejects.toThrow("业务数据迁移完成标记缺失或无效");
    write(join(target, "business-data-migration.v1.json"), {
      schemaVersion: 1,
      sourceName: "SHEIN Lumora",
      state: "complete",
      targetName: "Quenta工作台",
      files: ["app.sqlite3"],
    });
    expect(await migrate(print({ ...counts, status: "migrated" }))).toMatchObject({ migrationStatus: "migrated", migration: counts });
  });

  it.each([
    ["a log line before the result", `print("hello")\n${print({ ...counts, status: "no-source" })}`, "业务数据迁移组件未返回有效结果"],
    ["a sixth key", print({ ...counts, status: "no-source", more: 1 }), "业务数据迁移结果字段无效"],
    ["a failure with a sentence", `print('{"status":"error","message":" 磁盘已满 "}')\nsys.exit(1)`, "磁盘已满"],
    ["a silent failure", "sys.exit(1)", "业务数据迁移失败，请保留旧数据并联系软件提供方"],
  ])("stays after %s", async (_, script, message) => {
    // An Error compares the whole message, while a string would match a part; this also proves
    // that the spaces around the script's sentence are trimmed.
    await expect(migrate(script)).rejects.toThrow(new Error(message));
  });

  it("is never the host's own folder", async () => {
    await expect(resolveRoot({})).rejects.toThrow("会员授权目录不能作为业务数据迁移源或目标");
  });
});
