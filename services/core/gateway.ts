import { request } from "node:http";
import type { ConfirmedRepublication } from "../../desktop/gateway/operations/confirmed-republication-command";
import type { SourcePublication } from "../../desktop/gateway/operations/source-publication-command";
import type { SheinOperation } from "../../desktop/gateway/shein-operations";
import { ApiError } from "./api-error";
import type { CoreEnvironment } from "./environment";

/** Carries one call to the broker and gives the answer's JSON. */
export type GatewayTransport = (path: string, body: object) => Promise<GatewayAnswer>;

export interface GatewayAnswer {
  status: number;
  value: unknown;
}

export interface PublicationOrigin {
  sourcePublication?: SourcePublication;
  confirmedRepublication?: ConfirmedRepublication;
}

export interface SheinWrite extends PublicationOrigin {
  /** Kept for every repeat of the same write: SHEIN carries it out once. */
  requestId: string;
}

export interface Gateway {
  call<T>(path: string, body: object): Promise<T>;
  /** One SHEIN operation for a store; `storeId` is SHEIN's own number. */
  command<T>(storeId: string, operation: SheinOperation, payload: object, write?: SheinWrite): Promise<T>;
}

export class GatewayError extends ApiError {
  constructor(
    status: number,
    readonly code: string,
    detail: string,
    readonly retryAfterMs?: number,
  ) {
    super(status, detail);
  }
}

export const PUBLISH_AGAIN = "要再次发布，请在素材包的“自定义货号”中设置新货号并勾选“允许…再次发布”，再从素材包新建发布；自主商品请先“复制”，再发布副本";
const SETTLE_OR_AGAIN = `上次结果待核对的，请先在“发布商品记录”中核对。${PUBLISH_AGAIN}`;

/** For codes whose text is written for developers, or doesn't say what to do. */
const SELLER_TEXTS: Record<string, string> = {
  AUTHENTICATION_REQUIRED: "会员登录已失效，请重新登录后再试",
  INVALID_REQUEST: "提交的内容不符合平台要求，请检查后重试",
  INVALID_COMMAND: "提交的内容不符合平台要求，请检查后重试",
  REQUEST_TOO_LARGE: "提交的内容过大，请减少后重试",
  STORE_UNAVAILABLE: "该店铺当前不可用，请核对店铺授权",
  SHEIN_UPSTREAM_UNAVAILABLE: "SHEIN 平台暂时无法访问，请稍后重试",
  SHEIN_UPSTREAM_REJECTED: "SHEIN 未接受本次操作，请核对内容后重试",
  SHEIN_RESPONSE_INVALID: "SHEIN 返回的内容无法识别，请稍后重试",
  SOURCE_PUBLICATION_GROUP_CHANGED: `此店铺已有这件商品的整件或拆分发布，本次未发送。${SETTLE_OR_AGAIN}`,
  SOURCE_PUBLICATION_CONFLICT: `此店铺已有这件采集商品的发布，本次未发送。${SETTLE_OR_AGAIN}`,
  SOURCE_PUBLICATION_PART_BLOCKED: `这件商品在此店铺已发布、正在提交或结果待核对，不会重复发送。${SETTLE_OR_AGAIN}`,
  SHEIN_RATE_LIMITED: "SHEIN 请求过于频繁，请稍后重试",
};

/** The seller reads Chinese: any other text is for developers. */
const sellerText = (code: string, message: string): string =>
  SELLER_TEXTS[code] ?? (/\p{Script=Han}/u.test(message) ? message : "没有取得可用的处理结果，请核对后重试");

/** Never reached SHEIN: the same request may be sent again. */
const NOT_SENT = new Set(["GATEWAY_RATE_LIMITED", "QUEUE_TIMEOUT", "REQUEST_CANCELLED", "RATE_LIMITED", "SHEIN_RATE_LIMITED"]);

/** After these a write may or may not have been carried out, whatever their text says. */
const OUTCOME_UNKNOWN = new Set([
  "UPSTREAM_OUTCOME_UNKNOWN", "SERVICE_UNAVAILABLE", "SHEIN_UPSTREAM_UNAVAILABLE", "AUTHORIZATION_UNAVAILABLE",
  "MEMBER_RESPONSE_INVALID", "SHEIN_RESPONSE_INVALID", "SHEIN_RESPONSE_TOO_LARGE", "RESPONSE_INVALID", "CONNECTION_LOST", "ACCOUNT_CHANGED",
]);

export type WriteFailure = "not_sent" | "refused" | "unknown";

export function writeFailure(error: unknown): WriteFailure {
  if (!(error instanceof GatewayError)) return "unknown";
  if (NOT_SENT.has(error.code)) return "not_sent";
  return OUTCOME_UNKNOWN.has(error.code) ? "unknown" : "refused";
}

// Longer than the host gives a publication.
const ANSWER_TIMEOUT_MS = 150_000;

export function createGateway(transport: GatewayTransport): Gateway {
  async function call<T>(path: string, body: object): Promise<T> {
    const { status, value } = await transport(path, body);
    const reply = (value ?? {}) as { ok?: boolean; data?: T; error?: { code?: string; message?: string; retryAfterMs?: number } };
    if (reply.ok === true) return reply.data as T;
    const { code = "AUTHORIZATION_UNAVAILABLE", message = "网关授权暂时不可用，请稍后重试", retryAfterMs } = reply.error ?? {};
    throw new GatewayError(status < 400 ? 502 : status, code, sellerText(code, message), retryAfterMs);
  }

  return {
    call,
    command: (storeId, operation, payload, write) => call("/v1/commands", { storeId, operation, payload, ...write }),
  };
}

/** The host's broker. It looks at every header, so nothing is sent beside what it asks for. */
export function brokerTransport(environment: CoreEnvironment): GatewayTransport {
  return (path, body) =>
    new Promise((resolve, reject) => {
      const lost = () => reject(new GatewayError(503, "CONNECTION_LOST", "与桌面程序的连接中断，请稍后重试"));
      const text = JSON.stringify(body);
      const headers = {
        Authorization: `LumoraCapability ${environment.brokerCapability}`,
        "Content-Type": "application/json",
        "Content-Length": Buffer.byteLength(text),
      };
      const sent = request(new URL(path, environment.brokerUrl), { method: "POST", headers, agent: false, timeout: ANSWER_TIMEOUT_MS }, (response) => {
        const chunks: Buffer[] = [];
        response.on("data", (chunk: Buffer) => chunks.push(chunk));
        response.on("error", lost);
        response.on("end", () => {
          try {
            resolve({ status: response.statusCode ?? 502, value: JSON.parse(Buffer.concat(chunks).toString("utf8")) });
          } catch {
            lost();
          }
        });
      });
      sent.on("timeout", () => sent.destroy());
      sent.on("error", lost);
      sent.end(text);
    });
}
