/*
 * Drives a fake logger through the console guard, with one closed-pipe error and one other error
 * queued in that order.
 */
import { expect, it, vi } from "vitest";
import { configureLogging } from "./configure-logging";

const failWith = (code: string) => () => {
  throw Object.assign(new Error(code), { code });
};

it("drops console lines when the pipe has closed, and no other failure", () => {
  const logger = { transports: { console: { level: "silly" as unknown, writeFn: vi.fn<(options: unknown) => void>() } } };
  // Taken before the guard replaces the property, so this stays the inner mock.
  const { writeFn } = logger.transports.console;
  configureLogging(configureLogging(logger));
  const guarded = logger.transports.console.writeFn;
  writeFn.mockImplementationOnce(failWith("EPIPE")).mockImplementationOnce(failWith("EIO"));
  expect(() => guarded({})).not.toThrow();
  expect(() => guarded({})).toThrow("EIO");
  expect(logger.transports.console.level).toBe("silly");
  // The level is switched off even on an output that is already guarded.
  expect(configureLogging(logger, { isPackaged: true }).transports.console.level).toBe(false);
});
