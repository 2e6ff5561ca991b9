import { webAddress } from "../../contracts/checks/web-address";
import config from "./workbench-update-config.json";

// Escapes that a server may turn into a path separator or a dot.
const HIDDEN_PATH = /%(?:2f|5c|2e)/i;

export function normalizeFeedUrl(value: unknown): string {
  const url = webAddress(value);
  const isUsable =
    url?.protocol === "https:" &&
    !url.href.includes("?") &&
    !url.href.includes("#") &&
    url.pathname.endsWith("/") &&
    !HIDDEN_PATH.test(url.pathname) &&
    // Parsing resolves an escaped dot segment, so the text itself is looked at too.
    !HIDDEN_PATH.test(String(value));
  if (!isUsable) throw new Error("Invalid bundled update feed");
  return url.href;
}

export const FEED_URL = normalizeFeedUrl(config.feedUrl);

/** The update session reaches the feed's folder and nothing else, redirects included. */
export function allowedUpdateUrl(value: string): boolean {
  const url = webAddress(value);
  const feed = new URL(FEED_URL);
  return url?.origin === feed.origin && !url.hash && url.pathname.startsWith(feed.pathname) && !HIDDEN_PATH.test(value.split("?")[0] ?? "");
}
