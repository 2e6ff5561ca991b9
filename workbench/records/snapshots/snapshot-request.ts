/**
 * Builds readers that fetch JSON from the local service, each bound to one API path and to a title
 * used in its error messages.
 */
const API_ORIGIN = "http://127.0.0.1:17891";

/** Reads one kind of snapshot from the local service: nothing outside its path is ever asked. */
export const createSnapshotReader = (title: string, apiPath: string) =>
  async function requestJson(path: string): Promise<unknown> {
    const address = new URL(path, API_ORIGIN);
    // Compared after resolving, so an absolute address or "../" in the path is judged by where it
    // really leads.
    if (address.origin !== API_ORIGIN || !address.pathname.startsWith(apiPath)) throw new Error(`拒绝访问非本地${title}接口`);
    const response = await fetch(address, { headers: { Accept: "application/json" }, credentials: "same-origin", cache: "no-store" });
    // A body that is not JSON becomes undefined here, so a failed status can still be reported
    // below by its number.
    const body = (await response.json().catch(() => undefined)) as { detail?: unknown; message?: unknown } | null | undefined;
    if (!response.ok) throw new Error(String(body?.detail || body?.message || `请求失败：HTTP ${response.status}`));
    if (body === undefined || body === null) throw new Error(`${title}接口返回了无效 JSON`);
    return body;
  };
