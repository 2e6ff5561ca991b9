/** The parsed address when it leads to a web page and carries no account data; text from outside may hold any scheme. */
export function webAddress(value: unknown): URL | undefined {
  if (typeof value !== "string" || !URL.canParse(value)) return undefined;
  const url = new URL(value);
  return /^https?:$/.test(url.protocol) && !url.username && !url.password ? url : undefined;
}

/** The same as a link, in its normalised form; else an empty text. */
export const safeLink = (value: unknown): string => webAddress(value)?.href ?? "";

/** The same for what may only come over https; the host is free, the platform keeps its files on several. */
export function safeHttpsLink(value: unknown): string {
  const link = safeLink(value);
  return link.startsWith("https:") ? link : "";
}
