import type { BrowserSession } from "./browser-connection";

export interface HeaderRule {
  pattern: string;
  name: string;
  value: string;
}

/** Sends the requests that match a rule with its header, replacing what the page set. */
export async function applyHeaderRules(session: BrowserSession, rules: readonly HeaderRule[]): Promise<void> {
  if (rules.length === 0) return;
  session.on("Fetch.requestPaused", ({ requestId, request }) => {
    const rule = rules.find(({ pattern }) => matches(pattern, request.url));
    // The question before a cross-origin request is the browser's own and carries no credentials.
    const isPreflight = request.method === "OPTIONS" && hasHeader(request.headers, "access-control-request-method");
    const headers = rule && !isPreflight ? withHeader(request.headers, rule) : undefined;
    // A request whose page is gone meanwhile cannot be continued, and nobody waits for it.
    session.send("Fetch.continueRequest", headers ? { requestId, headers } : { requestId }).catch(() => {});
  });
  await session.send("Fetch.enable", { patterns: rules.map(({ pattern }) => ({ urlPattern: pattern })) });
}

function matches(pattern: string, url: string): boolean {
  return pattern.endsWith("*") ? url.startsWith(pattern.slice(0, -1)) : url === pattern;
}

function hasHeader(headers: Record<string, string>, name: string): boolean {
  return Object.keys(headers).some((key) => key.toLowerCase() === name);
}

function withHeader(headers: Record<string, string>, rule: HeaderRule): { name: string; value: string }[] {
  const others = Object.entries(headers).filter(([name]) => name.toLowerCase() !== rule.name.toLowerCase());
  return [...others.map(([name, value]) => ({ name, value })), { name: rule.name, value: rule.value }];
}
