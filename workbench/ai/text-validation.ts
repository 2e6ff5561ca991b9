import { request } from "../core-api/client";

let pending: Promise<{ title: string }> | undefined;

/** One live request with the stored text model. It uses quota, so callers share a check that is under way. */
export function validateTextConnection(): Promise<{ title: string }> {
  pending ??= request<{ title: string }>("/api/settings/model/validate-text", "POST", { confirmed: true }, { shape: { title: "" } }).finally(() => {
    pending = undefined;
  });
  return pending;
}
