// Hands a batch to the Core exactly once: trying again with the same options finds the batch that may already exist.
import type { PublicationBatchAccepted, PublicationBatchOptions } from "../../../contracts/core/publication";
import { createPublicationBatch } from "./publication-batches-api";
import { hostBridge } from "../../shared/bridge";
import { sendOnce } from "../../shared/requests/send-once";

/** Emits "accepted" with the new batch's id as detail. */
export const publicationEvents = new EventTarget();

const ID = /^[0-9a-f-]{36}$/i;

/**
 * Submissions still under way in this page, by intent key. Callers with the same key share one
 * promise and therefore one outcome, failure included.
 */
const submissions = new Map<string, Promise<PublicationBatchAccepted>>();

export async function enqueuePublicationBatch(options: PublicationBatchOptions): Promise<PublicationBatchAccepted> {
  const owner = await accountId();
  if (!owner) throw new Error("请先在线验证当前会员账号");
  // Order and duplicates carry no meaning in the id lists, yet they would change the hash: ["b",
  // "a", "b"] and ["a", "b"] must both become ["a", "b"] to reach the same key.
  const normalized = {
    ...options,
    product_ids: distinctSorted(options.product_ids),
    store_credential_ids: distinctSorted(options.store_credential_ids),
  };
  // The owner is part of the key, so the same options under another account are a separate intent.
  const key = `publication-intent-v1:${owner}:${await sha256(JSON.stringify(normalized))}`;
  const running = submissions.get(key);
  if (running) return running;
  // No await may come between the lookup above and the set below, or two callers could both find
  // nothing and submit twice. The entry is removed on failure too, which lets a later call try
  // again.
  const submission = submit(normalized, owner, key).finally(() => submissions.delete(key));
  submissions.set(key, submission);
  return submission;
}

async function submit(options: PublicationBatchOptions, owner: string, key: string): Promise<PublicationBatchAccepted> {
  const batch = await sendOnce(key, async (request_id) => {
    // The member may have changed since the key was built, and the request would then go out under
    // the wrong account.
    if ((await accountId()) !== owner) throw new Error("账号已变化，请重新确认发布范围");
    const answer = await createPublicationBatch({ ...options, request_id, confirm_live_submit: true });
    // Checked again because the account can change while the request is under way. By now the
    // batch may exist, so the message sends the member back to the first account instead of
    // inviting another submission.
    if ((await accountId()) !== owner) throw new Error("账号已变化，请回原账号查看后台批次，勿重复提交");
    if (answer.accepted !== true || !String(answer.id).startsWith("publication-batch-")) {
      throw new Error("批次接收结果未确认，请用相同选项重试查询，勿改变发布范围");
    }
    return answer;
  });
  // Reached only after a confirmed answer. Callers that joined a running submission share this one
  // event.
  publicationEvents.dispatchEvent(new CustomEvent("accepted", { detail: batch.id }));
  return batch;
}

/** The signed-in member's data id, or "" when there is none or it cannot be read. */
async function accountId(): Promise<string> {
  try {
    const dataId = (await hostBridge()?.getAuthorizationProfile())?.dataId ?? "";
    // Anything but 36 hex digits and hyphens counts as not signed in, so a malformed id never
    // becomes part of a key.
    return ID.test(dataId) ? dataId : "";
  } catch (error) {
    console.error("The member's identity could not be read", error);
    return "";
  }
}

const distinctSorted = (ids: readonly string[]) => [...new Set(ids)].sort();

async function sha256(text: string): Promise<string> {
  // Each byte becomes two hex digits, 10 giving "0a". Without the padding, different digests could
  // yield the same text.
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
