// Reads of a store, relayed one after the other from the broker to the development member service:
// node bench/relayed-reads.mjs [count]
// The host's own share runs from the arrival of a read at the broker to the end of its answer, less the time in which the
// host waits for the member service.
import { spawnSync } from "node:child_process";
import { subscribe } from "node:diagnostics_channel";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { performance } from "node:perf_hooks";
import { fileURLToPath, pathToFileURL } from "node:url";
import { build } from "../scripts/lib/build.mjs";
import { startMemberService } from "../scripts/lib/member-service.mjs";
import { inRepository } from "../scripts/lib/repository.mjs";

const GOAL_MS = 2;
/** Reads before the measured ones: the first of a run compile the code that all use. */
const WARM_UP = 20;
const STORE_ID = "7100001";

async function prepare(count) {
  await build();
  const esbuild = await import("esbuild");
  const bundle = inRepository("dist", "bench", "relay.mjs");
  await esbuild.build({
    stdin: {
      contents: `export { createAccountSession } from "./account/account-session"; export { createSheinGatewayBroker } from "./gateway/shein-gateway-broker";`,
      resolveDir: inRepository("desktop"),
    },
    outfile: bundle,
    bundle: true,
    platform: "node",
    format: "esm",
    packages: "external",
    logLevel: "error",
  });
  const folder = mkdtempSync(join(tmpdir(), "relay-"));
  const service = startMemberService(folder);
  try {
    const member = await service.ready;
    // The certificate has to be known before a process starts.
    const env = { ...process.env, NODE_EXTRA_CA_CERTS: member.caFile };
    const args = [fileURLToPath(import.meta.url), "measure", bundle, count, JSON.stringify(member)];
    process.exitCode = spawnSync(process.execPath, args, { env, stdio: "inherit" }).status ?? 1;
  } finally {
    service.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** A session of the development account, resumed as at the start of the host. */
async function openSession({ createAccountSession }, { baseUrl, account }, fetchImpl) {
  const response = await fetch(`${baseUrl}api/v1/plugin/login`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ ...account, deviceName: "bench", pluginVersion: "1.0.0" }),
  });
  const { data } = await response.json();
  const session = createAccountSession({
    platform: {},
    config: { apiBaseUrl: baseUrl, requestTimeoutMs: 25_000 },
    fetchImpl,
    appVersion: "1.0.0",
    storage: { loadSession: async () => data, saveSession: async () => ({ revision: 1 }), clearSession: async () => {} },
  });
  const result = await session.authorize();
  if (result.status !== "authorized") throw new Error(`The sign-in failed: ${result.reason}`);
  return session;
}

async function measure(bundle, count, member) {
  const host = await import(pathToFileURL(bundle).href);
  let waited = 0;
  const fetchImpl = async (url, init) => {
    const start = performance.now();
    const response = await fetch(url, init);
    const body = await response.arrayBuffer();
    // Putting the answer together again is the measurement's own work.
    const answer = new Response(body, response);
    waited += performance.now() - start;
    return answer;
  };
  const session = await openSession(host, member, fetchImpl);
  const broker = host.createSheinGatewayBroker({ authorizeRequest: session.executeSheinCommand, logger: console });
  const { origin, capability } = await broker.start();
  const headers = { Authorization: `LumoraCapability ${capability}`, "Content-Type": "application/json" };
  const body = JSON.stringify({ storeId: STORE_ID, operation: "query_site_list", payload: {} });

  let arrival = 0;
  const all = [];
  subscribe("http.server.request.start", () => {
    arrival = performance.now();
    waited = 0;
  });
  subscribe("http.server.response.finish", () => all.push(performance.now() - arrival - waited));
  let start = 0;
  for (let index = 0; index < WARM_UP + count; index += 1) {
    if (index === WARM_UP) start = performance.now();
    const response = await fetch(`${origin}/v1/commands`, { method: "POST", headers, body });
    const answer = await response.json();
    if (!answer.ok) throw new Error(`Read ${index + 1} failed: ${JSON.stringify(answer)}`);
  }
  const total = performance.now() - start;
  await broker.stop();
  session.dispose();

  const shares = all.slice(WARM_UP).sort((a, b) => a - b);
  const at = (part) => shares[Math.min(count - 1, Math.floor(part * count))].toFixed(2);
  console.log(`${count} reads in ${(total / 1000).toFixed(2)} s`);
  console.log(`the host's own share of each, in ms: median ${at(0.5)}, 99 % below ${at(0.99)}, longest ${at(1)}`);
  const above = shares.filter((share) => share >= GOAL_MS).length;
  console.log(above === 0 ? `goal met: each below ${GOAL_MS} ms` : `goal missed: ${above} of ${count} took ${GOAL_MS} ms or more`);
  process.exitCode = above === 0 ? 0 : 1;
}

const [first = "1000", bundle, count, member] = process.argv.slice(2);
if (first === "measure") await measure(bundle, Number(count), JSON.parse(member));
else await prepare(first);
