import type { Member, Session } from "./sessions";

export interface RouteCall {
  params: Record<string, string>;
  query: URLSearchParams;
  body: Record<string, unknown>;
}

/** A call whose bearer has been checked. */
export interface MemberCall extends RouteCall {
  member: Member;
  session: Session;
}

interface RouteAddress {
  method: "GET" | "POST" | "PUT";
  /** Below `api/v1/plugin/`; a segment that starts with ":" is a parameter. */
  path: string;
}

/** A route without a bearer: sign-in and refresh alone. */
export interface OpenRoute extends RouteAddress {
  access: "open";
  handle(call: RouteCall): unknown;
}

export interface MemberRoute extends RouteAddress {
  /** "unchanged-password" also admits a member who has yet to replace the initial password. */
  access: "member" | "unchanged-password";
  handle(call: MemberCall): unknown;
}

export type Route = OpenRoute | MemberRoute;

export function matchRoute(routes: readonly Route[], method: string, path: string): { route: Route; params: Record<string, string> } | undefined {
  for (const route of routes) {
    const params = route.method === method ? matchPath(route.path, path) : undefined;
    if (params) return { route, params };
  }
  return undefined;
}

function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const expected = pattern.split("/");
  const found = path.split("/");
  if (expected.length !== found.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, segment] of expected.entries()) {
    const value = found[index]!;
    if (segment.startsWith(":")) params[segment.slice(1)] = value;
    else if (segment !== value) return undefined;
  }
  return params;
}
