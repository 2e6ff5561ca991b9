import { ApiError } from "./api-error";
import type { CoreEnvironment } from "./environment";

const TIMEOUT_MS = 150_000;

interface BrokerReply {
  ok?: boolean;
  data?: unknown;
  error?: { code?: string; message?: string };
}

/** A refusal of the host's gateway; the code tells a retry from an unknown outcome. */
export class BrokerError extends ApiError {
  constructor(
    status: number,
    readonly code: string,
    message: string,
  ) {
    super(status, message);
  }
}

/** Everything that needs SHEIN or the member's cloud goes through the host, which alone holds the member's session. */
export async function callBroker<T>({ brokerUrl, brokerCapability }: CoreEnvironment, path: string, body: object): Promise<T> {
  if (!brokerUrl) throw new BrokerError(503, "NO_BROKER", "本地服务未连接工作台，请从工作台启动后重试");
  let response: Response;
  let reply: BrokerReply;
  try {
    response = await fetch(brokerUrl + path, {
      method: "POST",
      redirect: "error",
      headers: { Authorization: `LumoraCapability ${brokerCapability}`, "Content-Type": "application/json" },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    reply = (await response.json()) as BrokerReply;
  } catch {
    throw new BrokerError(503, "NO_ANSWER", "工作台网关暂时没有响应，请稍后重试");
  }
  if (!response.ok || reply.ok !== true) {
    const { code = "UNKNOWN", message = "平台请求未完成，请稍后重试" } = reply.error ?? {};
    throw new BrokerError(response.ok ? 502 : response.status, code, message);
  }
  return reply.data as T;
}
