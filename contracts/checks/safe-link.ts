/** A web address that carries no account data, in its normalised form; else an empty text. */
export function safeLink(value: unknown): string {
  if (typeof value !== "string" || !URL.canParse(value)) return "";
  const { protocol, username, password, href } = new URL(value);
  return /^https?:$/.test(protocol) && !username && !password ? href : "";
}

/** The same for what may only come over https; the host is free, the platform keeps its files on several. */
export function safeHttpsLink(value: unknown): string {
  const link = safeLink(value);
  return link.startsWith("https:") ? link : "";
}
