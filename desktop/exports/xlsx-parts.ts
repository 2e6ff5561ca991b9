/**
 * Builds the XML texts of a workbook with one sheet. The sheet itself comes in three pieces that
 * must be joined in order: sheetStart opens the table and writes the header as row 1, the function
 * from createRowWriter adds one row per call, and sheetEnd closes what sheetStart opened.
 * packageParts supplies the other parts, which already name the sheet as xl/worksheets/sheet1.xml,
 * so the joined pieces must be stored under that path. Cells refer to their look by position in
 * the list of cell formats in the styles, so the format constants and that list have to change
 * together.
 */
export type CellKind = "price" | "integer";

/**
 * The key picks the value out of a row's record, and a column without a kind holds text.
 */
export interface SheetColumn {
  key: string;
  header: string;
  width: number;
  kind?: CellKind;
}

export type CellValue = string | number | null | undefined;

const SHEET_NAMESPACE = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
const PACKAGE = "http://schemas.openxmlformats.org/package/2006";
const RELATIONS = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const SHEET_TYPES = "application/vnd.openxmlformats-officedocument.spreadsheetml";
const DECLARATION = `<?xml version="1.0" encoding="UTF-8"?>`;

// Positions in the list of cell formats below.
const HEADER_FORMAT = 1;
const TEXT_FORMAT = 2;
const NUMBER_FORMATS: Record<CellKind, number> = { price: 3, integer: 4 };

/**
 * Has no global flag on purpose of use with test(): a global expression would remember its last
 * position between calls and miss matches.
 */
