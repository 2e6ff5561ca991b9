import { ask } from "../core-api/client";

let pending: Promise<{ title: string }> | undefined;

/** One live request with the stored text model. It uses quota, so callers share a check that is under way. */
export function validateTextConnection(): Promise<{ title: string }> {
  pending ??= ask<{ title: string }>("/api/settings/model/validate-text", { confirmed: true }, { title: "" }).finally(() => {
    pending = undefined;
  });
  return pending;
}
