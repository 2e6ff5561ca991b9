const HIDDEN = "[已隐藏]";
const RUN = `[^\\s,;"'}]+`;
/** Around names and values in quoted or embedded JSON. */
const QUOTE = `(?:\\\\*["'])?`;

const BEARER = new RegExp(`bearer\\s+${RUN}`, "gi");
const CREDENTIAL = new RegExp(`(authorization${QUOTE}\\s*[=:]\\s*${QUOTE}(?:basic|digest|token|negotiate|apikey))\\s+${RUN}`, "gi");
const LABELLED = new RegExp(
  `((?:api[_\\- ]?key|access[_\\- ]?token|secret[_\\- ]?key|authorization)${QUOTE}\\s*[=:]\\s*${QUOTE})${RUN}`,
  "gi",
);
/** As the text and image providers issue them. */
const PROVIDER_KEY = /\b(?:sk|ark)-[A-Za-z0-9_-]{10,}/g;
const WEB_ADDRESS = /https?:\/\/[^\s<>"']+/g;

/** Workbooks are passed on, so the platform's error texts leave without their secrets. */
export function cleanError(text: string): string {
  return text
    .replace(BEARER, `Bearer ${HIDDEN}`)
    .replace(CREDENTIAL, `$1 ${HIDDEN}`)
    .replace(LABELLED, `$1${HIDDEN}`)
    .replace(PROVIDER_KEY, HIDDEN)
    .replace(WEB_ADDRESS, (address) => address.split("?")[0]!)
    .trim();
}
