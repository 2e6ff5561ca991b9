import { isOutcomeUnknown } from "./client";

interface Revised {
  revision: number;
}

interface Calls<Sent, Stored> {
  keyOf: (sent: Sent) => string;
  save: (sent: Sent) => Promise<Stored>;
  read: (sent: Sent) => Promise<Stored>;
  /** Whether the stored record has the content of this save. */
  holds: (stored: Stored, sent: Sent) => boolean;
}

const isSameOrder = (one: Revised, other: Revised) => JSON.stringify({ ...one, revision: 0 }) === JSON.stringify({ ...other, revision: 0 });

/** Saves records that carry a revision. One whose answer is lost has often been stored, and then only the next revision can be saved. */
export function createRevisedSave<Sent extends Revised, Stored extends Revised>({ keyOf, save, read, holds }: Calls<Sent, Stored>) {
  /** What was sent last when no answer came. */
  const unanswered = new Map<string, Sent>();
  const readArrived = async (sent: Sent) => {
    const stored = await read(sent);
    return stored.revision !== sent.revision && holds(stored, sent) ? stored : undefined;
  };
  return async (sent: Sent): Promise<Stored> => {
    const key = keyOf(sent);
    const earlier = unanswered.get(key);
    const arrived = earlier && (await readArrived(earlier));
    if (arrived && isSameOrder(earlier, sent)) {
      unanswered.delete(key);
      return arrived;
    }
    const order = { ...sent, revision: arrived?.revision ?? sent.revision };
    try {
      const stored = await save(order);
      unanswered.delete(key);
      return stored;
    } catch (failure) {
      // A refusal leaves the one before unanswered: the Core may still have been at work on it.
      if (!isOutcomeUnknown(failure)) throw failure;
      unanswered.set(key, order);
      const stored = await readArrived(order).catch(() => undefined);
      if (!stored) throw failure;
      unanswered.delete(key);
      return stored;
    }
  };
}
