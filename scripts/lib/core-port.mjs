import { connect } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { PlainFailure } from "./repository.mjs";

const PORT = 17891;
const PATIENCE_MS = 10_000;

/** A local service left by a run that was killed ends by itself within seconds; anything else is in the way. */
export async function requireFreeCorePort() {
  const end = Date.now() + PATIENCE_MS;
  while (await isTaken()) {
    if (Date.now() < end && (await mayBeCore())) await wait(500);
    else if (await isTaken()) throw new PlainFailure(`本地服务端口 ${PORT} 已被其他程序占用，请关闭占用该端口的程序后重试。`);
  }
}

function isTaken() {
  return new Promise((resolve) => {
    const socket = connect(PORT, "127.0.0.1");
    socket.on("connect", () => {
      socket.destroy();
      resolve(true);
    });
    socket.on("error", () => resolve(false));
  });
}

/** A busy one may not answer in time. */
async function mayBeCore() {
  try {
    const answer = await fetch(`http://127.0.0.1:${PORT}/health`, { signal: AbortSignal.timeout(1000) });
    return (await answer.json()).service === "Trovel Core";
  } catch (error) {
    return error.name === "TimeoutError";
  }
}
