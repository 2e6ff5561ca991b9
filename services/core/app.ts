/*
 * Builds the Core from its environment and families and answers calls without opening a socket.
 * The families share one store, scheduler, gateway and clock; new ones are seeded before the
 * router is put together. A call is matched to a route, held against the pause and handled, and
 * its result or error becomes a status and a value. The pause covers both the changing calls and
 * the scheduler.
 */
import { existsSync, statSync } from "node:fs";
import type { Core, FamilyFactory } from "./core";
import { ApiError } from "./api-error";
import type { CoreEnvironment } from "./environment";
import { openAssetFiles } from "./files";
import { brokerTransport, createGateway } from "./gateway";
import { type CoreRequest, createRouter, type Routes } from "./router";
import { sampleTransport } from "./samples/sample-gateway";
import { createScheduler } from "./scheduler";
import { openStore } from "./store";

export interface AppOptions {
  environment: CoreEnvironment;
  families: Record<string, FamilyFactory>;
  clock?: () => number;
}

export interface IncomingCall {
  method: string;
  /** Path and query as received. */
  url: string;
  contentType?: string;
  body?: Uint8Array;
}

export interface OutgoingAnswer {
  status: number;
  /** Undefined: an empty answer. */
  value?: unknown;
}

export interface CoreApp {
  core: Core;
  answer(call: IncomingCall): Promise<OutgoingAnswer>;
  close(): void;
}

const QUIESCE = "/api/settings/data-relocation/quiesce";
const RELEASE = "/api/settings/data-relocation/release";
/**
 * Upper limit of the request log, which is kept in memory and starts empty with each app.
 */
const KEPT_REQUESTS = 500;

/** The Core without its socket: state, endpoints and background work. */
export function createApp({ environment, families, clock = Date.now }: AppOptions): CoreApp {
  const { assetDir, databasePath } = environment;
  // The folder is made once there is a database: an empty one beside it has lost its data, and is no new one.
  if (existsSync(assetDir) && statSync(databasePath, { throwIfNoEntry: false })?.size === 0) {
    throw new Error(`数据库文件是空的，数据可能已损坏：${databasePath}。请从备份恢复；要重新开始，请先移走文件夹 ${assetDir}，其中 backups 里的数据备份请保留`);
  }
  const store = openStore(databasePath);
  const requests: string[] = [];
  // Both transports are made here, and the gateway picks one at each call: the host's when
  // brokerUrl is set, the samples otherwise.
  const host = brokerTransport(environment);
  const samples = sampleTransport(environment.dataDir, clock);
  const core: Core = {
    environment,
    store,
    files: openAssetFiles(assetDir),
    scheduler: createScheduler(store, clock, (error) => console.error("后台任务出错", error)),
    gateway: createGateway((path, body) => (environment.brokerUrl ? host : samples)(path, body)),
    // Takes the scheduler's clock, so that a test which moves time moves the records' times along
    // with the planned steps.
    now: () => new Date(clock()).toISOString(),
    recentRequests: () => [...requests],
  };
  // The factories run before seeding, so a family's step handlers are registered by the time its
  // seed may plan something.
  const members = Object.entries(families).map(([name, create]) => ({ name, ...create(core) }));
  let paused = false;

  const seeded = store.collection<{ id: string }>("seeded-families");
  const fresh = members.filter(({ name, seed }) => seed && !seeded.get(name));
  if (fresh.length) {
    // Samples and the mark that they were written belong together: if a seed throws, its family
    // must not count as seeded at the next start.
    store.transaction(() => {
      for (const { name, seed } of fresh) {
        seed?.();
        seeded.put({ id: name });
      }
    });
  }

  // Around a move of the data folder the host stops the Core only after it said that nothing is under way.
  const relocation: Routes = {
    [`POST ${QUIESCE}`]: () => {
      // Busy families matter just for the first quiesce. Once paused, a repeated call gets the
      // same answer instead of a 409.
      if (!paused && members.some((family) => family.busy?.())) {
        throw new ApiError(409, "请先完成或取消采集、发布及 AI 任务");
      }
      paused = true;
      core.scheduler.pause(true);
      return { quiesced: true };
    },
    [`POST ${RELEASE}`]: () => {
      paused = false;
      core.scheduler.pause(false);
      return { quiesced: false };
    },
  };
  // The relocation routes go through the same router as the families' own, so they are answered
  // and logged in the same way.
  const match = createRouter([relocation, ...members.map((family) => family.routes)]);

  async function handle(call: IncomingCall): Promise<OutgoingAnswer> {
    // The base is there because URL can't parse a bare path; the host name plays no part in the
    // matching.
    const { pathname, searchParams } = new URL(call.url, "http://core");
    const route = match(call.method, pathname);
    if (!route) throw new ApiError(404, "本地服务没有这个接口");
    // Reading goes on during a pause. Quiesce and release must pass too, or the pause could not be
    // ended through a call. An unknown path has already got its 404 by now.
    if (paused && call.method !== "GET" && pathname !== QUIESCE && pathname !== RELEASE) {
      throw new ApiError(503, "正在迁移数据，请稍后再试");
    }
    const value = await route.handler(readRequest(call, pathname, searchParams, route.params));
    // Only undefined means an empty answer: null, 0 and "" are sent with status 200.
    return value === undefined ? { status: 204 } : { status: 200, value };
  }

  return {
    core,
    async answer(call) {
      let answer: OutgoingAnswer;
      try {
        // The await keeps a rejected handler inside this try, so its error becomes an answer as
        // well.
        answer = await handle(call);
      } catch (error) {
        // An ApiError is an expected refusal and isn't logged. The query is cut off here and in
        // the request log, so its values appear in neither.
        if (!(error instanceof ApiError)) console.error(`${call.method} ${call.url.split("?")[0]}`, error);
        const { status, body } = error instanceof ApiError ? error : new ApiError(500, unexpectedFailure(error));
        answer = { status, value: body };
      }
      requests.push(`${core.now()} ${call.method} ${call.url.split("?")[0]} ${answer.status}`);
      // Drops the oldest entries: at 501 entries the count is 1. Below 500 it is negative, which
      // splice takes as 0.
      requests.splice(0, requests.length - KEPT_REQUESTS);
      return answer;
    },
    close() {
      // The scheduler stops first, because a step started after the store is closed would have
      // nothing to write to.
      core.scheduler.stop();
      store.close();
    },
  };
}

