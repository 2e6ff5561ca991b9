import type { NegotiationRow } from "../../../../contracts/core/price-negotiation";
import type { NegotiationResult } from "./price-negotiation-model";

const LISTED_TYPES = [0, 3];

/** Stores with an operation of unknown outcome: nothing more is done for them until it is settled. */
export const unresolvedStores = (records: readonly NegotiationResult[]): ReadonlySet<string> =>
  new Set(
    records
      .filter(({ state }) => state === "unknown" || state === "platform_handled_unattributed")
      .map(({ credential_id }) => credential_id),
  );

const roundKey = ({ credential_id, discuss_sn, serial_number }: Pick<NegotiationResult, "credential_id" | "discuss_sn" | "serial_number">) =>
  JSON.stringify([credential_id, discuss_sn, serial_number]);

/** What still waits for the seller. A round settled during this visit stays away until the platform opens a new one. */
export function openRows(items: readonly NegotiationRow[], records: readonly NegotiationResult[]): NegotiationRow[] {
  const settled = new Set(
    records.filter(({ state, serial_number }) => state === "confirmed" && Number.isInteger(serial_number)).map(roundKey),
  );
  return items.filter((row) => Number(row.status) === 1 && LISTED_TYPES.includes(row.type) && !settled.has(roundKey(row)));
}
