// The one way from the page to the local Core service: JSON over the loopback interface.
import { isRecord } from "../../contracts/checks/contract-values";
import { MAX_UPLOAD_BYTES, UPLOAD_TOO_LARGE } from "../../contracts/core/uploads";

const DEFAULT_TIMEOUT_MS = 60_000;
const UPLOAD_TIMEOUT_MS = 120_000;

/** Origin of every Core address. Image elements and downloads use it with their path appended. */
export const API_BASE: string = (import.meta.env.VITE_API_BASE_URL || "http://127.0.0.1:17891").replace(/\/$/, "");

export type ApiFailureCode = "http" | "timeout" | "aborted" | "network";

export class ApiRequestError extends Error {
  override readonly name = "ApiRequestError";

  constructor(
    message: string,
    readonly code: ApiFailureCode = "http",
    readonly status = 0,
    options?: ErrorOptions,
    /** The answer to a write was lost: it may have been carried out all the same. */
    readonly isOutcomeUnknown = false,
  ) {
    super(message, options);
  }
}

export const isOutcomeUnknown = (error: unknown) => error instanceof ApiRequestError && error.isOutcomeUnknown;

const LOST_ANSWER = "lost-answer";
const lostAnswers = new EventTarget();

/** Calls back whenever the answer to a write was lost. Returns what ends that. */
export function onLostAnswer(readAgain: () => void): () => void {
  lostAnswers.addEventListener(LOST_ANSWER, readAgain);
  return () => lostAnswers.removeEventListener(LOST_ANSWER, readAgain);
}

/** A cancelled request is the screen's own doing and is never shown. */
export function isAbortedRequest(error: unknown): boolean {
  return error instanceof ApiRequestError && error.code === "aborted";
}

/** What a screen can't do without, told by an example: `[]` for a list, `{ items: [] }` for a record that holds one, `[{ name: "" }]` for what each entry needs. */
export type Shape<T> = NonNullable<T> extends string ? string : NonNullable<T> extends readonly (infer Entry)[] ? readonly [] | readonly [Shape<Entry>] : { readonly [Key in keyof T]?: Shape<T[Key]> };

/** Lists hold no empty places: a row that is null can't be shown. */
function fits(value: unknown, shape: unknown): boolean {
  if (Array.isArray(shape)) return Array.isArray(value) && value.every((entry) => (shape.length ? fits(entry, shape[0]) : entry !== null));
  if (!isRecord(shape)) return typeof value === typeof shape;
  return isRecord(value) && Object.entries(shape).every(([key, part]) => fits(value[key], part));
}

export interface RequestOptions {
  /** `Infinity` where the Core's work takes as long as it takes. */
  timeoutMs?: number | undefined;
  signal?: AbortSignal | undefined;
  /** Whether it may change something; as a rule all but GET. */
  isWrite?: boolean;
}

/** An answer without `shape` counts as lost. */
type Answered<T> = RequestOptions & { shape: Shape<T> };

interface CoreRequest extends RequestOptions {
  shape?: unknown;
  /** The Core's reason for a refusal. */
  readRefusal?: (response: Response) => Promise<string>;
  method?: string;
  headers?: Record<string, string>;
  body?: string | FormData;
}

export async function readApiErrorDetail(response: Response): Promise<string> {
  const fallback = `API request failed: ${response.status}`;
  try {
    const detail = ((await response.json()) as { detail?: unknown } | null)?.detail;
    if (typeof detail === "string" && detail.trim()) return detail;
    if (Array.isArray(detail)) {
      return detail.map((item) => (typeof item === "string" ? item : JSON.stringify(item))).join("; ");
    }
  } catch {
    // A body that is no JSON, or never arrives, leaves only the status to report.
  }
  return fallback;
}

export const incompleteAnswer = () => new ApiRequestError("本地服务返回的数据不完整，请稍后重试", "network");

/** The time-out and the caller's signal cover the whole exchange, the body included. */
export async function requestCoreApi<T>(path: string, options: CoreRequest = {}): Promise<T> {
  const { signal, timeoutMs = DEFAULT_TIMEOUT_MS, shape, readRefusal = readApiErrorDetail, isWrite = (options.method ?? "GET") !== "GET", ...init } = options;
  const controller = new AbortController();
  let timedOut = false;
  const endWaiting = () => {
    timedOut = true;
    controller.abort();
  };
  const timer = timeoutMs === Infinity ? undefined : setTimeout(endWaiting, timeoutMs);
  const forwardCancellation = () => controller.abort(signal?.reason);
  if (signal?.aborted) forwardCancellation();
  else signal?.addEventListener("abort", forwardCancellation, { once: true });

  try {
    // Read from the global on every call: search diagnostics wraps it after this module has loaded.
    const response = await globalThis.fetch(`${API_BASE}${path}`, { ...init, signal: controller.signal });
    if (!response.ok) throw new ApiRequestError(await readRefusal(response), "http", response.status);
    const answer: unknown = response.status === 204 ? undefined : await response.json();
    if (shape !== undefined && !fits(answer, shape)) throw incompleteAnswer();
    return answer as T;
  } catch (cause) {
    if (cause instanceof ApiRequestError && cause.code === "http") throw cause;
    if (!timedOut && signal?.aborted) throw new ApiRequestError("请求已取消", "aborted", 0, { cause });
    if (isWrite) lostAnswers.dispatchEvent(new Event(LOST_ANSWER));
    if (cause instanceof ApiRequestError) throw new ApiRequestError(cause.message, cause.code, 0, { cause }, isWrite);
    if (timedOut) throw new ApiRequestError("请求超时，请稍后重试", "timeout", 0, { cause }, isWrite);
    throw new ApiRequestError("无法连接本地服务，请确认应用服务已启动", "network", 0, { cause }, isWrite);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener("abort", forwardCancellation);
  }
}

/** `shape` is undefined only where no answer, or any, will do. */
export function get<T>(path: string, shape: Shape<T> | undefined, signal?: AbortSignal): Promise<T> {
  return requestCoreApi<T>(path, { method: "GET", shape, signal });
}

export const withBody = (body: unknown) =>
  body === undefined ? {} : { headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) };

/** A question whose terms need a body. It changes nothing, so that it can simply be asked again. */
export function ask<T>(path: string, body: unknown, shape: Shape<T> | undefined, options: RequestOptions = {}): Promise<T> {
  return requestCoreApi<T>(path, { ...options, method: "POST", shape, isWrite: false, ...withBody(body) });
}

/** A write. Without `shape` its answer tells nothing but that it was carried out. */
export function request(path: string, method: string, body?: unknown, options?: RequestOptions): Promise<void>;
export function request<T>(path: string, method: string, body: unknown, options: Answered<T>): Promise<T>;
export function request<T>(path: string, method: string, body?: unknown, options: RequestOptions = {}): Promise<T> {
  return requestCoreApi<T>(path, { ...options, method, ...withBody(body) });
}

export async function upload<T>(path: string, form: FormData, options: Answered<T>): Promise<T> {
  const bytes = [...form.values()].reduce((sum, part) => sum + (part instanceof File ? part.size : 0), 0);
  // Not left to the Core: the host has to read each request on its way there.
  if (bytes > MAX_UPLOAD_BYTES) throw new ApiRequestError(UPLOAD_TOO_LARGE, "http", 413);
  return requestCoreApi<T>(path, {
    ...options,
    timeoutMs: options.timeoutMs ?? UPLOAD_TIMEOUT_MS,
    method: "POST",
    body: form,
  });
}
