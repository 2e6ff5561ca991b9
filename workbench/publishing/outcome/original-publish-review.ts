// The read-only review of an original request whose result is unknown: what may be sent to the host,
// and which answers are believed.
import { hostBridge } from "../../shared/bridge";
import { isRecord } from "../../../contracts/checks/contract-values";

type Fields = Record<string, unknown>;

export interface ReviewBundle {
  requestId: string;
  storeId: string;
  /** The body of the original request. */
  payload: Fields;
}

export interface ReviewAccount {
  dataId: string;
  username: string;
}

/**
 * Just what the screen shows. The ids that tie the answer to the question are checked in
 * previewReview and then dropped.
 */
export interface ReviewPreview {
  previewId: string;
  eligibleForManualReview: boolean;
  expiresAt: string;
}

/**
 * Also sent to the host as the action. "request" searches by the id of the original request,
 * "receipt" by the command id of the administrator's review.
 */
export type LookupKind = "request" | "receipt";

export interface ReviewLookup {
  original: { requestId: string; status: string };
  receipt: { receiptId: string; commandId: string } | undefined;
  unresolved: boolean;
}

/** The finished sentence for the member. */
class ReviewFailure extends Error {}

/** The page's own words for each refusal; those of the host and the member service are never shown. */
export const reviewErrorTexts: Readonly<Record<string, string>> = {
  PUBLISH_REVIEW_DISABLED: "该账号尚未开放原发布人工核对。",
  PUBLISH_REVIEW_NOT_FOUND: "没有找到本账号的原请求或回执，不能据此判断发布失败。",
  PUBLISH_REVIEW_REQUEST_MISMATCH: "资料与原出站请求摘要不一致；请查找真正的原请求资料，不要使用修改后的素材包。",
  PUBLISH_REVIEW_INELIGIBLE: "这里只支持结果未知的普通新品请求。",
  PUBLISH_REVIEW_NOT_NEW: "编辑和追加变体不支持此入口。",
  PUBLISH_REVIEW_CODES_REQUIRED: "原请求缺少完整且唯一的货号关系。",
  PUBLISH_REVIEW_SCOPE_CHANGED: "原店铺或会员授权状态已变化，请先核对。",
  ACCOUNT_CHANGED: "账号已变化，请关闭窗口，回原账号重新读取。",
  AUTHENTICATION_REQUIRED: "请先在线验证当前会员账号。",
};

/**
 * Serves both for a refusal without words of its own and for an answer that fails the checks.
 */
const PREVIEW_FAILED = "核对未完成或响应无法验证，请稍后读取；不会重发原商品。";
const LOOKUP_FAILED = "回执未能核实，请稍后按原编号查询，不要重发商品。";
const FILE_REFUSED =
  "原请求资料格式无效或过大。需要 requestId、storeId、原始 payload；不要导入日志全集、密码或授权文件。";

/**
 * 270,336 bytes, applied first to the reported file size and then to the decoded text.
 */
const MAX_FILE_BYTES = 264 * 1024;
/**
 * One key outside this list refuses the whole file, so a log or a password pasted in beside the
 * request is not silently carried along.
 */
const FILE_KEYS = new Set(["requestId", "storeId", "payload", "spuName"]);

/**
 * Accepts versions 1 to 8 in either letter case. Ids are therefore lower-cased before they are
 * sent, as the answers are compared with strict equality.
 */
export const isUuid = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i.test(value);

/**
 * An empty string passes; callers that need content must check for it themselves.
 */
const isSafeText = (value: unknown, longest = 160): value is string =>
  typeof value === "string" && value.length <= longest && !/[\u0000-\u001f\u007f]/.test(value);

/** The signed-in member, or nothing when this window cannot review. */
export async function reviewAccount(): Promise<ReviewAccount | undefined> {
  const bridge = hostBridge();
  if (!bridge?.reviewOriginalPublish || !bridge.getAuthorizationProfile) return undefined;
  const profile = await bridge.getAuthorizationProfile();
  return isUuid(profile?.dataId) ? { dataId: profile.dataId, username: String(profile.username ?? "") } : undefined;
}

/** The bundle that a screen hands over, when it is usable. */
export function checkedBundle(bundle: ReviewBundle | undefined): ReviewBundle | undefined {
  // An unusable bundle becomes undefined instead of an error, leaving the member free to import a
  // file.
  return bundle && isUuid(bundle.requestId) && isRecord(bundle.payload)
    ? { ...bundle, requestId: bundle.requestId.toLowerCase() }
    : undefined;
}

