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
  /** What the announcing computer knows the request by. */
  fingerprint: string;
  /** Empty until the request itself has arrived. */
  operation: string;
  requestHash: string;
  status: "announced" | "processing" | "succeeded" | "failed" | "outcome_unknown";
  /** Its computer has ended it: nothing of it is open, and nothing is carried out any more. */
  isClosed: boolean;
  /** The seller has looked on the platform what became of it. */
  isReviewed: boolean;
  errorCode: string;
  response: unknown;
  updatedAt: string;
}

/** Every write to a store, from its announcement on. No request is ever deleted. */
export interface WriteLedger {
  announce(memberId: string, storeId: string, requestId: string, fingerprint: string): void;
  /** Carries a write out once; a repeat gets the answer of the first. */
  perform(memberId: string, command: SheinCommand, action: () => unknown): unknown;
  find(memberId: string, requestId: string): WriteRecord | undefined;
  /** Writes of a store whose end nobody knows yet. */
  openWrites(memberId: string, storeId: string): WriteRecord[];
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

  function addRecord(memberId: string, storeId: string, requestId: string, fingerprint: string): WriteRecord {
    const record: WriteRecord = {
      memberId, storeId, requestId: requestId.toLowerCase(), fingerprint, operation: "", requestHash: "", status: "announced",
      isClosed: false, isReviewed: false, errorCode: "", response: null, updatedAt: timeText(now()),
    };
    data.records.push(record);
    return record;
  }

  return {
    find,
    openWrites: (memberId, storeId) =>
      data.records.filter((record) => record.memberId === memberId && record.storeId === storeId && !record.isClosed && !["succeeded", "failed"].includes(record.status)),

    announce(memberId, storeId, requestId, fingerprint) {
      const known = find(memberId, requestId);
      if (!known) addRecord(memberId, storeId, requestId, fingerprint);
      else if (known.storeId !== storeId || known.fingerprint !== fingerprint) refuse("IDEMPOTENCY_CONFLICT");
      else known.isClosed = false;
    },

    perform(memberId, command, action) {
      const { storeId, operation } = command;
      const requestId = (command.requestId ?? "").toLowerCase();
      const requestHash = requestHashOf(command);
      const earlier = find(memberId, requestId);
      if (earlier && (earlier.storeId !== storeId || (earlier.requestHash && earlier.requestHash !== requestHash))) refuse("IDEMPOTENCY_CONFLICT");
      if (earlier?.requestHash) return repeatOf(earlier);
      if (earlier?.isClosed) refuse("PREVIOUSLY_FAILED");

      const outcome = plannedOutcome(command);
      if (outcome === "limited" && !data.limited.includes(requestId)) {
        data.limited = [...data.limited, requestId].slice(-100);
        refuse("GATEWAY_RATE_LIMITED", LIMIT_SECONDS); // never reached SHEIN, so the same request may come again
      }

      const record = earlier ?? addRecord(memberId, storeId, requestId, canonicalHash(command.payload));
      settle(record, { operation, requestHash, status: "processing" });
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
