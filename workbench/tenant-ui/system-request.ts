import { requestCoreApi, withBody, type Shape } from "../core-api/client";

async function readRefusal(response: Response): Promise<string> {
  const answer = (await response.json().catch(() => ({}))) as { detail?: unknown; message?: unknown };
  const reason = [answer.detail, answer.message].find((text) => typeof text === "string" && text);
  return typeof reason === "string" ? reason : `请求失败（${response.status}）`;
}

/** Without a time limit: a backup or a clean-up takes as long as it takes. */
export const systemRequest = <T>(path: string, shape: Shape<T>, method = "GET", body?: unknown) =>
  requestCoreApi<T>(path, {
    method,
    shape,
    timeoutMs: Infinity,
    readRefusal,
    ...withBody(body),
  });
