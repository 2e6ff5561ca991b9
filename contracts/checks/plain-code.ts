/** A code as its platform writes it, whatever it was typed or copied with: half-width, without invisible characters or blanks at its ends. */
export const plainCode = (text: string): string =>
  text.replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0)).replace(/[\p{Cf}\p{Cc}]/gu, "").trim();