/**
 * Wraps a call for its handler. Body and form are read when the handler asks for them, so a route
 * that ignores its body doesn't fail on a broken one.
 */
function readRequest(
  { method, contentType = "", body }: IncomingCall,
  path: string,
  query: URLSearchParams,
  params: Record<string, string>,
): CoreRequest {
  return {
    method,
    path,
    query,
    param(name) {
      const value = params[name];
      // A plain Error, hence a 500: the handler asked for a name that its own path pattern lacks,
      // which the caller can't mend.
      if (value === undefined) throw new Error(`No parameter ${name} in this path`);
      return value;
    },
    json<T>() {
      // A missing body counts as an object without fields, so handlers must expect each field to
      // be undefined.
      if (!body?.length) return {};
      try {
        const value: unknown = JSON.parse(new TextDecoder().decode(body));
        // Lets objects and arrays through. The first test is for null, whose typeof is "object" as
        // well; null, 5 or "a" end in the 422.
        if (value && typeof value === "object") return value as Partial<T>;
      } catch {
        // Falls through to the refusal.
      }
      throw new ApiError(422, "请求内容不是有效的 JSON");
    },
    async form() {
      try {
        // Response brings the platform's own form parser, which needs the content type to find the
        // boundary between the parts.
        return await new Response(body?.slice(), { headers: { "content-type": contentType } }).formData();
      } catch {
        throw new ApiError(422, "上传内容无法读取");
      }
    },
  };
}

/** The database says no more than that it could not write; files name the full disk. */
function unexpectedFailure(error: unknown): string {
  const isWriteFailure = error instanceof Error && (error.name === "SQLite3Error" || (error as NodeJS.ErrnoException).code === "ENOSPC");
  return isWriteFailure ? "数据无法保存，请检查磁盘空间后重试" : "本地服务出错，请稍后重试";
}
