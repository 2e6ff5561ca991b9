import { beijingDay } from "../../shared/beijing-time";
import type { Core } from "../core";

/** The file's name carries the seller's day. */
export const csvName = (core: Core, title: string): string => `${title}-${beijingDay(Date.parse(core.now()))}.csv`;

/** A table for spreadsheets. Text from outside must not be run as a formula there. */
export function csvText(rows: unknown[][]): string {
  return `\uFEFF${rows.map((row) => row.map(cell).join(",")).join("\r\n")}\r\n`;
}

function cell(value: unknown): string {
  const text = value === undefined || value === null ? "" : String(value);
  const isFormula = /^[=+\-@\t\r]/.test(text) && !/^[+-]?\d+(\.\d+)?$/.test(text);
  return `"${(isFormula ? `'${text}` : text).replaceAll('"', '""')}"`;
}

/** Reads what `csvText` writes, and the plain tables of other programs. */
export function readCsv(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  for (const [, quoted, plain = "", end] of text.replace(/^\uFEFF/, "").matchAll(/(?:"((?:[^"]|"")*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    row.push((quoted?.replaceAll('""', '"') ?? plain).replace(/^'(?=[=+\-@\t\r])/, ""));
    if (end === ",") continue;
    if (row.some(Boolean)) rows.push(row);
    row = [];
  }
  return rows;
}
