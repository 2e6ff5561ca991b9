import { API_BASE } from "../../core-api/client";

/** Without a time limit: a probe of every interface at SHEIN takes as long as it takes. */
export async function requestJson(path: string, init: RequestInit = {}): Promise<unknown> {
  const response = await fetch(`${API_BASE}${path}`, init);
  const body = (await response.json().catch(() => undefined)) as { detail?: unknown; message?: unknown } | undefined;
  if (!response.ok) throw new Error(String(body?.detail || body?.message || `请求失败：HTTP ${response.status}`));
  return body;
}
