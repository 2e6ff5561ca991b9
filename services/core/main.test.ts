/*
 * Starts the Core as a separate process from a freshly built application folder and watches it
 * from outside, through its port, output and exit code. The first test uses the host's Python
 * command line and covers a taken port, a signal and a vanished broker. The second starts the
 * built program directly with a log that cannot be written. Both wait for `/health` before they go
 * on.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { cpSync, existsSync, mkdirSync, mkdtempSync, openSync, rmSync } from "node:fs";
import { createServer, type AddressInfo, type Socket } from "node:net";
import { join, resolve } from "node:path";
import { build } from "esbuild";
import { expect, onTestFinished, test } from "vitest";

const REPOSITORY = resolve(import.meta.dirname, "../..");

/** An application folder of its own: the Core folder as the host knows it, and the build beside it. */
async function installCore(): Promise<string> {
  // Below the repository, so that the packages are found.
  mkdirSync(join(REPOSITORY, ".dev"), { recursive: true });
  const folder = mkdtempSync(join(REPOSITORY, ".dev", "core-test-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // The command runs in the Core folder, where `python3 -m uvicorn` finds this folder ahead of an
  // installed package.
  cpSync(join(import.meta.dirname, "uvicorn"), join(folder, "services/core/uvicorn"), { recursive: true });
  await build({
    entryPoints: [join(import.meta.dirname, "main.ts")], outfile: join(folder, "dist/services/core/main.js"),
    bundle: true, platform: "node", format: "esm", packages: "external",
  });
  return folder;
}

/** None of those that the system hands out: another test would get it before the Core has it. */
async function freePort(): Promise<number> {
  const port = randomInt(20_000, 30_000);
  const server = createServer().listen(port, "127.0.0.1");
  // `once` rejects when the server emits an error, so a taken port gives false and another number
  // is tried.
  const isFree = await once(server, "listening").then(() => true, () => false);
  await new Promise((done) => server.close(done));
  return isFree ? port : freePort();
}

const isHealthy = (port: number) => fetch(`http://127.0.0.1:${port}/health`).then((answer) => answer.ok, () => false);

/**
 * Has no limit of its own: a condition that never holds runs into the test's time limit.
 */
async function until(condition: () => Promise<boolean>): Promise<void> {
  while (!(await condition())) await new Promise((done) => setTimeout(done, 50));
}

test("the host's command line starts the Core; a signal or the host's end stops it", async () => {
  const folder = await installCore();
  const port = await freePort();
  const coreFolder = join(folder, "services/core");
  const command = ["-m", "uvicorn", "compat_entry:app", "--app-dir", coreFolder, "--host", "127.0.0.1", "--port", String(port)];
  const options = {
    cwd: coreFolder,
    env: { ...process.env, TROVEL_DATA_DIR: join(folder, "data"), TROVEL_LOCAL_API_TOKEN: "very-secret-token" },
  };
  // Call it before the process can end: an exit that has already been reported is not reported
  // again.
  const ended = (child: ChildProcess) => new Promise<number | null>((done) => child.on("exit", done));

  const core = spawn("python3", command, options);
  onTestFinished(() => void core.kill("SIGKILL"));
  let output = "";
  core.stdout.on("data", (chunk: Buffer) => (output += chunk.toString()));
  await until(() => isHealthy(port));
  // The port is taken, so the second Core must give up with code 1 while the first keeps running.
  const second = spawn("python3", command, { ...options, stdio: "ignore" });
  expect(await ended(second)).toBe(1);
  const exit = ended(core);
  core.kill("SIGTERM");
  expect(await exit).toBe(0);
  expect(await isHealthy(port)).toBe(false);
  expect(output).not.toContain("secret");

  // A killed host cannot stop its Core. Its broker goes with it, later than the Core's start or before.
  const broker = createServer().listen(0, "127.0.0.1");
  await once(broker, "listening");
  const { port: brokerPort } = broker.address() as AddressInfo;
  const launch = () => spawn("python3", command, {
    ...options, stdio: "ignore", env: { ...options.env, TROVEL_SHEIN_GATEWAY_BROKER_URL: `http://127.0.0.1:${brokerPort}` },
  });
  const outlived = ended(launch());
  // The Core's own connection to its broker, held open for as long as the host lives.
  const [connection] = (await once(broker, "connection")) as [Socket];
  await until(() => isHealthy(port));
  // Closing the server stops new connections but leaves this one open, so it is destroyed as well.
  // The Core then tries again after a second, is refused and stops with code 0.
  broker.close();
  connection.destroy();
  expect(await outlived).toBe(0);
  // Here the broker is gone before the Core starts, so its first attempt is refused already.
  expect(await ended(launch())).toBe(0);
});

// Every write to `/dev/full` fails as on a full disk; systems without that device skip the test.
test.runIf(existsSync("/dev/full"))("a log on a full disk does not end the Core", async () => {
  const folder = await installCore();
  const port = await freePort();
  const log = openSync("/dev/full", "w");
  const env = { ...process.env, TROVEL_DATA_DIR: join(folder, "data") };
  const core = spawn("node", [join(folder, "dist/services/core/main.js"), "--port", String(port)], { env, stdio: ["ignore", log, log] });
  onTestFinished(() => void core.kill("SIGKILL"));
  await until(() => isHealthy(port));
  // Asks twice more after the first healthy answer, as a failed log write could end the process a
  // moment later. An exit code of null means that it has not exited.
  expect([await isHealthy(port), await isHealthy(port), core.exitCode]).toEqual([true, true, null]);
});
