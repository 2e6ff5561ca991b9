/*
 * Serves the page's channel for checking an earlier publication whose outcome is in doubt. A call
 * is normalised, passed to the session of the signed-in member, and the answer is checked against
 * the same command before the page sees it. Failures inside the session call come back as a reply
 * with a code and a fixed sentence, so the text of a caught error does not reach the page.
 */
import type { BridgeReply } from "../../contracts/bridge";
import { registerHandlers, type SenderCheck } from "../channels/channel-registry";
import type { ChannelRegistrar } from "../platform/types";
import { normalizePublishReviewInput, normalizePublishReviewResult } from "./member/publish-review-command";

/** What the page shows. The Core receives other texts for some of the codes. */
const MESSAGES = {
  INVALID_REQUEST: "原发布核对参数无效；此入口只允许取证和查询。",
  AUTHENTICATION_REQUIRED: "请先在线验证当前会员账号。",
  AUTHORIZATION_INVALID: "当前授权不可用，请重新登录。",
  ACCOUNT_CHANGED: "账号已变化，请回原账号重新核对。",
  RESPONSE_INVALID: "核对响应无法验证，请稍后重新读取。",
  SERVICE_UNAVAILABLE: "核对服务暂不可用，请稍后查询；不会重发原商品。",
  PUBLISH_REVIEW_DISABLED: "该账号尚未开放原发布人工核对。",
  PUBLISH_REVIEW_NOT_FOUND: "未找到本账号的原请求或回执；查不到不代表提交失败。",
  PUBLISH_REVIEW_STALE: "原记录或店铺已变化，请重新取证。",
  PUBLISH_REVIEW_SCOPE_CHANGED: "当前账号或原店铺授权不可用，请先核对。",
  PUBLISH_REVIEW_REQUEST_MISMATCH: "原请求资料摘要不一致，不能用修改后的商品资料替代。",
  PUBLISH_REVIEW_INELIGIBLE: "只支持结果未知的普通新品原请求。",
  PUBLISH_REVIEW_NOT_NEW: "编辑或追加变体不支持此人工核对入口。",
  PUBLISH_REVIEW_CODES_REQUIRED: "原请求缺少完整、唯一的货号关系。",
} as const;

type ReviewCode = keyof typeof MESSAGES;

function failure(code: ReviewCode): BridgeReply<never> {
  return { ok: false, error: { code, message: MESSAGES[code] } };
}

/**
 * Object.hasOwn keeps inherited names out: a code of "toString" is not an own key of the table and
 * becomes SERVICE_UNAVAILABLE, as does an error without a code.
 */
function codeOf(error: unknown): ReviewCode {
  const code = typeof error === "object" && error !== null && "code" in error ? String(error.code) : "";
  return Object.hasOwn(MESSAGES, code) ? (code as ReviewCode) : "SERVICE_UNAVAILABLE";
}

export interface PublishReviewIpcOptions {
  channels: Pick<ChannelRegistrar, "handle">;
  assertTrustedIpcSender: SenderCheck;
  /** The signed-in member's session; asked on every call. */
  getGate(): { publishReview(command: unknown): Promise<unknown> } | null | undefined;
}

export function installPublishReviewIpc({ channels, assertTrustedIpcSender, getGate }: PublishReviewIpcOptions) {
  async function review(...args: unknown[]): Promise<BridgeReply<unknown>> {
    // Exactly one argument is accepted; a surplus one makes the whole call invalid instead of
    // being ignored.
    const command = args.length === 1 ? normalizePublishReviewInput(args[0]) : null;
    if (!command) return failure("INVALID_REQUEST");
    const gate = getGate();
    if (!gate) return failure("AUTHENTICATION_REQUIRED");
    try {
      // The await must stay inside the try, or a rejected session call would bypass codeOf. The
      // command is passed along because an answer is valid only for the question asked.
      const data = normalizePublishReviewResult(await gate.publishReview(command), command);
      return data ? { ok: true, data } : failure("RESPONSE_INVALID");
    } catch (error) {
      return failure(codeOf(error));
    }
  }
  return registerHandlers(channels, assertTrustedIpcSender, { "app:original-publish-review": review });
}
