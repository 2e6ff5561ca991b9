// What a seller types as a number, also with a Chinese keyboard. The page reads its fields with it, the Core the numbers it is sent as text.

/** As plain decimal text ("12.5"), or undefined where it can't be read without guessing. */
export function readDecimal(text: string): string | undefined {
  const typed = text
    .trim()
    .replace(/[０-９]/g, (digit) => String(digit.charCodeAt(0) - 0xff10))
    .replace(/[。．]/g, ".")
    .replace(/，/g, ",")
    .replace(/[－−]/g, "-");
  // A comma before the last one or two digits is a decimal point, before groups of three a thousands mark.
  const plain = /^-?\d+,\d{1,2}$/.test(typed)
    ? typed.replace(",", ".")
    : /^-?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(typed)
      ? typed.replaceAll(",", "")
      : typed;
  const match = /^(-?)0*(\d*)(?:\.(\d*))?$/.exec(plain);
  if (!match || !/\d/.test(plain)) return undefined;
  const [, sign, whole, fraction = ""] = match;
  const digits = `${whole || "0"}${fraction && `.${fraction}`}`;
  return /[1-9]/.test(digits) ? `${sign}${digits}` : digits;
}

/** The same as a number. */
export function readNumber(text: string): number | undefined {
  const decimal = readDecimal(text);
  return decimal === undefined ? undefined : Number(decimal);
}
