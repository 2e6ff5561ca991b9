import { beijingDay } from "../../shared/beijing-time";
import type { Core } from "../core";

/** What a spreadsheet reads as the number or day that it is. */
const VALUE = /^(-?(0|[1-9]\d{0,8})(\.\d+)?|\d{4}-\d\d-\d\d)$/;
/** A code, such as a waybill number: a spreadsheet would round it, reckon with it or take it for a day. */
const CODE = /^\+?\d[\dEe./-]*$/;
/** What a spreadsheet leaves as it is: a phone number with blanks, brackets or an extension, and a dash for nothing. */
const HARMLESS = /^(\+\d[\d ().-]*(ext\.? ?\d+)?|-+)$/i;
/** With the mark that keeps it from being run, or one that stood there already. */
const FORMULA = /^'*[=+\-@\t\r]/;

/** The file's name carries the seller's day. */
export const csvName = (core: Core, title: string): string => `${title}-${beijingDay(Date.parse(core.now()))}.csv`;

/** What keeps a code's digits in a spreadsheet. Other programs would take the formula for text, but trim the tab. */
const CODE_MARKS = { spreadsheet: (code: string) => `="${code}"`, carrier: (code: string) => `${code}\t` };

/** A table for spreadsheets, which show every cell as it is: text from outside is never run as a formula, a code keeps its digits. */
export function csvText(rows: unknown[][], reader: keyof typeof CODE_MARKS = "spreadsheet"): string {
  const cell = (value: unknown) => `"${marked(String(value ?? ""), CODE_MARKS[reader]).replaceAll('"', '""')}"`;
  return `\uFEFF${rows.map((row) => row.map(cell).join(",")).join("\r\n")}\r\n`;
}

function marked(text: string, markCode: (code: string) => string): string {
  if (VALUE.test(text)) return text;
  if (CODE.test(text)) return markCode(text);
  return FORMULA.test(text) && !HARMLESS.test(text) ? `'${text}` : text;
}

const unmarked = (text: string): string => /^="([^"]*)"$/.exec(text)?.[1] ?? (FORMULA.test(text) ? text.replace(/^'/, "") : text);

/** Reads what `csvText` writes, and the plain tables of other programs. */
export function readCsv(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  for (const [, quoted, plain = "", end] of text.replace(/^\uFEFF/, "").matchAll(/(?:"((?:[^"]|"")*)"|([^",\r\n]*))(,|\r?\n|$)/g)) {
    row.push(unmarked(quoted?.replaceAll('""', '"') ?? plain));
    if (end === ",") continue;
    if (row.some(Boolean)) rows.push(row);
    row = [];
  }
  return rows;
}