const SPECIAL = /[&<>"\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/;
/**
 * Control characters that XML 1.0 cannot hold even in escaped form, so they are dropped. Tab, line
 * feed and carriage return are allowed and stay.
 */
const FORBIDDEN = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g;

export function escapeXml(text: string): string {
  if (!SPECIAL.test(text)) return text;
  // The ampersand has to go first. Were it replaced after "<", the "&lt;" just written would
  // become "&amp;lt;".
  return text
    .replace(FORBIDDEN, "")
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");
}

/** 0 is A, 25 is Z, 26 is AA. */
export function columnName(index: number): string {
  // The last letter comes from the remainder and the rest from a recursive call. The 1 is taken
  // off because these names have no zero digit: 27 gives "B" after columnName(0), so "AB", and 702
  // gives "A" after columnName(26), so "AAA".
  const letter = String.fromCharCode(65 + (index % 26));
  return index < 26 ? letter : columnName(Math.floor(index / 26) - 1) + letter;
}

/**
 * An inline string keeps the text in the cell, so the package needs no table of shared strings.
 * The space attribute preserves blanks at both ends.
 */
const textCell = (place: string, format: number, text: string) =>
  `<c r="${place}" s="${format}" t="inlineStr"><is><t xml:space="preserve">${escapeXml(text)}</t></is></c>`;

/** Text stays text: a cell never turns an identifier into a number or a title into a formula. */
function dataCell(place: string, kind: CellKind | undefined, value: CellValue): string {
  // The column decides the format, whatever the value turns out to be, so empty cells and stray
  // text in a price column look like their neighbours.
  const format = kind ? NUMBER_FORMATS[kind] : TEXT_FORMAT;
  // Only null, undefined and the empty string leave the cell blank; a 0 goes on and is written.
  if (value === undefined || value === null || value === "") return `<c r="${place}" s="${format}"/>`;
  // Both conditions count: the string "12.50" in a price column stays text, and so does the number
  // 12 in a column without a kind.
  if (kind && typeof value === "number") return `<c r="${place}" s="${format}" t="n"><v>${value}</v></c>`;
  return textCell(place, format, String(value));
}

/** Writes one data row; the names of the columns are worked out once for all rows. */
export function createRowWriter(columns: SheetColumn[]): (values: Record<string, CellValue>, row: number) => string {
  const letters = columns.map((_, index) => columnName(index));
  return (values, row) => {
    let cells = "";
    columns.forEach(({ key, kind }, index) => {
      cells += dataCell(`${letters[index]}${row}`, kind, values[key]);
    });
    // The row number is the one in the sheet. Row 1 is the header, so data begins at 2 and the
    // numbers must rise without repeating.
    return `<row r="${row}" ht="48" customHeight="1">${cells}</row>`;
  };
}

export function sheetStart(columns: SheetColumn[], rowCount: number): string {
  // Column elements count from 1, while columnName counts from 0.
  const widths = columns.map(({ width }, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`);
  const headers = columns.map(({ header }, index) => textCell(`${columnName(index)}1`, HEADER_FORMAT, header));
  // The schema fixes the order of these elements, so a new one cannot be put just anywhere. The
  // pane freezes two columns and the header row, which makes C2 the first cell that scrolls. The
  // sheetData element is left open for the rows.
  return (
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${SHEET_NAMESPACE}">` +
    `<dimension ref="${sheetRange(columns, rowCount)}"/>` +
    `<sheetViews><sheetView workbookViewId="0">` +
    `<pane xSplit="2" ySplit="1" topLeftCell="C2" activePane="bottomRight" state="frozen"/>` +
    `<selection pane="bottomRight" activeCell="C2" sqref="C2"/></sheetView></sheetViews>` +
    `<sheetFormatPr defaultRowHeight="20"/><cols>${widths.join("")}</cols>` +
    `<sheetData><row r="1" ht="28" customHeight="1">${headers.join("")}</row>`
  );
}

/**
 * Needs the same columns and row count as sheetStart, so that the filter and the stated dimension
 * cover the same cells.
 */
export const sheetEnd = (columns: SheetColumn[], rowCount: number): string =>
  `</sheetData><autoFilter ref="${sheetRange(columns, rowCount)}"/>` +
  `<pageMargins left="0.25" right="0.25" top="0.5" bottom="0.5" header="0.3" footer="0.3"/></worksheet>`;

/**
 * The 1 added is the header row: 3 columns and 10 data rows give A1:C11.
 */
const sheetRange = (columns: SheetColumn[], rowCount: number) => `A1:${columnName(columns.length - 1)}${rowCount + 1}`;

/**
 * Ids follow the position in the list, from rId1 on. The workbook asks for its sheet as rId1, so
 * the worksheet must stay first in its list.
 */
const relationships = (targets: [type: string, target: string][]) =>
  `${DECLARATION}<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(([type, target], index) => `<Relationship Id="rId${index + 1}" Type="${RELATIONS}/${type}" Target="${target}"/>`)
    .join("")}</Relationships>`;

const override = (part: string, type: string) => `<Override PartName="${part}" ContentType="${SHEET_TYPES}.${type}+xml"/>`;

const contentTypes =
  `${DECLARATION}<Types xmlns="${PACKAGE}/content-types">` +
  `<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
  `<Default Extension="xml" ContentType="application/xml"/>` +
  override("/xl/workbook.xml", "sheet.main") +
  override("/xl/worksheets/sheet1.xml", "worksheet") +
  override("/xl/styles.xml", "styles") +
  `</Types>`;

const workbook = (sheetName: string) =>
  `${DECLARATION}<workbook xmlns="${SHEET_NAMESPACE}" xmlns:r="${RELATIONS}"><bookViews><workbookView/></bookViews>` +
  `<sheets><sheet name="${escapeXml(sheetName)}" sheetId="1" r:id="rId1"/></sheets></workbook>`;

/**
 * The first argument is a built-in number format: 49 is text, 2 shows two decimals and 1 shows
 * none. Fonts and fills are positions in the lists of the style sheet.
 */
const cellFormat = (numberFormat: number, font: number, fill: number, isWrapped: boolean) =>
  `<xf numFmtId="${numberFormat}" fontId="${font}" fillId="${fill}" borderId="0" xfId="0" applyAlignment="1">` +
  `<alignment vertical="center"${isWrapped ? ` wrapText="1"` : ""}/></xf>`;

/**
 * The cellXfs entries stand in the order the constants expect: 0 default, 1 header, 2 text, 3
 * price, 4 integer. Spreadsheet programs reserve the first two fills, which is why the header's
 * own fill is number 2. Each count attribute has to follow its list.
 */
const styles =
  `${DECLARATION}<styleSheet xmlns="${SHEET_NAMESPACE}">` +
  `<fonts count="2"><font><sz val="11"/><name val="Microsoft YaHei"/></font>` +
  `<font><b/><color rgb="FFFFFFFF"/><sz val="11"/><name val="Microsoft YaHei"/></font></fonts>` +
  `<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>` +
  `<fill><patternFill patternType="solid"><fgColor rgb="FF5134A3"/><bgColor indexed="64"/></patternFill></fill></fills>` +
  `<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>` +
  `<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>` +
  `<cellXfs count="5"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>` +
  cellFormat(49, 1, 2, true) +
  cellFormat(49, 0, 0, true) +
  cellFormat(2, 0, 0, false) +
  cellFormat(1, 0, 0, false) +
  `</cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`;

/** Every part of the package but the sheet itself, in the order of the file. */
export const packageParts = (sheetName: string): [name: string, text: string][] => [
  ["[Content_Types].xml", contentTypes],
  ["_rels/.rels", relationships([["officeDocument", "xl/workbook.xml"]])],
  ["xl/workbook.xml", workbook(sheetName)],
  [
    "xl/_rels/workbook.xml.rels",
    relationships([
      ["worksheet", "worksheets/sheet1.xml"],
      ["styles", "styles.xml"],
    ]),
  ],
  ["xl/styles.xml", styles],
];
