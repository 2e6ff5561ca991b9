/*
 * Decides which session may write to a store and records how each write ended. The single route
 * normalizes the body, checks the store, looks up its guard and passes both to `answer`, which
 * switches on the action. The guard holds the owner, the ledger holds the writes, and the source
 * uses hold which collected product went where. `complete` and `discard` need a record that the
 * ledger already has, normally from an earlier `begin`.
 */
import { canonicalHash } from "../../../contracts/checks/canonical-json";
import { normalizeStoreWriteInput, type StoreWriteCommand } from "../../../desktop/gateway/member/store-write-command";
import type { ServiceContext } from "../context";
import { type ErrorCode, refuse } from "../errors";
import type { Route } from "../routes";
import type { Session, Sessions } from "../sessions";
import type { Stores } from "../stores";
import type { SourceUses } from "./source-uses";
import type { WriteLedger, WriteRecord } from "./write-ledger";

interface StoreGuard {
  owner: { sessionId: string; deviceName: string } | null;
}

export interface StoreWriteOptions {
  stores: Stores;
  sessions: Pick<Sessions, "isActive">;
  sourceUses: SourceUses;
  ledger: WriteLedger;
}

/**
 * An unknown outcome blocks a repeat of the same content until the seller has reviewed it.
 */
const needsReview = (write: WriteRecord) => write.status === "outcome_unknown" && !write.isReviewed;
/**
 * "unknown" has no entry, because such a report leaves the source use as it stands.
 */
const SOURCE_OUTCOMES = { confirmed: "succeeded", not_sent: "dropped" } as const;

/** Which computer may submit to a store, and what it reports of its writes. */
export function storeWriteRoutes({ state }: ServiceContext, { stores, sessions, sourceUses, ledger }: StoreWriteOptions): Route[] {
  const guards = state.section<Record<string, StoreGuard>>("store-guards", () => ({}));

  // Ownership passes to the caller when there is no owner, when the caller already owns the store,
  // or when the owner's session is no longer active. Otherwise it is refused with the code the
  // caller chose: busy for `acquire` and `begin`, not the owner for `complete`.
  function takeOwnership(guard: StoreGuard, session: Session, refusal: ErrorCode) {
    const { owner } = guard;
    if (owner && owner.sessionId !== session.id && sessions.isActive(owner.sessionId)) refuse(refusal);
    guard.owner = { sessionId: session.id, deviceName: session.deviceName };
  }

  const announced = (memberId: string, requestId: string) => ledger.find(memberId, requestId) ?? refuse("STORE_WRITE_NOT_OWNER");

  function answer(command: StoreWriteCommand, guard: StoreGuard, session: Session, memberId: string): object {
    const { storeId } = command;
    const open = ledger.openWrites(memberId, storeId);
    // Ties a review to the exact set of open writes that `inspect` showed. A write added, closed
    // or turned unknown since then changes the hash. "announced" and "processing" both count as
    // "pending", so a move between those two does not.
    const reviewFingerprint = canonicalHash(open.map(({ requestId, fingerprint, status }) => ({ requestId, fingerprint, outcome: status === "outcome_unknown" ? "unknown" : "pending" })));
    switch (command.action) {
      case "acquire":
        takeOwnership(guard, session, "STORE_WRITE_BUSY");
        return { storeId, ownedByCurrentDevice: true };
      case "inspect":
        return {
          storeId,
          ownedByCurrentDevice: guard.owner?.sessionId === session.id,
          ownerOnline: guard.owner !== null && sessions.isActive(guard.owner.sessionId),
          ownerDeviceName: guard.owner?.deviceName ?? null,
          pendingCount: open.length,
          reviewRequired: open.some(needsReview),
          reviewFingerprint,
        };
      case "release":
        // Releasing a store that nobody owns succeeds. Another session's ownership is refused here
        // even when that session is offline.
        if (guard.owner && guard.owner.sessionId !== session.id) refuse("STORE_WRITE_NOT_OWNER");
        guard.owner = null;
        return { storeId, released: true };
      case "review":
        if (command.fingerprint !== reviewFingerprint) refuse("STORE_WRITE_REVIEW_STALE");
        // Reviewed writes stay open and keep their status; only the block on beginning the same
        // content again is lifted.
        for (const write of open.filter(needsReview)) write.isReviewed = true;
        return { storeId, reviewRecorded: true, originalRequestsUnchanged: true };
      case "begin": {
        const { requestId, fingerprint, sourcePublication, confirmedRepublication } = command;
        takeOwnership(guard, session, "STORE_WRITE_BUSY");
        // Other writes may go on; the same one under a new id would be a second one.
        if (open.some((write) => needsReview(write) && write.fingerprint === fingerprint && write.requestId !== requestId.toLowerCase())) refuse("STORE_WRITE_REVIEW_REQUIRED");
        // This comes before the ledger, so a refused product leaves no open write behind.
        // Repeating `begin` with the same request id adds no second use.
        if (sourcePublication) sourceUses.announce(memberId, storeId, requestId, sourcePublication, confirmedRepublication?.supplierCode);
        ledger.announce(memberId, storeId, requestId, fingerprint);
        return { storeId, proceed: true };
      }
      case "complete": {
        takeOwnership(guard, session, "STORE_WRITE_NOT_OWNER");
        const write = announced(memberId, command.requestId);
        // A definite outcome closes the write whatever its status, while "unknown" leaves it open.
        // For example, "not_sent" becomes "dropped", which removes the source use only while that
        // is still running.
        if (command.outcome !== "unknown") {
          write.isClosed = true;
          sourceUses.settle(memberId, command.requestId, SOURCE_OUTCOMES[command.outcome]);
        } else if (write.status === "announced") write.status = "outcome_unknown"; // SHEIN's own answer outweighs a report
        return { storeId, recorded: true, originalRequestRetained: true };
      }
      case "discard": {
        const write = announced(memberId, command.requestId);
        write.isClosed = true;
        // What has arrived and wasn't refused may be on sale: it counts as published, and goes there again only with the seller's leave.
        sourceUses.settle(memberId, command.requestId, write.requestHash && write.status !== "failed" ? "succeeded" : "dropped");
        return { storeId, requestId: command.requestId, discarded: true, originalRequestRetained: true };
      }
    }
  }

  return [
    {
      method: "POST",
      path: "shein/store-write",
      access: "member",
      handle({ member, session, body }) {
        const command = normalizeStoreWriteInput(body) ?? refuse("INVALID_REQUEST");
        // A store that can't be used is refused before a guard is created for it.
        stores.usable(member.dataId, command.storeId);
        const guard = (guards[`${member.dataId}/${command.storeId}`] ??= { owner: null });
        return answer(command, guard, session, member.dataId);
      },
    },
  ];
}
