/*
 * Runs the type check, the linter and two test projects on a fresh build and adds up their
 * results. Each step gives a passed and a failed count, and any failure makes the exit code 1.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { inRepository, root, runMain } from "./lib/repository.mjs";
import { setUp } from "./lib/setup.mjs";

runMain(async () => {
  await setUp();
  const { build } = await import("./lib/build.mjs");
  await build();

  // These run one after another, and a failing step does not stop the next. A check counts as one
  // test, a test project as many.
  const results = [check("类型检查", "typescript/bin/tsc"), check("代码检查", "oxlint/bin/oxlint", "--quiet"), runTests("unit"), runTests("browser")];
  const total = (key) => results.reduce((sum, result) => sum + result[key], 0);
  console.log(`${total("passed")} passed, ${total("failed")} failed`);
  process.exitCode = total("failed") === 0 ? 0 : 1;
});

function check(title, program, ...args) {
  console.log(`${title}…`);
  const succeeded = run(program, ...args) === 0;
  return { passed: Number(succeeded), failed: Number(!succeeded) };
}

function runTests(project) {
  const folder = mkdtempSync(join(tmpdir(), "workbench-results-"));
  const file = join(folder, "results.json");
  try {
    // The default reporter is for the terminal; the JSON file is what the counts are read from.
    const code = run("vitest/vitest.mjs", "run", "--project", project, "--reporter=default", "--reporter=json", `--outputFile.json=${file}`);
    const { numPassedTests: passed, numFailedTests: failed } = JSON.parse(readFileSync(file, "utf8"));
    // A file that cannot even be loaded fails without a failed test.
    return { passed, failed: code === 0 ? failed : Math.max(failed, 1) };
  } catch (error) {
    console.error(`测试没有给出结果：${error.message}`);
    // A run that leaves no readable report counts as one failure, so it cannot pass as zero
    // failed.
    return { passed: 0, failed: 1 };
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function run(program, ...args) {
  // Building the page has put this process into production mode, in which React cannot be tested.
  const env = { ...process.env, NODE_ENV: "test" };
  // Node runs the package's own script directly, without a shell. The status is null when the
  // process was killed, which callers treat as a failure because it is not 0.
  return spawnSync(process.execPath, [inRepository("node_modules", ...program.split("/")), ...args], { cwd: root, stdio: "inherit", env }).status;
}
