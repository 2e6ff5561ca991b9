import { ApiRequestError } from "./client";

interface Revised {
  revision: number;
}

interface Calls<Sent, Stored> {
  keyOf: (sent: Sent) => string;
  save: (sent: Sent) => Promise<Stored>;
  read: (sent: Sent) => Promise<Stored>;
  /** Whether the stored record is what came of this save. */
  holds: (stored: Stored, sent: Sent) => boolean;
}

/** Saves records that carry a revision. One whose answer is lost has often been stored, and then only the next revision can be saved. */
export function createRevisedSave<Sent extends Revised, Stored extends Revised>({ keyOf, save, read, holds }: Calls<Sent, Stored>) {
  /** What was sent last when no answer came. */
  const unanswered = new Map<string, Sent>();
  const readArrived = async (sent: Sent) => {
    const stored = await read(sent);
    return holds(stored, sent) ? stored : undefined;
  };
  return async (sent: Sent): Promise<Stored> => {
    const key = keyOf(sent);
    const earlier = unanswered.get(key);
    const arrived = earlier && (await readArrived(earlier));
    unanswered.delete(key);
    try {
      return await save({ ...sent, revision: arrived?.revision ?? sent.revision });
    } catch (failure) {
      if (failure instanceof ApiRequestError && failure.code === "http") throw failure;
      unanswered.set(key, sent);
      const stored = await readArrived(sent).catch(() => undefined);
      if (!stored) throw failure;
      unanswered.delete(key);
      return stored;
    }
  };
}
