import { createHash } from "node:crypto";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Where the running application of a state folder listens for further starts. */
export function instanceSocket(folder) {
  const name = `workbench-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
  return process.platform === "win32" ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
}

/** Brings the running application to the front; false when none runs. */
export function showRunningInstance(folder) {
  return new Promise((resolve) => {
    const socket = connect(instanceSocket(folder));
    socket.on("connect", () => socket.end());
    socket.on("close", (failed) => resolve(!failed));
    socket.on("error", () => {});
  });
}
