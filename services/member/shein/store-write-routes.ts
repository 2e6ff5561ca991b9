import { canonicalHash } from "../../../contracts/checks/canonical-json";
import { normalizeStoreWriteInput, type StoreWriteCommand } from "../../../desktop/gateway/member/store-write-command";
import type { ServiceContext } from "../context";
import { type ErrorCode, refuse } from "../errors";
import type { Route } from "../routes";
import type { Session, Sessions } from "../sessions";
import type { Stores } from "../stores";
import type { SourceUses } from "./source-uses";

interface AnnouncedWrite {
  requestId: string;
  fingerprint: string;
  outcome: "pending" | "unknown" | "confirmed" | "not_sent" | "discarded";
  reviewed: boolean;
}

interface StoreGuard {
  owner: { sessionId: string; deviceName: string } | null;
  writes: AnnouncedWrite[];
}

export interface StoreWriteOptions {
  stores: Stores;
  sessions: Pick<Sessions, "isActive">;
  sourceUses: SourceUses;
}

const isOpen = (write: AnnouncedWrite) => write.outcome === "pending" || write.outcome === "unknown";
const needsReview = (write: AnnouncedWrite) => write.outcome === "unknown" && !write.reviewed;
const SOURCE_OUTCOMES = { confirmed: "succeeded", unknown: "unknown", not_sent: "dropped" } as const;

/** Which computer may submit to a store, and what it has submitted. Announced requests are never deleted. */
export function storeWriteRoutes({ state }: ServiceContext, { stores, sessions, sourceUses }: StoreWriteOptions): Route[] {
  const guards = state.section<Record<string, StoreGuard>>("store-guards", () => ({}));

  function takeOwnership(guard: StoreGuard, session: Session, refusal: ErrorCode) {
    const { owner } = guard;
    if (owner && owner.sessionId !== session.id && sessions.isActive(owner.sessionId)) refuse(refusal);
    guard.owner = { sessionId: session.id, deviceName: session.deviceName };
  }

  function announcedWrite(guard: StoreGuard, requestId: string): AnnouncedWrite {
    return guard.writes.find((write) => write.requestId.toLowerCase() === requestId.toLowerCase()) ?? refuse("STORE_WRITE_NOT_OWNER");
  }

  function answer(command: StoreWriteCommand, guard: StoreGuard, session: Session, memberId: string): object {
    const { storeId } = command;
    const open = guard.writes.filter(isOpen);
    const reviewFingerprint = canonicalHash(open.map(({ requestId, fingerprint, outcome }) => ({ requestId, fingerprint, outcome })));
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
        if (guard.owner && guard.owner.sessionId !== session.id) refuse("STORE_WRITE_NOT_OWNER");
        guard.owner = null;
        return { storeId, released: true };
      case "review":
        if (command.fingerprint !== reviewFingerprint) refuse("STORE_WRITE_REVIEW_STALE");
        for (const write of open.filter(needsReview)) write.reviewed = true;
        return { storeId, reviewRecorded: true, originalRequestsUnchanged: true };
      case "begin": {
        const { requestId, fingerprint, sourcePublication, confirmedRepublication } = command;
        takeOwnership(guard, session, "STORE_WRITE_BUSY");
        const known = guard.writes.find((write) => write.requestId.toLowerCase() === requestId.toLowerCase());
        if (known && known.fingerprint !== fingerprint) refuse("IDEMPOTENCY_CONFLICT");
        if (!known && open.some(needsReview)) refuse("STORE_WRITE_REVIEW_REQUIRED");
        if (sourcePublication) sourceUses.announce(memberId, storeId, requestId, sourcePublication, confirmedRepublication !== undefined);
        if (!known) guard.writes.push({ requestId, fingerprint, outcome: "pending", reviewed: false });
        return { storeId, proceed: true };
      }
      case "complete":
        takeOwnership(guard, session, "STORE_WRITE_NOT_OWNER");
        announcedWrite(guard, command.requestId).outcome = command.outcome;
        sourceUses.settle(memberId, command.requestId, SOURCE_OUTCOMES[command.outcome]);
        return { storeId, recorded: true, originalRequestRetained: true };
      case "discard":
        takeOwnership(guard, session, "STORE_WRITE_NOT_OWNER");
        announcedWrite(guard, command.requestId).outcome = "discarded";
        sourceUses.settle(memberId, command.requestId, "dropped");
        return { storeId, requestId: command.requestId, discarded: true, originalRequestRetained: true };
    }
  }

  return [
    {
      method: "POST",
      path: "shein/store-write",
      access: "member",
      handle({ member, session, body }) {
        const command = normalizeStoreWriteInput(body) ?? refuse("INVALID_REQUEST");
        stores.usable(member.dataId, command.storeId);
        const guard = (guards[`${member.dataId}/${command.storeId}`] ??= { owner: null, writes: [] });
        return answer(command, guard, session, member.dataId);
      },
    },
  ];
}
