import { createHash } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/**
 * Holds the state folder for as long as this process lives. Nothing when another start holds it already;
 * that one gets a "connection" for each further start.
 */
export async function holdInstance(folder) {
  const name = `workbench-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
  const address = process.platform === "win32" ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
  const instance = await listen(address);
  if (instance || (await isAnswered(address))) return instance;
  // A killed process leaves the socket's file behind.
  if (process.platform !== "win32") rmSync(address, { force: true });
  return listen(address);
}

function listen(address) {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => socket.on("error", () => {}).end());
    server.once("error", (error) => (error.code === "EADDRINUSE" ? resolve(undefined) : reject(error)));
    server.listen(address, () => resolve(server.unref()));
  });
}

function isAnswered(address) {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.on("connect", () => socket.end());
    socket.on("close", (failed) => resolve(!failed));
    socket.on("error", () => {});
  });
}
