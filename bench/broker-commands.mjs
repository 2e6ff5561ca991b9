// The gateway broker's own time per command against a bare HTTP server that does the same JSON work:
// node bench/broker-commands.mjs [commands per round]
// The callers live in a process of their own; what counts is the time that the serving thread is busy.
import { fork } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer, request } from "node:http";
import { dirname, join } from "node:path";
import { performance } from "node:perf_hooks";
import { fileURLToPath, pathToFileURL } from "node:url";
import { build } from "esbuild";

/**
 * The highest ratio of medians that counts as reached. It is held against the worst of the cases,
 * so a good average cannot hide one slow command.
 */
const GOAL = 1.5;
const ROUNDS = 9;
const CALLERS = 8;
const root = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Bundles the broker and its test samples into one module and loads it into this process, because
 * the event loop that is measured has to be the one that serves the commands.
 */
async function loadBroker() {
  const folder = mkdtempSync(join(root, "node_modules", ".broker-"));
  const outfile = join(folder, "broker.mjs");
  try {
    await build({
      stdin: {
        contents: `export * from "./shein-gateway-broker"; export { commandFor, publication } from "./test-samples";`,
        resolveDir: join(root, "desktop", "gateway"),
      },
      outfile,
      bundle: true,
      platform: "node",
      format: "esm",
      logLevel: "error",
    });
    // The await matters: without it the finally block would delete the folder while the import may
    // still have to read the file.
    return await import(pathToFileURL(outfile).href);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Reads, copies what the broker has to copy, and answers; no route, no capability, no contract. */
async function startBareServer(answer, copiesPayload) {
  // The body is gathered in full before it is parsed, and the answer goes through JSON twice: once
  // as the copy, once as the text that is sent.
  const server = createServer((incoming, outgoing) => {
    const chunks = [];
    incoming.on("data", (chunk) => chunks.push(chunk));
    incoming.on("end", () => {
      const command = JSON.parse(Buffer.concat(chunks).toString());
      if (copiesPayload) command.payload = JSON.parse(JSON.stringify(command.payload));
      const text = JSON.stringify({ ok: true, data: JSON.parse(JSON.stringify(answer)) });
      // The length has to be in bytes. The Chinese titles take three bytes per character in UTF-8,
      // so the length of the string would cut the answer short.
      outgoing.writeHead(200, { "Content-Type": "application/json", "Content-Length": Buffer.byteLength(text) });
      outgoing.end(text);
    });
  });
  // Port 0 lets the system choose a free port; measure reads it from the server's address
  // afterwards.
  await new Promise((resolve) => server.listen(0, "127.0.0.1", resolve));
  return server;
}

function callOnce(origin, authorization, body) {
  return new Promise((resolve, reject) => {
    const headers = { Authorization: authorization, "Content-Type": "application/json", "Content-Length": Buffer.byteLength(body) };
    // Without an agent each call opens a connection of its own, so accepting connections is part
    // of the time of both servers alike.
    const call = request(`${origin}/v1/commands`, { method: "POST", agent: false, headers }, (reply) => {
      // Nobody reads the reply's body, but it has to be drained, or its end event would not come
      // and the call would hang.
      reply.resume();
      reply.on("end", () => (reply.statusCode === 200 ? resolve() : reject(new Error(`status ${reply.statusCode}`))));
    });
    call.on("error", reject);
    call.end(body);
  });
}

/** The callers' process: makes the calls that it is told to make, and reports their end. */
function serveCalls() {
  process.on("message", async ({ origin, authorization, body, count }) => {
    // All loops share this counter. Test and decrement happen with no await between them, so
    // exactly count calls are made: with 600 and eight loops, the last tests take it from 0 down
    // to -8.
    let left = count;
    const keepCalling = async () => {
      while (left-- > 0) await callOnce(origin, authorization, body);
    };
    await Promise.all(Array.from({ length: CALLERS }, keepCalling));
    process.send("done");
  });
}

/**
 * Sends one batch to the callers and gives the serving thread's busy time per command in
 * microseconds: 120 ms of activity over 600 commands gives 200. It counts whatever this thread
 * does meanwhile, so batches must not overlap.
 */
async function busyTimePerCommand(callers, target) {
  const before = performance.eventLoopUtilization();
  const done = new Promise((resolve, reject) => {
    callers.once("message", resolve);
    // A failed call is an unhandled rejection in the callers' process and ends it. This listener
    // turns that into an error here, where the wait for "done" would otherwise last for ever.
    callers.once("exit", () => reject(new Error("the callers ended early")));
  });
  callers.send(target);
  await done;
  // The process lives on for the next batch, so the listener of this one has to go, or one more
  // would be left behind with each round.
  callers.removeAllListeners("exit");
  return (performance.eventLoopUtilization(before).active / target.count) * 1_000;
}

/**
 * Every place holds the same object, which is enough here: JSON writes it out in full each time.
 */
const repeat = (length, value) => Array.from({ length }, () => value);
const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

async function measure(count) {
  const { createSheinGatewayBroker, CAPABILITY_SCHEME, commandFor, publication } = await loadBroker();
  const sku = { supplier_sku: "S10001-A-M", cost_price: "12.50", stock: 20, weight: "350", attribute_value_id: 112_233 };
  const skc = { ...publication.skc_list[0], image_info: { image_url: "https://img.example.com/1.jpg" }, sku_list: repeat(8, sku) };
  const product = { spu_name: "p2601011234", title: "女士纯棉短袖 T 恤", status: 2, price: "12.50", images: ["https://img.example.com/1.jpg"] };
  const cases = [
    ["store read", commandFor("query_brand_list"), { brands: repeat(20, { brand_code: "b1", brand_name: "品牌" }) }, false],
    ["product search", commandFor("search_products"), { items: repeat(100, product), total: 100 }, false],
    ["publication", { ...commandFor("publish_or_edit"), payload: { ...publication, skc_list: repeat(12, skc) } }, { spu_name: "p1" }, true],
  ];

  const callers = fork(fileURLToPath(import.meta.url), ["callers"]);
  let worst = 0;
  try {
    for (const [name, command, answer, copiesPayload] of cases) {
      // The answer is ready at once, so the broker never waits for a store and its time is its own
      // work.
      const broker = createSheinGatewayBroker({ authorizeRequest: async () => answer });
      const { origin, capability } = await broker.start();
      const bare = await startBareServer(answer, copiesPayload);
      const target = { authorization: `${CAPABILITY_SCHEME} ${capability}`, body: JSON.stringify(command), count };
      const times = { broker: [], bare: [] };
      // The first rounds warm both servers up. They take turns, so that a busy machine slows both.
      for (let round = -3; round < ROUNDS; round += 1) {
        const bareTime = await busyTimePerCommand(callers, { ...target, origin: `http://127.0.0.1:${bare.address().port}` });
        const brokerTime = await busyTimePerCommand(callers, { ...target, origin });
        // Rounds -3 to -1 are thrown away; rounds 0 to 8 give the nine values of which the median
        // takes the fifth.
        if (round < 0) continue;
        times.bare.push(bareTime);
        times.broker.push(brokerTime);
      }
      await broker.stop();
      bare.close();
      const ratio = median(times.broker) / median(times.bare);
      worst = Math.max(worst, ratio);
      console.log(`${name}: broker ${median(times.broker).toFixed(0)} µs, bare server ${median(times.bare).toFixed(0)} µs, ratio ${ratio.toFixed(2)}`);
    }
  } finally {
    // The channel to the callers would keep this process running, after a failure too.
    callers.kill();
  }
  console.log(`${worst <= GOAL ? "reached" : "MISSED"}: at most ${GOAL} times the bare server, here ${worst.toFixed(2)}`);
  process.exitCode = worst <= GOAL ? 0 : 1;
}

if (process.argv[2] === "callers") serveCalls();
else await measure(Number(process.argv[2] ?? 600));
