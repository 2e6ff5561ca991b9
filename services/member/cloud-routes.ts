/*
 * Keeps one settings document and a growing list of publication events for each member, in the
 * "cloud" section of the state. A settings write is recognised by its request id and an event by
 * its event id; a repeat with the same canonical hash is accepted without a second effect, and one
 * with another hash is refused. A settings write also names the revision it builds on, so that it
 * cannot replace a newer one unseen. Events are read in pages, each starting where the last cursor
 * ended.
 */
import { canonicalHash } from "../../contracts/checks/canonical-json";
import { isBoundedInteger, isListOf, isRecord, type JsonRecord, matches, UUID } from "../../contracts/checks/contract-values";
import { type ServiceContext, timeText } from "./context";
import { refuse } from "./errors";
import type { Route } from "./routes";

interface CloudAccount {
  revision: number;
  settings: JsonRecord | null;
  updatedAt: string;
  /** Writes by request id, so that a repeat is recognised. */
  writes: Record<string, { hash: string; revision: number; updatedAt: string }>;
  /** An event's cursor is its place in this list, counted from 1. */
  events: JsonRecord[];
}

const PAGE_BYTES = 900_000;

export function cloudRoutes({ state, now }: ServiceContext): Route[] {
  const accounts = state.section<Record<string, CloudAccount>>("cloud", () => ({}));
  // The account comes into being at its first use, even by a read, and its first time of change is
  // that moment.
  const accountOf = (memberId: string) =>
    (accounts[memberId] ??= { revision: 0, settings: null, updatedAt: timeText(now()), writes: {}, events: [] });

  return [
    {
      method: "GET",
      path: "cloud/settings",
      access: "member",
      handle({ member }) {
        const { revision, settings, updatedAt } = accountOf(member.dataId);
        return { schemaVersion: 1, revision, settings, updatedAt };
      },
    },
    {
      method: "PUT",
      path: "cloud/settings",
      access: "member",
      handle({ member, body }) {
        const account = accountOf(member.dataId);
        const { requestId, expectedRevision, settings } = body;
        if (!matches(requestId, UUID) || !isRecord(settings) || settings.schemaVersion !== 1) refuse("CLOUD_INVALID_SETTINGS");
        // The expected revision counts as content: a repeat has to name the same one as the first
        // write.
        const hash = canonicalHash({ expectedRevision, settings });
        const earlier = account.writes[requestId.toLowerCase()];
        if (earlier && earlier.hash !== hash) refuse("CLOUD_REQUEST_CONFLICT");
        // This has to come before the revision check. A write that took the revision from 0 to 1
        // still expects 0 when it is repeated, and would be refused as a conflict.
        if (earlier) return { revision: earlier.revision, updatedAt: earlier.updatedAt, replayed: true };
        if (expectedRevision !== account.revision) refuse("CLOUD_REVISION_CONFLICT");
        account.revision += 1;
        account.settings = settings;
        account.updatedAt = timeText(now());
        const { revision, updatedAt } = account;
        account.writes[requestId.toLowerCase()] = { hash, revision, updatedAt };
        return { revision, updatedAt, replayed: false };
      },
    },
    {
      method: "GET",
      path: "cloud/publish-records",
      access: "member",
      handle({ member, query }) {
        // A missing cursor reads as 0, the start of the list; a missing limit also reads as 0 and
        // is refused, as the least is 1.
        const cursor = Number(query.get("cursor"));
        const limit = Number(query.get("limit"));
        if (!isBoundedInteger(cursor, 0, Number.MAX_SAFE_INTEGER) || !isBoundedInteger(limit, 1, 100)) refuse("CLOUD_INVALID_CURSOR");
        const { events } = accountOf(member.dataId);
        const page: JsonRecord[] = [];
        for (let bytes = 0; page.length < limit && cursor + page.length < events.length; ) {
          const event = events[cursor + page.length]!;
          bytes += Buffer.byteLength(JSON.stringify(event));
          // The first event is taken whatever its size. Otherwise one large event would give an
          // empty page, and the reader's cursor would never get past it.
          if (page.length > 0 && bytes > PAGE_BYTES) break;
          // The length is read before the push: with cursor 3 and an empty page, the event at
          // index 3 gets cursor "4".
          page.push({ ...event, cursor: String(cursor + page.length + 1) });
        }
        const nextCursor = cursor + page.length;
        return { events: page, nextCursor: String(nextCursor), hasMore: nextCursor < events.length };
      },
    },
    {
      method: "POST",
      path: "cloud/publish-records",
      access: "member",
      handle({ member, body }) {
        const { events } = accountOf(member.dataId);
        if (!isListOf(body.events, 1, 100) || !body.events.every((event) => isRecord(event) && matches(event.eventId, UUID))) refuse("CLOUD_INVALID_RECORDS");
        // The hashes are worked out from the stored events themselves, so these must be kept as
        // they were sent.
        const known = new Map(events.map((event) => [event.eventId, canonicalHash(event)]));
        const fresh: JsonRecord[] = [];
        for (const event of body.events as JsonRecord[]) {
          const hash = canonicalHash(event);
          const earlier = known.get(event.eventId);
          if (earlier !== undefined && earlier !== hash) refuse("CLOUD_EVENT_CONFLICT");
          if (earlier === undefined) fresh.push(event);
          // Noting the hash at once lets an event that stands twice in one request count as a
          // duplicate.
          known.set(event.eventId, hash);
        }
        // Nothing is added until the whole request is checked, so a conflict at its end leaves the
        // list unchanged.
        events.push(...fresh);
        return { accepted: fresh.length, duplicates: body.events.length - fresh.length };
      },
    },
  ];
}
