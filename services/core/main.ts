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

if (environment.token) {
  const parent = process.ppid;
  setInterval(() => {
    if (process.ppid !== parent) stop();
  }, 1000).unref();
}
