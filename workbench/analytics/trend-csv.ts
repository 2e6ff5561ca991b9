import { readNumber } from "../../contracts/checks/number-text";
import type { TrendKeywordInput } from "../../contracts/core/trends";

const HEADER = ["keyword", "关键词"];

export const splitTrendList = (text: string | undefined): string[] =>
  (text ?? "").split(/[,，\r\n]/).map((part) => part.trim()).filter(Boolean);

/** Undefined for what is no text, or not UTF-8: its keywords would be rubbish, each to be deleted by hand. */
export function csvText(file: ArrayBuffer): string | undefined {
  try {
    const text = new TextDecoder("utf-8", { fatal: true }).decode(file);
    return /[^\P{Cc}\t\r\n]/u.test(text) ? undefined : text;
  } catch {
    return undefined;
  }
}

/** Columns by place: keyword, category, score, observation, tags. There is no quoting, so no cell can hold a comma. */
export function parseTrendCsv(text: string): TrendKeywordInput[] {
  const lines = text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line) => line.split(",").map((cell) => cell.trim()));
  const hasHeader = lines[0]?.some((cell) => HEADER.includes(cell.toLowerCase()));
  return lines.slice(hasHeader ? 1 : 0).flatMap(([keyword, category = "", score, observation = "", tags]) =>
    keyword ? [{ keyword, category, score: scoreOf(score), observation, sources: ["CSV"], tags: splitTrendList(tags) }] : []);
}

function scoreOf(cell: string | undefined): number | null {
  return cell ? (readNumber(cell) ?? null) : 0;
}
