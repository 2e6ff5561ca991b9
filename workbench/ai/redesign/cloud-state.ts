// How the state of the account cloud reads.
import type { CloudConflictField, CloudSyncState } from "../../../contracts/core/account-cloud";
import { formatDateTime } from "../../shared/date-time";

/**
 * Looked up by `state.state`; a value without an entry here reads as still being fetched, through
 * the fallback in cloudStateText.
 */
const STATES: Readonly<Record<string, string>> = {
  idle: "已就绪",
  pending: "等待补传",
  conflict: "需要选择设置版本",
  offline: "暂时离线",
  disabled: "云同步未配置",
};

/**
 * `configured` has three readings, checked before the table: false means the server side is not
 * set up, undefined (or no state at all) means not verified yet, and only true lets the table
 * answer.
 */
export function cloudStateText(state: CloudSyncState | undefined): string {
  if (state?.configured === false) return "服务端未配置";
  if (!state?.configured) return "云服务待验证";
  return STATES[state.state] ?? "正在读取状态";
}

export const timeText = (value: string | null | undefined) => formatDateTime(value, "尚未同步");

const PATHS: Readonly<Record<string, string>> = {
  "models.text.apiKey": "文案模型 API Key",
  "models.image.apiKey": "Agnes 图片 API Key",
  "aiRedesign.grsaiApiKey": "Grsai API Key",
  "aiRedesign.instruction": "全局 AI 改图指令",
  "aiRedesign.mode": "AI 修改方式",
  "aiRedesign.provider": "图片服务商",
  "preferences.activeMarket": "当前站点",
};

export const conflictFieldName = (path: string) => PATHS[path] ?? path;

/**
 * Second guard beside the `secret` flag: one optional character between "api" and "key", in any
 * case, so `apiKey`, `API_KEY` and `api-key` all match.
 */
const SECRET_PATH = /api.?key|secret|token|password/i;
const SHOWN_LENGTH = 600;

/** What one side of a conflict holds; of a secret only whether there is one. */
export function conflictValueText({ path, secret }: Pick<CloudConflictField, "path" | "secret">, value: unknown): string {
  // A side may hold the words "未设置" instead of a value, so that text counts as no secret, as do
  // empty and null.
  if (secret || SECRET_PATH.test(path)) return value && value !== "未设置" ? "已设置" : "未设置";
  // JSON.stringify(undefined) returns undefined, on which slice would throw; with null in its
  // place the text is "null".
  const text = typeof value === "string" ? value : JSON.stringify(value ?? null);
  return text.slice(0, SHOWN_LENGTH);
}

type Outcome = { kind: "conflict" } | { kind: "error" | "notice" | "done"; text: string };

/** What to tell about a finished synchronisation. A part that is still to come is never reported as done. */
export function syncOutcome(state: CloudSyncState): Outcome {
  // The order is the priority: a conflict wins over an error that comes with it, because it needs
  // a choice and not just a message.
  if (state.conflict) return { kind: "conflict" };
  if (state.error) return { kind: "error", text: state.error.message || "云同步未完成" };
  if (state.configured === false || state.state === "disabled") return { kind: "notice", text: "云服务尚未配置，本机数据继续保留" };
  // An absent count or flag counts as nothing left, so an idle state with `lastSyncAt` and none of
  // these three is done, while a `pendingCount` of 2 is not.
  const remaining = Boolean(state.pendingCount) || state.hasLocalChanges || state.hasMoreRecords;
  if (state.state === "idle" && state.lastSyncAt && !remaining) return { kind: "done", text: "轻量设置与发布记录已同步" };
  return { kind: "notice", text: "同步尚未全部完成，请查看待补传状态" };
}
