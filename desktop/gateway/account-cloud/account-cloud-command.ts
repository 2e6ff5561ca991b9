/*
 * Checks what goes to the account cloud and what comes back, and yields undefined for whatever
 * does not fit. normalizeCloudInput takes an unknown command and gives a checked copy.
 * normalizeCloudResult takes that command with its result, has normalizeCloudData check the data,
 * and then compares the members. Message operations are handed to the message module, whose routes
 * and errors are merged into the tables here; settings have retired Google connections removed in
 * both directions.
 */
import { hasExactOwnKeys, isRecord, type JsonRecord, UUID } from "../../../contracts/checks/contract-values";
import { anything, type Check, copyJson, integer, isBoolean, jsonBytes, listOf, oneOf, record } from "../../../contracts/checks/record-checks";
import { isUuid } from "../../../contracts/checks/uuid";
import { retireGoogleSettings, settingsShape } from "./cloud-settings";
import { isCursor, isCursorDigits } from "./cloud-values";
import { type AccountCloudCommand, type CloudRoute, ERRORS, type ErrorEntry, normalizeData, normalizeInput, ROUTES as MESSAGE_ROUTES } from "./member-message-command";
import { listedEvent, sentEvent } from "./publish-record-event";

export { UUID };

export interface AccountCloudResult {
  dataId: string;
  data: Record<string, unknown>;
}

/**
 * Exceeds the limit for events by 8,192 bytes, which leaves room for the operation and member id
 * around a full payload.
 */
const MAX_COMMAND_BYTES = 270_336;
const MAX_EVENTS_BYTES = 262_144;
const MAX_ANSWER_BYTES = 1_048_576;

/**
 * The identity command has no entry, so looking up its route gives undefined.
 */
export const ROUTES: Readonly<Record<string, CloudRoute>> = Object.freeze({
  ...MESSAGE_ROUTES,
  get_settings: ["GET", "api/v1/plugin/cloud/settings"],
  put_settings: ["PUT", "api/v1/plugin/cloud/settings"],
  get_publish_records: ["GET", "api/v1/plugin/cloud/publish-records"],
  post_publish_records: ["POST", "api/v1/plugin/cloud/publish-records"],
});

export const CLOUD_ERRORS: Readonly<Record<string, ErrorEntry>> = Object.freeze({
  ...ERRORS,
  ACCOUNT_CHANGED: { statusCode: 409, message: "当前会员已切换，已停止本次同步，请重新打开云同步" },
  CLOUD_NOT_CONFIGURED: { statusCode: 503, message: "云同步尚未配置独立加密密钥" },
  CLOUD_KEY_VERSION_UNAVAILABLE: { statusCode: 503, message: "云端数据的加密版本暂不可用" },
  CLOUD_DATA_INTEGRITY_FAILED: { statusCode: 503, message: "云端数据校验未通过，已停止恢复" },
  CLOUD_INVALID_SETTINGS: { statusCode: 400, message: "云同步设置包含不支持的字段或超过大小限制" },
  CLOUD_INVALID_RECORDS: { statusCode: 400, message: "发布记录字段或大小不符合轻量同步要求" },
  CLOUD_INVALID_CURSOR: { statusCode: 400, message: "发布记录分页参数无效" },
  CLOUD_REVISION_CONFLICT: { statusCode: 409, message: "云端设置已更新，请先读取并确认同步内容" },
  CLOUD_REQUEST_CONFLICT: { statusCode: 409, message: "同一同步请求内容已变化，请重新读取云端设置" },
  CLOUD_EVENT_CONFLICT: { statusCode: 409, message: "发布记录事件内容已变化，请使用新的事件编号" },
  CLOUD_REVISION_LIMIT: { statusCode: 409, message: "云端设置版本需要管理员维护" },
  CLOUD_TLS_REQUIRED: { statusCode: 403, message: "云同步必须通过 HTTPS 连接" },
  CLOUD_SERVICE_UNAVAILABLE: { statusCode: 503, message: "云同步暂不可用，本地设置与记录仍保留" },
  CLOUD_RESPONSE_INVALID: { statusCode: 502, message: "云同步返回结构异常，已停止写入本地数据" },
});