export async function readBundleFile(file: File): Promise<{ bundle: ReviewBundle; spuName: string }> {
  // The reported size is tested first, so that an oversized file is not loaded into memory at all.
  const content = file.size <= MAX_FILE_BYTES ? parsed(await file.text()) : undefined;
  if (
    !isRecord(content) ||
    !Object.keys(content).every((key) => FILE_KEYS.has(key)) ||
    !isUuid(content.requestId) ||
    typeof content.storeId !== "string" ||
    !/^\d{1,32}$/.test(content.storeId) ||
    !isRecord(content.payload) ||
    !isSafeText(content.payload.supplier_code)
  ) {
    throw new ReviewFailure(FILE_REFUSED);
  }
  // A missing or unfit spuName only empties the field, as the member can type it; faults in the
  // other three refuse the file.
  const { requestId, storeId, payload, spuName } = content;
  return { bundle: { requestId: requestId.toLowerCase(), storeId, payload }, spuName: isSafeText(spuName) ? spuName : "" };
}

/**
 * Gives undefined for text that is too long and for broken JSON alike, which the caller's record
 * check turns into one refusal. For example, 100,000 invalid bytes become 300,000 when each is
 * replaced by a three-byte character.
 */
function parsed(text: string): unknown {
  // A byte sequence that is no UTF-8 grows when it is decoded.
  if (new TextEncoder().encode(text).length > MAX_FILE_BYTES) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export async function previewReview({ dataId }: ReviewAccount, bundle: ReviewBundle, spuName: string): Promise<ReviewPreview> {
  // Trimmed before sending, because the answer must repeat exactly this name to be believed.
  const sent = { ...bundle, spuName: spuName.trim() };
  const data = await callReview(dataId, "preview", sent, PREVIEW_FAILED);
  const { previewId, userId, storeId, original, eligibleForManualReview, expiresAt } = data;
  // The answer has to repeat the member, store, SPU name and request that were sent, and the
  // request must still be unknown. A mismatch in any of them means that it answers another
  // question.
  if (
    !isUuid(previewId) ||
    userId !== dataId ||
    storeId !== sent.storeId ||
    data.spuName !== sent.spuName ||
    !isRecord(original) ||
    original.requestId !== sent.requestId ||
    original.status !== "outcome_unknown" ||
    typeof eligibleForManualReview !== "boolean" ||
    !isSafeText(expiresAt, 80)
  ) {
    throw new ReviewFailure(PREVIEW_FAILED);
  }
  return { previewId, eligibleForManualReview, expiresAt };
}

export async function lookUpReview({ dataId }: ReviewAccount, kind: LookupKind, number: string): Promise<ReviewLookup> {
  const id = number.trim().toLowerCase();
  if (!isUuid(id)) throw new ReviewFailure("请输入有效的原请求或操作编号。");
  const data = await callReview(dataId, kind, { id }, LOOKUP_FAILED);
  // For "receipt" the answer itself is the receipt; for "request" it is nested and may be null.
  const receipt = kind === "receipt" ? data : data.receipt;
  const original = data.original;
  // resendAllowed must be exactly false, so an answer that omits it is refused too. A missing
  // receipt is acceptable, but one that is present must pass isOwnReceipt.
  if (
    data.resendAllowed !== false ||
    !isRecord(original) ||
    (kind === "receipt" ? data.commandId !== id : original.requestId !== id) ||
    (receipt && !isOwnReceipt(receipt, dataId))
  ) {
    throw new ReviewFailure(LOOKUP_FAILED);
  }
  return {
    original: { requestId: String(original.requestId ?? ""), status: String(original.status ?? "") },
    receipt: isRecord(receipt) ? { receiptId: String(receipt.receiptId), commandId: String(receipt.commandId) } : undefined,
    unresolved: kind === "request" && data.unresolved === true,
  };
}

const isOwnReceipt = (receipt: unknown, dataId: string) =>
  isRecord(receipt) &&
  receipt.userId === dataId &&
  receipt.source === "administrator_manual_review" &&
  receipt.officialSuccess === false &&
  receipt.resendAllowed === false &&
  isUuid(receipt.commandId) &&
  isUuid(receipt.receiptId);

/** An answer counts only when the member was the same before and after the call. */
async function callReview(expectedDataId: string, action: string, data: object, general: string): Promise<Fields> {
  // The check before the call avoids asking for the wrong member; the one after it discards an
  // answer that arrived while the account changed.
  const assertSameAccount = async () => {
    if ((await reviewAccount())?.dataId !== expectedDataId) throw new ReviewFailure(reviewErrorTexts.ACCOUNT_CHANGED);
  };
  try {
    await assertSameAccount();
    const reply = await hostBridge()?.reviewOriginalPublish({ expectedDataId, action, data });
    await assertSameAccount();
    if (reply?.ok === true && isRecord(reply.data)) return reply.data;
    // A missing reply, or an ok reply without a record, has no code and ends with the general
    // text.
    const code = reply?.ok === false ? reply.error.code : "";
    throw new ReviewFailure(Object.hasOwn(reviewErrorTexts, code) ? reviewErrorTexts[code] : general);
  } catch (error) {
    // A ReviewFailure already carries its sentence and passes through unchanged. Anything else,
    // such as a rejected bridge call, is wrapped and kept as the cause.
    throw error instanceof ReviewFailure ? error : new ReviewFailure(general, { cause: error });
  }
}
