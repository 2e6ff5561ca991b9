import type { NegotiationRow } from "../../../../contracts/core/price-negotiation";
import type { ReconcileReply } from "./negotiation-api";
import { statusNames } from "./negotiation-texts";
import type { NegotiationResult } from "./price-negotiation-model";

const LISTED_TYPES = [0, 3];

const isOpen = (state: string | undefined) => state === "unknown" || state === "platform_handled_unattributed";

/** Stores with an operation of unknown outcome, of this visit or an earlier one: nothing more is done for them until it is settled. */
export const unresolvedStores = (items: readonly NegotiationRow[], records: readonly NegotiationResult[]): ReadonlySet<string> =>
  new Set(
    [...items.filter(({ operation }) => isOpen(operation?.state)), ...records.filter(({ state }) => isOpen(state))].map(
      ({ credential_id }) => credential_id,
    ),
  );

/** The order with what became of an attempt, when the attempt was its own. */
export function withOutcome(row: NegotiationRow, discussSn: string, reply: ReconcileReply): NegotiationRow {
  const { credential_id, attempt_id, state, message, official_status } = reply;
  const isConcerned = row.credential_id === credential_id && (row.discuss_sn === discussSn || row.operation?.attempt_id === attempt_id);
  if (!isConcerned) return row;
  const status = official_status !== undefined && official_status in statusNames ? official_status : row.status;
  return { ...row, status, operation: { state, attempt_id, message } };
}

const roundKey = ({ credential_id, discuss_sn, serial_number }: Pick<NegotiationResult, "credential_id" | "discuss_sn" | "serial_number">) =>
  JSON.stringify([credential_id, discuss_sn, serial_number]);

/** What still waits for the seller. A round settled during this visit stays away until the platform opens a new one. */
export function openRows(items: readonly NegotiationRow[], records: readonly NegotiationResult[]): NegotiationRow[] {
  const settled = new Set(
    records.filter(({ state, serial_number }) => state === "confirmed" && Number.isInteger(serial_number)).map(roundKey),
  );
  return items.filter((row) => Number(row.status) === 1 && LISTED_TYPES.includes(row.type) && !settled.has(roundKey(row)));
}
