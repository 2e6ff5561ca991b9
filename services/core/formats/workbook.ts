/*
 * Writes the smallest set of XML parts that make up a one-sheet workbook here and packs them with
 * `zipFiles`. The parts find each other by path and relationship: the package points to the
 * workbook, and the workbook to its sheet. A path changed in one place must therefore change in
 * the others too.
 */
import { zipFiles } from "./zip";

const HEAD = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n`;
const OFFICE = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const PACKAGE = "http://schemas.openxmlformats.org/package/2006";
const SHEET = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
const TYPES = "application/vnd.openxmlformats-officedocument.spreadsheetml";

/** An Excel workbook of one sheet with up to 26 columns; every cell is text, so nothing in it is ever run as a formula. */
export function workbook(sheet: string, rows: unknown[][]): Uint8Array {
  // Columns count from 0 and rows from 1, so the third value of the second row becomes cell C2.
  const cells = (row: unknown[], number: number) => row.map((value, column) => `<c r="${String.fromCodePoint(65 + column)}${number}" t="inlineStr"><is><t xml:space="preserve">${escape(value)}</t></is></c>`).join("");
  // Both relationship parts can use rId1, as an id counts within its own part.
  const relation = (type: string, target: string) =>
    `${HEAD}<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="rId1" Type="${OFFICE}/${type}" Target="${target}"/></Relationships>`;
  return zipFiles({
    "[Content_Types].xml": `${HEAD}<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/xl/workbook.xml" ContentType="${TYPES}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${TYPES}.worksheet+xml"/></Types>`,
    "_rels/.rels": relation("officeDocument", "xl/workbook.xml"),
    "xl/workbook.xml": `${HEAD}<workbook xmlns="${SHEET}" xmlns:r="${OFFICE}"><sheets><sheet name="${escape(sheet)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    "xl/_rels/workbook.xml.rels": relation("worksheet", "worksheets/sheet1.xml"),
    "xl/worksheets/sheet1.xml": `${HEAD}<worksheet xmlns="${SHEET}"><sheetData>${rows.map((row, index) => `<row r="${index + 1}">${cells(row, index + 1)}</row>`).join("")}</sheetData></worksheet>`,
  });
}

/**
 * The ampersand goes first, or the "&lt;" made from "<" would become "&amp;lt;". Control
 * characters that XML 1.0 forbids are dropped; tab and line breaks stay.
 */
const escape = (value: unknown) =>
  String(value ?? "").replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;").replaceAll('"', "&quot;").replaceAll(/[\0-\x08\x0B\x0C\x0E-\x1F]/g, "");
