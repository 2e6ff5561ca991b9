/*
 * Exercises three helpers against a real file system and real shell programs: replacing a file,
 * naming a member's files, and reading a process line by line. The replacement test runs one body
 * over the asynchronous and the synchronous function. The process tests go through one helper that
 * gathers the lines and the outcome.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { replaceFile, replaceFileSync } from "./atomic-file";
import { runLineProcess, type LineProcess } from "./json-line-process";
import { memberFileKey } from "./member-file-key";

it.each([
  ["waiting", replaceFile],
  ["at once", async (...args: Parameters<typeof replaceFileSync>) => replaceFileSync(...args)],
])("replaces a file %s, and leaves nothing behind when it cannot", async (_, replace) => {
  const folder = mkdtempSync(join(tmpdir(), "files-"));
  const path = join(folder, "sub", "file.json");
  await replace(path, "old", { flush: true });
  await replace(path, "new");
  expect(readFileSync(path, "utf8")).toBe("new");
  // The target is a folder that already holds a file, so the replacement has to fail. The listing
  // after it would show a temporary file left beside that folder.
  await expect(replace(join(folder, "sub"), "content")).rejects.toThrow();
  expect(readdirSync(folder)).toEqual(["sub"]);

  // A temporary file that somebody else made is not ours to touch.
  writeFileSync(join(folder, "sub", "taken"), "theirs");
  await expect(replace(path, "newer", { temporaryName: "taken", exclusive: true })).rejects.toThrow("EEXIST");
  expect(readFileSync(join(folder, "sub", "taken"), "utf8")).toBe("theirs");
});

it("names a member's files the same in any letter case", () => {
  expect(memberFileKey("11111111-2222-4333-8444-555555555555")).toBe("cf4c4732fd3b8f8a55b60871");
  expect(memberFileKey("ABCDEF")).toBe(memberFileKey("abcdef"));
});

async function run(script: string, options: Partial<LineProcess> = {}) {
  const lines: string[] = [];
  const args = ["-c", script];
  // The options come last so that a case can replace even the command, as the one with the missing
  // program does.
  const outcome = await runLineProcess({ command: "sh", args, cwd: "/", env: process.env, onLine: (line) => lines.push(line), ...options });
  return { outcome, lines };
}

it("hands over whole lines, also when a character is cut in two", async () => {
  // The octal bytes 344, 272 and 214 together are the UTF-8 form of 二; the pause makes them arrive
  // in two pieces. `cat` then repeats the input, which has no line end, so the last line is
  // completed by the end of the output alone.
  const script = `printf '一\\r\\n'; printf '\\344'; sleep 0.05; printf '\\272\\214\\n'; cat`;
  expect(await run(script, { input: "三" })).toEqual({ outcome: "succeeded", lines: ["一", "二", "三"] });
});

it.each([
  ["fails", "exit 3", {}, "failed"],
  ["writes too much", "yes", { maxOutput: 100_000 }, "too-much-output"],
  ["complains too much", "yes >&2", { maxOutput: 100_000 }, "too-much-output"],
  ["writes an endless line", "cat /dev/zero", { maxLineLength: 1_000 }, "too-much-output"],
  ["is cancelled", "sleep 60; true", { signal: AbortSignal.timeout(50) }, "failed"],
  ["does not exist", "", { command: "/missing/program" }, "not-started"],
])("reports a program that %s", async (_, script, options, outcome) => {
  expect((await run(script, options)).outcome).toBe(outcome);
});
