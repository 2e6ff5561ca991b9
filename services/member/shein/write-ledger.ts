import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { JsonRecord } from "../../../contracts/checks/contract-values";
import type { SheinCommand } from "../../../desktop/gateway/operations/shein-gateway-command";
import { type ServiceContext, timeText } from "../context";
import { MemberServiceError, refuse } from "../errors";
import { plannedOutcome } from "./planned-outcome";

export interface WriteRecord {
  memberId: string;
  storeId: string;
  /** Lower-case: the same id in other letters is the same request. */
  requestId: string;
  operation: string;
  requestHash: string;
  status: "processing" | "succeeded" | "failed" | "outcome_unknown";
  errorCode: string;
  response: unknown;
  updatedAt: string;
}

export interface WriteLedger {
  /** Carries a write out once; a repeat gets the answer of the first. */
  perform(memberId: string, command: SheinCommand, action: () => unknown): unknown;
  find(memberId: string, requestId: string): WriteRecord | undefined;
  hasOpenWrite(memberId: string, storeId: string): boolean;
}

const LIMIT_SECONDS = 2;

export function requestHashOf({ operation, payload, storeId }: Pick<SheinCommand, "operation" | "payload" | "storeId">): string {
  return canonicalHash({ operation, payload, storeId });
}

export function createWriteLedger({ state, now }: ServiceContext): WriteLedger {
  const data = state.section("writes", () => ({ records: [] as WriteRecord[], limited: [] as string[] }));

  const find = (memberId: string, requestId: string) =>
    data.records.find((record) => record.memberId === memberId && record.requestId === requestId.toLowerCase());

  function settle(record: WriteRecord, changes: Partial<WriteRecord>) {
    Object.assign(record, changes, { updatedAt: timeText(now()) });
  }

  function repeatOf(record: WriteRecord): unknown {
    if (record.status === "processing") refuse("STORE_WRITE_BUSY");
    if (record.status === "failed") refuse("PREVIOUSLY_FAILED");
    if (record.status === "outcome_unknown") refuse("UPSTREAM_OUTCOME_UNKNOWN");
    return record.response;
  }

  return {
    find,
    hasOpenWrite: (memberId, storeId) =>
      data.records.some((record) => record.memberId === memberId && record.storeId === storeId && ["processing", "outcome_unknown"].includes(record.status)),

    perform(memberId, command, action) {
      const { storeId, operation } = command;
      const requestId = (command.requestId ?? "").toLowerCase();
      const requestHash = requestHashOf(command);
      const earlier = find(memberId, requestId);
      if (earlier && (earlier.requestHash !== requestHash || earlier.storeId !== storeId)) refuse("IDEMPOTENCY_CONFLICT");
      if (earlier) return repeatOf(earlier);

      const outcome = plannedOutcome(command);
      if (outcome === "limited" && !data.limited.includes(requestId)) {
        data.limited = [...data.limited, requestId].slice(-100);
        refuse("GATEWAY_RATE_LIMITED", LIMIT_SECONDS); // never reached SHEIN, so the same request may come again
      }

      const record: WriteRecord = { memberId, storeId, requestId, operation, requestHash, status: "processing", errorCode: "", response: null, updatedAt: timeText(now()) };
      data.records.push(record);
      try {
        if (outcome === "rejected") refuse("SHEIN_UPSTREAM_REJECTED");
        const response = action() as JsonRecord;
        // SHEIN has done it, but its answer was lost on the way.
        if (outcome === "unknown") refuse("UPSTREAM_OUTCOME_UNKNOWN");
        settle(record, { status: "succeeded", response });
        return response;
      } catch (error) {
        const errorCode = error instanceof MemberServiceError ? error.code : "SERVICE_UNAVAILABLE";
        settle(record, { status: errorCode === "UPSTREAM_OUTCOME_UNKNOWN" ? "outcome_unknown" : "failed", errorCode });
        throw error;
      }
    },
  };
}
