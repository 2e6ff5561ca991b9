import { join } from "node:path";
import logger from "electron-log/node";

/** What the host's units log through: a line with its area prefix, often followed by one record of named values. */
export interface HostLogger {
  info(message: string, details?: unknown): void;
  warn(message: string, details?: unknown): void;
  error(message: string, details?: unknown): void;
}

interface ConsoleOutput {
  level: unknown;
  writeFn(options: never): void;
}

const GUARDED = Symbol("console output guarded");

const isClosedPipe = (error: unknown) => error instanceof Error && "code" in error && error.code === "EPIPE";

/**
 * Keeps console output from ending the host: an installed build may inherit a console pipe that closes early, so it
 * writes nothing there, and a closed pipe never counts as a failure.
 */
export function configureLogging<L extends { transports?: { console?: ConsoleOutput } }>(
  target: L,
  { isPackaged = false }: { isPackaged?: boolean } = {},
): L {
  const output = target.transports?.console;
  if (!output) return target;
  if (isPackaged) output.level = false;
  if (GUARDED in output) return target;

  const write = output.writeFn;
  output.writeFn = (options) => {
    try {
      write.call(output, options);
    } catch (error) {
      if (!isClosedPipe(error)) throw error;
    }
  };
  Object.defineProperty(output, GUARDED, { value: true });
  return target;
}

/** The host's log. Its file lies in the given folder as soon as that is known. */
export function createHostLogger(options: { isPackaged: boolean; folder: () => string | undefined }): HostLogger {
  const { file } = logger.transports;
  file.setAppName("Corvel ERP");
  file.resolvePathFn = (variables) => join(options.folder() ?? variables.libraryDefaultDir, variables.fileName ?? "main.log");
  return configureLogging(logger, options);
}
