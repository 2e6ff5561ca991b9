import { cpSync, existsSync, mkdtempSync, renameSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate } from "node:timers/promises";
import { onTestFinished } from "vitest";
import { type CoreApp, createApp } from "./app";
import type { Core, FamilyFactory } from "./core";
import { readEnvironment } from "./environment";
import { families } from "./families";
import { GatewayError } from "./gateway";

export interface TestCore {
  core: Core;
  /** The answer's JSON; fails for a status that is not expected. */
  call<T = unknown>(method: string, url: string, body?: unknown, status?: number): Promise<T>;
  /** Lets time pass, step by step, so that every planned step runs. */
  pass(seconds: number): void;
  /** Ends this Core and starts another on the same data. */
  restart(): TestCore;
}

const START = Date.parse("2026-05-01T08:00:00Z");

/** The whole sample data, made once for a run of all tests. */
function seededData(): string {
  const ready = join(tmpdir(), "core-sample-data");
  if (existsSync(ready)) return ready;
  const own = mkdtempSync(join(tmpdir(), "core-"));
  createApp({ environment: readEnvironment({ TROVEL_DATA_DIR: own }), families, clock: () => START }).close();
  try {
    renameSync(own, ready);
  } catch {
    // Another test file was quicker.
    rmSync(own, { recursive: true, force: true });
  }
  return ready;
}

/** A Core with its sample data, a clock of the test's own and no socket. */
export function openTestCore(members: Record<string, FamilyFactory> = families): TestCore {
  const folder = mkdtempSync(join(tmpdir(), "core-"));
  if (members === families) cpSync(seededData(), folder, { recursive: true });
  let time = START;
  let app: CoreApp;

  function open(): TestCore {
    app = createApp({ environment: readEnvironment({ TROVEL_DATA_DIR: folder }), families: members, clock: () => time });
    return {
      core: app.core,
      async call<T>(method: string, url: string, body?: unknown, status?: number) {
        const sent = body instanceof FormData ? new Response(body) : Response.json(body ?? {});
        const answer = await app.answer({
          method, url, ...(body !== undefined && { contentType: sent.headers.get("content-type") ?? "", body: new Uint8Array(await sent.arrayBuffer()) }),
        });
        const expected = status ? answer.status === status : answer.status < 300;
        if (!expected) throw new Error(`${method} ${url}: ${answer.status} ${JSON.stringify(answer.value)}`);
        return answer.value as T;
      },
      pass(seconds) {
        for (let second = 0; second < seconds; second += 1) {
          time += 1000;
          app.core.scheduler.tick();
        }
      },
      restart() {
        app.close();
        return open();
      },
    };
  }

  onTestFinished(() => {
    app.close();
    rmSync(folder, { recursive: true, force: true });
  });
  return open();
}

/** Lets time pass and what waits for SHEIN go on meanwhile. */
export async function work({ pass }: Pick<TestCore, "pass">, seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    pass(1);
    await setImmediate();
  }
}

/** The next call of a SHEIN operation gets no answer: it is lost on the way there, or only its answer on the way back. */
export function loseNext({ core: { gateway } }: TestCore, operation: string, lost: "request" | "answer"): void {
  const { command } = gateway;
  gateway.command = async <T>(...call: Parameters<typeof command>): Promise<T> => {
    if (call[1] !== operation) return command<T>(...call);
    gateway.command = command;
    if (lost === "answer") await command(...call);
    throw new GatewayError(503, "SERVICE_UNAVAILABLE", "授权服务暂时不可用，请稍后重试");
  };
}
