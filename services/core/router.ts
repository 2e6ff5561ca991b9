export interface CoreRequest {
  method: string;
  path: string;
  query: URLSearchParams;
  /** A path parameter, decoded. */
  param(name: string): string;
  /** The JSON body; without one an empty object. */
  json<T>(): Partial<T>;
  form(): Promise<FormData>;
}

/** Gives the JSON answer, a `FileAnswer`, or nothing (204). */
export type Handler = (request: CoreRequest) => unknown;

/** "GET /api/products/:id" to its handler. */
export type Routes = Record<string, Handler>;

export class FileAnswer {
  constructor(
    readonly bytes: Uint8Array,
    readonly contentType: string,
    /** Set for downloads only. */
    readonly filename?: string,
  ) {}
}

interface Match {
  handler: Handler;
  params: Record<string, string>;
}

interface CompiledRoute {
  method: string;
  segments: string[];
  handler: Handler;
}

export function createRouter(tables: Routes[]): (method: string, path: string) => Match | undefined {
  const routes: CompiledRoute[] = [];
  const seen = new Set<string>();
  for (const [pattern, handler] of tables.flatMap((table) => Object.entries(table))) {
    const key = pattern.replaceAll(/:\w+/g, ":");
    if (seen.has(key)) throw new Error(`Two handlers for ${pattern}`);
    seen.add(key);
    const [method = "", path = ""] = pattern.split(" ");
    routes.push({ method, segments: path.split("/"), handler });
  }
  // A fixed segment wins over a parameter, so that /tasks/page is never read as a task's id.
  routes.sort((a, b) => specificity(b) - specificity(a));

  return (method, path) => {
    const segments = path.split("/");
    for (const route of routes) {
      if (route.method !== method || route.segments.length !== segments.length) continue;
      const params = matchSegments(route.segments, segments);
      if (params) return { handler: route.handler, params };
    }
    return undefined;
  };
}

/** Earlier fixed segments weigh more. */
function specificity(route: CompiledRoute): number {
  return route.segments.reduce((sum, segment) => sum * 2 + (segment.startsWith(":") ? 0 : 1), 0);
}

function matchSegments(pattern: string[], segments: string[]): Record<string, string> | undefined {
  const params: Record<string, string> = {};
  for (const [index, expected] of pattern.entries()) {
    const actual = segments[index] ?? "";
    if (!expected.startsWith(":")) {
      if (expected !== actual) return undefined;
      continue;
    }
    // An empty id must not reach the handler: DELETE /api/tasks/ is not "clear the history".
    if (!actual) return undefined;
    try {
      params[expected.slice(1)] = decodeURIComponent(actual);
    } catch {
      return undefined;
    }
  }
  return params;
}
