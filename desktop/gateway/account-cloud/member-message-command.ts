/*
 * Checks the commands and answers for the messages of a member, and holds their routes and errors.
 * A command passes in two steps, first its outline and then the payload check chosen by its
 * operation; an answer is checked by operation alone. The keys of ROUTES decide which operations
 * are accepted, so a new one needs an entry there and in both tables of checks.
 */
import { isRecord, UUID } from "../../../contracts/checks/contract-values";
import { type Check, copyJson, integer, isBoolean, listOf, oneOf, record } from "../../../contracts/checks/record-checks";
import { isUuid } from "../../../contracts/checks/uuid";
import { isCursor, text } from "./cloud-values";

export { UUID };

/**
 * The expected member is optional because an identity command has none; message commands must
 * carry it.
 */
export interface AccountCloudCommand {
  operation: string;
  payload: Record<string, unknown>;
  expectedDataId?: string;
}

export type CloudRoute = readonly [method: "GET" | "POST" | "PUT", path: string];
export interface ErrorEntry {
  readonly statusCode: number;
  readonly message: string;
}

export const ROUTES: Readonly<Record<string, CloudRoute>> = Object.freeze({
  get_messages: ["GET", "api/v1/plugin/messages"],
  mark_message_read: ["POST", "api/v1/plugin/messages/read"],
});

export const ERRORS: Readonly<Record<string, ErrorEntry>> = Object.freeze({
  MESSAGE_NOT_FOUND: { statusCode: 404, message: "消息不存在或已撤回。" },
  MESSAGE_INVALID_REQUEST: { statusCode: 400, message: "消息请求无效。" },
  MESSAGE_TLS_REQUIRED: { statusCode: 403, message: "消息服务需要安全连接。" },
  MESSAGE_SERVICE_UNAVAILABLE: { statusCode: 503, message: "消息服务暂不可用，请稍后重试。" },
});

/**
 * Accepts whatever Date.parse can read, up to 40 characters, so this is wider than one fixed date
 * format.
 */
const isDate: Check = (value) => typeof value === "string" && value.length <= 40 && Number.isFinite(Date.parse(value));

const commands: Record<string, Check> = {
  get_messages: record({ before: isCursor, limit: integer(1, 50) }),
  mark_message_read: record({ messageId: isUuid }),
};

const messageKeys = {
  id: isUuid,
  title: text(120, 1),
  body: text(4_000, 1),
  priority: oneOf("normal", "urgent"),
  createdAt: isDate,
  readAt: (value: unknown) => value === null || isDate(value),
  cursor: isCursor,
};

/**
 * Urgent messages reuse the common keys, but the later entries narrow two of them: the priority
 * must be urgent and the message unread. One that has been read makes the whole page invalid.
 */
const answers: Record<string, Check> = {
  get_messages: record({
    items: listOf(record(messageKeys), 0, 50),
    urgent: listOf(record({ ...messageKeys, priority: oneOf("urgent"), readAt: oneOf(null) }), 0, 10),
    unreadCount: integer(0),
    nextCursor: isCursor,
    hasMore: isBoolean,
  }),
  mark_message_read: record({ messageId: isUuid, readAt: isDate }),
};

/**
 * Restricting the operation to the known routes means the lookup of its payload check cannot hit
 * an inherited name.
 */
const command = record({ operation: oneOf(...Object.keys(ROUTES)), payload: isRecord, expectedDataId: isUuid });

export function normalizeInput(value: unknown): AccountCloudCommand | undefined {
  if (!command(value)) return undefined;
  const input = value as AccountCloudCommand;
  // The copy separates the accepted command from later changes to the input.
  return commands[input.operation]?.(input.payload) ? copyJson(input) : undefined;
}

/**
 * Returns the checked value itself, not a copy as normalizeInput does.
 */
export const normalizeData = (operation: string, value: unknown): Record<string, unknown> | undefined =>
  Object.hasOwn(answers, operation) && answers[operation]?.(value) ? (value as Record<string, unknown>) : undefined;