const payloads: Record<string, Check> = {
  get_settings: record({}),
  put_settings: record({ requestId: isUuid, expectedRevision: integer(0), settings: settingsShape }),
  get_publish_records: record({ cursor: isCursor, limit: integer(1, 100) }, { schemaVersion: oneOf(1, 2, 3, 4) }),
  // The size is measured first, so an oversized payload is refused before its events are checked
  // one by one.
  post_publish_records: (value) => jsonBytes(value) <= MAX_EVENTS_BYTES && record({ events: listOf(sentEvent, 1, 100) })(value),
};

/**
 * Only the outline: the operation and the member id may be anything here, because what they must
 * be depends on the operation and is settled in normalizeCloudInput.
 */
const command = record({ operation: anything, payload: isRecord }, { expectedDataId: anything });

/** A checked copy of a command, or nothing. */
export function normalizeCloudInput(input: unknown): AccountCloudCommand | undefined {
  // The byte limit stands before the branches, so it also binds message and identity commands.
  if (!command(input) || jsonBytes(input) > MAX_COMMAND_BYTES) return undefined;
  const { operation, payload, expectedDataId } = input as AccountCloudCommand;
  if (typeof operation !== "string") return undefined;
  if (Object.hasOwn(MESSAGE_ROUTES, operation)) return normalizeInput(input);
  if (operation === "identity") {
    // Identity asks who the member is, so it may not name one. The key itself is refused, even
    // when its value is undefined.
    const bare = hasExactOwnKeys(payload, []) && !Object.hasOwn(input as object, "expectedDataId");
    return bare ? { operation, payload: {} } : undefined;
  }
  // The test for an own key comes first, so that a name such as "toString" does not reach a
  // function inherited from the prototype.
  if (!Object.hasOwn(payloads, operation) || !isUuid(expectedDataId) || !payloads[operation]?.(payload)) return undefined;
  // Copied before the settings are replaced, so the caller's object keeps its Google fields.
  const copy = copyJson(input as AccountCloudCommand);
  if (operation === "put_settings") copy.payload.settings = retireGoogleSettings(copy.payload.settings as JsonRecord);
  return copy;
}

const identity = record({ dataId: isUuid, authorized: oneOf(true), online: isBoolean }, { accountId: anything, username: anything });

const answers: Record<string, Check> = {
  // An account id may be missing or empty, but one that is given has to equal the data id.
  identity: (value) => {
    if (!identity(value)) return false;
    const { accountId, dataId } = value as JsonRecord;
    return accountId === undefined || accountId === "" || accountId === dataId;
  },
  get_settings: record({
    schemaVersion: oneOf(1),
    revision: integer(0),
    // Null passes here, and normalizeCloudData hands it on without trying to retire anything.
    settings: (value) => value === null || settingsShape(value),
    updatedAt: anything,
  }),
  put_settings: record({ revision: integer(1), updatedAt: anything, replayed: isBoolean }),
  get_publish_records: record({ events: listOf(listedEvent, 0, 100), nextCursor: isCursorDigits, hasMore: isBoolean }),
  post_publish_records: record({ accepted: integer(0, 100), duplicates: integer(0, 100) }),
};

/** The checked data of an answer to the operation, or nothing. */
export function normalizeCloudData(operation: string, value: unknown): JsonRecord | undefined {
  // A value that is no record or is too large is refused before the check of its operation runs.
  if (!isRecord(value) || jsonBytes(value) > MAX_ANSWER_BYTES) return undefined;
  if (Object.hasOwn(MESSAGE_ROUTES, operation)) return normalizeData(operation, value);
  if (!Object.hasOwn(answers, operation) || !answers[operation]?.(value)) return undefined;
  // Other answers come back as the same object, not a copy; only settings are rebuilt.
  if (operation !== "get_settings") return value;
  return { ...value, settings: value.settings === null ? null : retireGoogleSettings(value.settings as JsonRecord) };
}

/** The account session's result for a command, checked again before it leaves the host. */
export function normalizeCloudResult(command: AccountCloudCommand, result: unknown): AccountCloudResult | undefined {
  if (!isRecord(result) || !hasExactOwnKeys(result, ["dataId", "data"]) || !isUuid(result.dataId)) return undefined;
  const data = normalizeCloudData(command.operation, result.data);
  // For identity the expected member comes from the checked data, since the command names none. If
  // the data failed its check, this is undefined and the result is refused below.
  const member = command.operation === "identity" ? data?.dataId : command.expectedDataId;
  // Valid data of another member is dropped too, so a result that arrives for a different account
  // does not get through.
  return data && result.dataId === member ? { dataId: result.dataId as string, data } : undefined;
}
