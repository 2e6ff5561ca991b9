import { sessionNotes } from "./session-notes";

const ID = /^[0-9a-f-]{36}$/i;

/**
 * For an order that must not be carried out twice. Until it has succeeded, the same order goes out under the same
 * request id, also from a dialog opened again or a page loaded anew, so that the Core recognises one whose answer was
 * lost. `order` names the order with everything that makes it another one.
 */
export async function sendOnce<Answer>(order: string, send: (requestId: string) => Promise<Answer>): Promise<Answer> {
  const noted = sessionNotes.read(order);
  const requestId = noted && ID.test(noted) ? noted : crypto.randomUUID();
  sessionNotes.write(order, requestId);
  const answer = await send(requestId);
  sessionNotes.remove(order);
  return answer;
}
