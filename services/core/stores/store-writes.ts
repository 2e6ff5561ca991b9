import { randomUUID } from "node:crypto";
import { canonicalHash } from "../../../contracts/checks/canonical-json";
import type { StoreCredential } from "../../../contracts/core/stores";
import type { SheinOperation } from "../../../desktop/gateway/shein-operations";
import type { Core } from "../core";
import { GatewayError, type PublicationOrigin, writeFailure } from "../gateway";
import { storeCommand } from "./credentials";

export interface StoreWrite {
  /** Kept for every repeat: SHEIN and the member service know them as one. */
  request_id: string;
  /** SHEIN's number of the store. */
  store_id: string;
  payload: object;
  /** The product or order, in the words in which a seller is asked to look at it. */
  subject: string;
  origin?: PublicationOrigin;
}

export type WriteOutcome<T> =
  | { state: "accepted"; reply: T }
  /** The guard does not let it out. */
  | { state: "barred"; error: GatewayError }
  /** Nothing has reached SHEIN this time; the same write may go out again. */
  | { state: "not_sent"; error: GatewayError }
  | { state: "refused"; error: GatewayError }
  /** SHEIN may have carried it out. */
  | { state: "unknown"; error: GatewayError };

/** A write whose end is not known here. */
interface OpenWrite {
  /** The request's id. */
  id: string;
  store_id: string;
  subject: string;
  fingerprint: string;
  /** False while it was only held back. */
  is_sent: boolean;
}

const openWritesOf = (core: Core) => core.store.collection<OpenWrite>("open-writes");

const productSubject = (spu: string) => `商品 ${spu}`;

const guard = (core: Core, body: object) => core.gateway.call("/v1/stores/shein/write", body);

/** What a seller may be asked to look at before a store is used again. */
export const openSubjects = (core: Core, storeId: string): string[] =>
  [...new Set(openWritesOf(core).all().filter((write) => write.store_id === storeId && write.is_sent).map((write) => write.subject))];

/**
 * Edits a listed product. Saved again before its end is known, an edit goes out as the same request and so is made once;
 * another edit takes the place of the open one.
 */
export async function sendEdit<T extends object>(core: Core, store: StoreCredential, spu: string, operation: SheinOperation, payload: object): Promise<WriteOutcome<T>> {
  const { supplier_id: store_id } = store;
  const subject = productSubject(spu);
  const fingerprint = canonicalHash(payload);
  const open = openWritesOf(core).all().find((write) => write.store_id === store_id && write.fingerprint === fingerprint);
  if (!open) await endOpenWrites(core, store_id, spu);
  const request_id = open?.id ?? randomUUID();
  return sendWrite(core, { request_id, store_id, payload, subject }, () => storeCommand<T>(core, store, operation, payload, request_id));
}

/** The one way of a write to a store: announced to the guard, sent, and its outcome reported. */
export async function sendWrite<T extends object>(core: Core, write: StoreWrite, send: () => Promise<T>): Promise<WriteOutcome<T>> {
  const { request_id: id, store_id, payload, subject, origin } = write;
  const open = openWritesOf(core);
  const fingerprint = canonicalHash(payload);
  try {
    await endAbandoned(core, store_id);
    await guard(core, { action: "begin", storeId: store_id, requestId: id, fingerprint, ...origin });
  } catch (error) {
    if (!(error instanceof GatewayError)) throw error;
    return writeFailure(error) === "refused" ? { state: "barred", error } : { state: "not_sent", error };
  }
  const isRepeat = open.get(id)?.is_sent ?? false;
  // Kept before it leaves: a Core that ends meanwhile must not forget it.
  const record = open.put({ id, store_id, subject, fingerprint, is_sent: true });
  try {
    const reply = await send();
    await closeWrite(core, write, (reply as { spu_name?: string }).spu_name || subject);
    return { state: "accepted", reply };
  } catch (error) {
    if (!(error instanceof GatewayError)) throw error;
    // The first of two equal requests is still under way.
    if (error.code === "STORE_WRITE_BUSY") return { state: "not_sent", error };
    const state = writeFailure(error);
    if (state === "refused") open.remove(id);
    // What holds a repeat back says nothing of the first.
    if (state === "not_sent" && !isRepeat) open.put({ ...record, is_sent: false });
    if (state !== "not_sent" || !isRepeat) await report(core, write, state === "unknown" ? "unknown" : "not_sent");
    return { state, error };
  }
}

/** SHEIN has carried the write out, as its answer or the store itself shows. */
export async function closeWrite(core: Core, write: Pick<StoreWrite, "store_id" | "request_id" | "payload">, name: string): Promise<void> {
  openWritesOf(core).remove(write.request_id);
  await report(core, write, "confirmed", name);
}

/** SHEIN may have carried it out, and its outcome isn't known here. */
export const isSent = (core: Core, { request_id }: Pick<StoreWrite, "request_id">): boolean => openWritesOf(core).get(request_id)?.is_sent ?? false;

/** It won't be sent again, nor does its store wait for its outcome any longer. */
export async function discardWrite(core: Core, storeId: string, requestId: string): Promise<void> {
  await guard(core, { action: "discard", storeId, requestId, confirmed: true });
  openWritesOf(core).remove(requestId);
}

const abandonedOf = (core: Core) => core.store.collection<{ id: string; store_id: string }>("abandoned-writes");

/** It never left, and won't any more. The guard may hold its product for it all the same, until the store's next write has ended it. */
export function abandonWrite(core: Core, { store_id, request_id }: Pick<StoreWrite, "store_id" | "request_id">): void {
  openWritesOf(core).remove(request_id);
  abandonedOf(core).put({ id: request_id, store_id });
}

async function endAbandoned(core: Core, storeId: string): Promise<void> {
  for (const { id } of abandonedOf(core).all().filter((write) => write.store_id === storeId)) {
    await discardWrite(core, storeId, id).catch((error: unknown) => {
      // One that the guard does not know has nothing to end.
      if (writeFailure(error) !== "refused") throw error;
    });
    abandonedOf(core).remove(id);
  }
}

/**
 * Ends the open edits of a listed product, so that what SHEIN shows from now on is the whole truth: none of them can still
 * arrive. False when that could not be had now.
 */
export async function endOpenWrites(core: Core, storeId: string, spu: string): Promise<boolean> {
  const subject = productSubject(spu);
  for (const { id } of openWritesOf(core).all().filter((write) => write.store_id === storeId && write.subject === subject)) {
    try {
      await discardWrite(core, storeId, id);
    } catch (error) {
      if (!(error instanceof GatewayError)) throw error;
      return false;
    }
  }
  return true;
}

/** The guard only records what is known already, so a lost report changes nothing about the write. */
async function report(core: Core, { store_id, request_id, payload }: Pick<StoreWrite, "store_id" | "request_id" | "payload">, outcome: "confirmed" | "unknown" | "not_sent", name = "") {
  const command = { action: "complete", storeId: store_id, requestId: request_id, fingerprint: canonicalHash(payload), outcome, spuName: name };
  await guard(core, command).catch((error: unknown) => console.error("提交结果未能登记", error));
}
