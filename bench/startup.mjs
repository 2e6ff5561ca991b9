// From `npm start` to the usable workbench on a set-up machine, for a member who is signed in already.
// Run by hand: node bench/startup.mjs [number of starts]. The budget holds for what is neither the local service's,
// the browser's nor the build check's own time.
import { spawn, spawnSync } from "node:child_process";
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { chromium } from "playwright-core";

const root = join(import.meta.dirname, "..");
const BUDGET_MS = 1000;
const STEP_MS = 10;
const DEADLINE_MS = 60_000;
const starts = Number(process.argv[2] ?? 5);
const folder = mkdtempSync(join(tmpdir(), "workbench-startup-"));

/** Asks again and again until there is an answer; resolves with it and the moment it came. */
async function moment(name, ask) {
  const end = performance.now() + DEADLINE_MS;
  while (performance.now() < end) {
    const value = await ask();
    if (value) return { value, at: performance.now() };
    await wait(STEP_MS);
  }
  throw new Error(`${name}: nothing after ${DEADLINE_MS / 1000} s`);
}

const getJson = (url) => fetch(url).then((answer) => (answer.ok ? answer.json() : undefined), () => undefined);

/** Appears with the first process whose command line holds all the parts. */
const processWith = (...parts) => () =>
  readdirSync("/proc").some((pid) => {
    if (!/^\d+$/.test(pid)) return false;
    try {
      const command = readFileSync(`/proc/${pid}/cmdline`, "utf8");
      return parts.every((part) => command.includes(part));
    } catch {
      return false; // ended meanwhile
    }
  });

/** Written by the browser of a host window for whoever wants to look into it; a closed one leaves it behind. */
function addressFiles(profile) {
  const appData = join(folder, "app-data");
  const users = existsSync(appData) ? readdirSync(appData) : [];
  return users.map((name) => join(appData, name, "browser", profile, "DevToolsActivePort")).filter((file) => existsSync(file));
}

/** The browser of a host window: when its process appeared, when its window could be used, and its address. */
async function browserWindow(profile) {
  const started = await moment("browser", processWith(`--user-data-dir=${folder}`, `browser/${profile}`));
  const { value: address } = await moment("browser address", () => {
    const [port] = addressFiles(profile).map((file) => readFileSync(file, "utf8").split("\n")[0]);
    return port && `http://127.0.0.1:${port}`;
  });
  const opened = await moment("window", async () => (await getJson(`${address}/json/list`))?.some(({ type }) => type === "page"));
  return { from: started.at, to: opened.at, address };
}

async function connect(address) {
  const browser = await chromium.connectOverCDP(address);
  const [page] = browser.contexts()[0].pages();
  page.on("dialog", () => {}); // the host answers
  return { page, disconnect: () => browser.close() };
}

function startApplication() {
  for (const file of addressFiles("default")) rmSync(file);
  const child = spawn("npm", ["start"], {
    cwd: root,
    detached: true,
    stdio: ["ignore", "pipe", "inherit"],
    env: { ...process.env, WORKBENCH_DEV_DIR: folder, WORKBENCH_HEADLESS: "1", WORKBENCH_REMOTE_DEBUGGING: "1" },
  });
  let output = "";
  child.stdout.on("data", (text) => (output += text));
  const exited = new Promise((resolve) => child.once("exit", resolve));
  return {
    output: () => output,
    async stop() {
      process.kill(-child.pid, "SIGINT");
      await exited;
      await moment("end of the local service", async () => !(await getJson("http://127.0.0.1:17891/health")));
    },
  };
}

async function signIn() {
  const application = startApplication();
  const { page, disconnect } = await connect((await browserWindow("account-signin")).address);
  const [, username, password] = /开发账号：(\S+)\s+密码：(\S+)/.exec(application.output());
  await page.fill("#login-username", username);
  await page.fill("#login-password", password);
  await page.click("#login-submit:enabled");
  await disconnect();
  const main = await connect((await browserWindow("default")).address);
  await main.page.locator(".app-header").waitFor();
  await main.disconnect();
  await application.stop();
}

/** Time that the spans cover together, counted once where they overlap. */
function covered(spans) {
  let total = 0;
  let end = -Infinity;
  for (const { from, to } of [...spans].sort((a, b) => a.from - b.from)) {
    total += Math.max(0, to - Math.max(from, end));
    end = Math.max(end, to);
  }
  return total;
}

async function buildCheck() {
  const from = performance.now();
  const { build } = await import("../scripts/lib/build.mjs");
  await build();
  return performance.now() - from;
}

async function measure(check) {
  const from = performance.now();
  const application = startApplication();
  const service = (async () => {
    const started = await moment("local service", processWith("compat_entry:app"));
    const answered = await moment("health", async () => (await getJson("http://127.0.0.1:17891/health"))?.status === "ok");
    return { from: started.at, to: answered.at };
  })();
  const browser = await browserWindow("default");
  const { page, disconnect } = await connect(browser.address);
  // Asks in every frame, where a locator would look again only after up to half a second.
  await page.waitForFunction(() => document.querySelector(".app-header")?.checkVisibility() && document.querySelector(".app-content > *"), undefined, { polling: "raf" });
  const total = performance.now() - from;
  const core = await service;
  await disconnect();
  await application.stop();
  return {
    total,
    "build check": check,
    browser: browser.to - browser.from,
    "local service": core.to - core.from,
    "up to the browser": browser.from - from - check,
    "after both": from + total - Math.max(browser.to, core.to),
    "empty process": emptyProcess(),
    own: total - check - covered([browser, core]),
  };
}

/** Shows how busy the machine is: 40 ms on an idle one. */
function emptyProcess() {
  const from = performance.now();
  spawnSync(process.execPath, ["-e", "0"]);
  return performance.now() - from;
}

const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];

try {
  await buildCheck(); // builds when needed
  await signIn();
  const runs = [];
  for (let run = 0; run < starts; run += 1) runs.push(await measure(await buildCheck()));
  for (const name of Object.keys(runs[0])) {
    const values = runs.map((run) => run[name]);
    console.log(`${name.padEnd(18)} median ${median(values).toFixed(0).padStart(5)} ms   (${values.map((value) => value.toFixed(0)).join(", ")})`);
  }
  const own = median(runs.map((run) => run.own));
  console.log(`budget of ${BUDGET_MS} ms for our own time: ${own < BUDGET_MS ? "kept" : "exceeded"}`);
  process.exitCode = own < BUDGET_MS ? 0 : 1;
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
}
