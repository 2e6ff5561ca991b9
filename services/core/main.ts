import { connect } from "node:net";
import { parseArgs } from "node:util";
import { allowLostLogLines } from "../shared/lossy-log";
import { createApp } from "./app";
import { readEnvironment } from "./environment";
import { families } from "./families";
import { createCoreServer } from "./server";

allowLostLogLines();
const { values } = parseArgs({
  allowPositionals: true,
  options: {
    host: { type: "string", default: "127.0.0.1" },
    port: { type: "string", default: "17891" },
    "app-dir": { type: "string" },
    "no-access-log": { type: "boolean", default: false },
  },
});
const environment = readEnvironment(process.env);
let app: ReturnType<typeof createApp> | undefined;

const server = createCoreServer({
  token: environment.token,
  accessLog: !values["no-access-log"],
  answer: (call) => (app ? app.answer(call) : Promise.resolve({ status: 503, value: { detail: "本地服务正在启动" } })),
});

function stop(): void {
  // The port first: a host that starts again must not take a dying Core for its own.
  server.close();
  server.closeAllConnections();
  app?.close();
  process.exit(0);
}

server.on("error", (error: NodeJS.ErrnoException) => {
  console.error(error.code === "EADDRINUSE" ? `端口 ${values.port} 已被占用` : `本地服务无法监听：${error.message}`);
  process.exit(1);
});

server.listen(Number(values.port), values.host, () => {
  // Only the holder of the port opens the database, so there are never two.
  app = createApp({ environment, families });
  app.core.scheduler.start();
  console.log(`本地服务已启动：${values.host}:${values.port}`);
});

process.on("SIGTERM", stop);
process.on("SIGINT", stop);

/** A host may end without a word, even before this program has loaded. Then nothing listens on its broker's port any more. */
function endWithHost(broker: URL): void {
  const socket = connect(Number(broker.port), broker.hostname).unref().resume();
  socket.on("error", (error: NodeJS.ErrnoException) => error.code === "ECONNREFUSED" && stop());
  socket.on("close", () => setTimeout(() => endWithHost(broker), 1000).unref());
}

if (environment.brokerUrl) endWithHost(new URL(environment.brokerUrl));
