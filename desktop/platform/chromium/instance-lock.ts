import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";

/** Holds a local socket for as long as this process lives; a further start connects to it and ends. */
export async function takeInstanceLock(address: string, onSecondLaunch: () => void): Promise<boolean> {
  if (await listen(address, onSecondLaunch)) return true;
  if (await isAnswered(address)) return false;
  // A killed process leaves the socket's file behind.
  if (process.platform !== "win32") rmSync(address, { force: true });
  return listen(address, onSecondLaunch);
}

function listen(address: string, onSecondLaunch: () => void): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      socket.on("error", () => {});
      socket.end();
      onSecondLaunch();
    });
    server.once("error", (error: NodeJS.ErrnoException) => (error.code === "EADDRINUSE" ? resolve(false) : reject(error)));
    server.listen(address, () => {
      server.unref();
      resolve(true);
    });
  });
}

function isAnswered(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.once("connect", () => {
      socket.destroy();
      resolve(true);
    });
    socket.once("error", () => resolve(false));
  });
}
