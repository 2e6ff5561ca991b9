import type { Writable } from "node:stream";

/**
 * A full disk must not end a service: a line that its log can't take is lost. The failure stops below the stream,
 * so that the log goes on once there is room again.
 */
export function allowLostLogLines(streams: Writable[] = [process.stdout, process.stderr]): void {
  for (const stream of streams) {
    const write = stream._write.bind(stream);
    stream._write = (chunk, encoding, done) => write(chunk, encoding, () => done());
  }
}
