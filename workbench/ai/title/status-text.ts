/*
 * Turns the state and result of a check into one line of text, and the state into a tone. Some
 * states have a fixed sentence; the others combine the removed words with the findings on title
 * length. An unknown state gets a text asking for a check and the tone "finished".
 */
import type { TitleSensitiveStatus } from "../../../contracts/core/title-sensitive";

type Shown = Pick<TitleSensitiveStatus, "state" | "result">;

const FIXED: Partial<Record<string, string>> = {
  queued: "标题与文案检查：排队中",
  cancelled: "已停止检查，已保存结果保留",
  stale: "标题、文案或词库已变化，待检查",
  failed: "标题文案检查失败，点击查看",
};

/** The first rule that holds gives the text. */
export function titleStatusText({ state, result }: Shown): string {
  const terms = result?.removed?.length ? `已删除：${result.removed.join("、")}` : "";
  // Stays empty when nothing was removed, so it can precede any sentence.
  const removed = terms && `${terms}；`;
  const lengths = result?.title_length;
  const fixed = FIXED[state];
  if (fixed) return fixed;
  if (state === "running") return `${removed}正在检查敏感词与标题字数`;
  // Only an explicit false points to the title length; absent length data gives the general text.
  if (state === "partial") return removed + (lengths?.complete === false ? "标题字数处理未完成" : "部分检查未完成");
  if (state !== "done") return "检查状态待核对";
  // Tested before complete, which can be true while a field is still deferred.
  if (lengths?.fields?.some((field) => field.state === "deferred")) return `${removed}敏感词检查完成；标题长度待店铺规则校验`;
  if (lengths?.changed_fields) return `${removed}标题已压缩至上限内`;
  if (lengths?.complete) {
    const preset = lengths.fields?.some((field) => field.source === "preparation");
    return removed + (preset ? "敏感词与标题字数预检完成" : "敏感词与标题字数检查通过");
  }
  return terms || "已检测无敏感词";
}

const TONES: Partial<Record<string, "working" | "warning">> = {
  queued: "working",
  running: "working",
  failed: "warning",
  partial: "warning",
  stale: "warning",
};

export const titleStatusTone = (state: string) => TONES[state] ?? "finished";
