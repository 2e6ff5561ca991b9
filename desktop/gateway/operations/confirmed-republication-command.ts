import { hasExactOwnKeys, isRecord, LOWER_CASE_UUID, matches } from "../../../contracts/checks/contract-values";
import type { SourcePublication } from "./source-publication-command";

/** The seller's confirmation that an already published product may be published again under a new supplier code. */
export interface ConfirmedRepublication {
  readonly confirmed: true;
  readonly confirmationId: string;
  readonly supplierCode: string;
}

export function normalizeConfirmedRepublication(value: unknown): ConfirmedRepublication | null {
  if (!isRecord(value) || !hasExactOwnKeys(value, ["confirmed", "confirmationId", "supplierCode"])) return null;
  const { confirmed, confirmationId, supplierCode } = value;
  if (confirmed !== true || !matches(confirmationId, LOWER_CASE_UUID)) return null;
  if (!matches(supplierCode, /^[A-Za-z0-9._-]{1,64}$/)) return null;
  return Object.freeze({ confirmed, confirmationId, supplierCode });
}

/** Only a collected product outside a publication round can be published a second time. */
export function admitsRepublication(source: SourcePublication | undefined): boolean {
  return source !== undefined && source.roundId === undefined && source.sourcePlatform !== "MANUAL";
}
