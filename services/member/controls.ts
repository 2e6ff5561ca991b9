import { refuse } from "./errors";

/** What the next matching calls suffer instead of, or beside, their answer. */
export interface Fault {
  /** The end of the path, such as "login" or "operations/publish_or_edit". */
  path: string;
  times: number;
  delayMs?: number;
  status?: number;
  code?: string;
  retryAfter?: number;
  malformed?: boolean;
  /** Perform the call, then lose its answer. */
  afterEffect?: boolean;
}

export type ControlHandler = (body: Record<string, unknown>) => unknown;

/** Test controls under `/__dev/`: faults to come, calls received, and what a route family adds. */
export interface Controls {
  record(method: string, path: string, body: unknown): void;
  takeFault(path: string): Fault | undefined;
  handle(method: string, name: string, body: Record<string, unknown>): unknown;
}

const KEPT_CALLS = 500;

export function createControls(handlers: Record<string, ControlHandler>): Controls {
  const faults: Fault[] = [];
  const calls: { method: string; path: string; keys: string[] }[] = [];
  const all: Record<string, ControlHandler> = {
    ...handlers,
    log: () => ({ calls }),
    fault(body) {
      if (typeof body.path !== "string") refuse("INVALID_REQUEST");
      faults.push({ ...body, path: body.path, times: Number(body.times ?? 1) });
      return {};
    },
  };
  return {
    record(method, path, body) {
      calls.push({ method, path, keys: Object.keys(body ?? {}) });
      if (calls.length > KEPT_CALLS) calls.shift();
    },
    takeFault(path) {
      const index = faults.findIndex((fault) => path.endsWith(fault.path));
      const fault = faults[index];
      if (fault && --fault.times <= 0) faults.splice(index, 1);
      return fault;
    },
    handle(_method, name, body) {
      const handler = Object.hasOwn(all, name) ? all[name] : undefined;
      return handler ? handler(body) : refuse("NOT_FOUND");
    },
  };
}
