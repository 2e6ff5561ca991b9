const halfWidth = (text: string, characters: RegExp) =>
  text.replace(characters, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0)).replace(/[\p{Cf}\p{Cc}]/gu, "").trim();

/** A code as its platform writes it, whatever it was typed or copied with: half-width, without invisible characters or blanks at its ends. */
export const plainCode = (text: string): string => halfWidth(text, /[！-～]/g);

/** What is searched for: only what codes are made of becomes half-width, since titles hold full-width brackets. */
export const searchText = (text: string): string => halfWidth(text, /[０-９Ａ-Ｚａ-ｚ－＿]/g);
