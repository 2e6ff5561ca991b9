/*
 * Builds a fetch-like function on `node:https` that gathers the whole answer before it hands back
 * a standard `Response`.
 */
import { readFileSync } from "node:fs";
import { request } from "node:https";

/** A fetch that trusts one certificate, for tests in a process that was started without it. */
export function trustingFetch(caFile: string) {
  const ca = readFileSync(caFile);
  return (input: string | URL | Request, { method = "GET", headers, body }: RequestInit = {}): Promise<Response> =>
    new Promise((resolve, reject) => {
      // Of a `Request` only the URL is taken; method, headers and body come from the second
      // argument.
      const address = input instanceof Request ? input.url : input;
      const sent = request(address, { method, headers: Object.fromEntries(new Headers(headers)), ca, agent: false }, (response) => {
        const chunks: Buffer[] = [];
        response.on("data", (chunk: Buffer) => chunks.push(chunk));
        response.on("end", () => {
          // A header that Node gives as a list becomes one string: `["a=1", "b=2"]` turns into
          // `a=1,b=2`.
          const entries = Object.entries(response.headers).map(([name, value]): [string, string] => [name, String(value)]);
          resolve(new Response(Buffer.concat(chunks), { status: response.statusCode ?? 500, headers: entries }));
        });
      });
      sent.on("error", reject);
      sent.end(typeof body === "string" ? body : undefined);
    });
}
