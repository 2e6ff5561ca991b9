// The layer works where no screen's module need be loaded, so it asks the Core by itself, at its fixed address.
const SYSTEM_API = "http://127.0.0.1:17891";

/** Without a time limit: a backup or a clean-up takes as long as it takes. */
export async function systemRequest<T>(path: string, method = "GET", body?: unknown): Promise<T> {
  const content =
    body === undefined ? {} : { headers: { "content-type": "application/json" }, body: JSON.stringify(body) };
  const response = await fetch(`${SYSTEM_API}${path}`, { method, ...content });
  const answer = (await response.json().catch(() => ({}))) as { detail?: unknown; message?: unknown };
  if (response.ok) return answer as T;
  const reason = [answer.detail, answer.message].find((text) => typeof text === "string" && text);
  throw new Error(typeof reason === "string" ? reason : `请求失败（${response.status}）`);
}
