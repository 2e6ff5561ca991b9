const ID = /^[0-9a-f-]{36}$/i;

/**
 * For an order that must not be carried out twice. Until it has succeeded, the same order goes out under the same
 * request id, also from a dialog opened again or a page loaded anew, so that the Core recognises one whose answer was
 * lost. `order` names the order with everything that makes it another one.
 */
export async function sendOnce<Answer>(order: string, send: (requestId: string) => Promise<Answer>): Promise<Answer> {
  const answer = await send(requestIdOf(order));
  ignoringStorageFailure(() => sessionStorage.removeItem(order));
  return answer;
}

function requestIdOf(order: string): string {
  const stored = ignoringStorageFailure(() => sessionStorage.getItem(order));
  if (stored && ID.test(stored)) return stored;
  const id = crypto.randomUUID();
  ignoringStorageFailure(() => sessionStorage.setItem(order, id));
  return id;
}

/** A full or blocked storage costs only the protection of a later retry, not this order. */
function ignoringStorageFailure<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
