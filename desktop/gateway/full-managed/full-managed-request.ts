/*
 * Turns a call to an endpoint into the parts of an HTTP request, reads a query string back into a
 * record, and finds the operation that a path belongs to.
 */
import type { JsonRecord } from "../../../contracts/checks/contract-values";
import { demand } from "./full-managed-rules";

export interface OpenApiEndpoint {
  method: "GET" | "POST";
  path: string;
}

export interface OpenApiRequest extends OpenApiEndpoint {
  queryString: string;
  body: JsonRecord | undefined;
  headers: { "x-lt-language": "CN" };
}

/**
 * The payload travels in one place: as the query for GET, where body is undefined, or as the body
 * for POST, where the query is empty.
 */
export function openApiRequest({ method, path }: OpenApiEndpoint, payload: JsonRecord): OpenApiRequest {
  const isGet = method === "GET";
  const pairs = Object.entries(payload).map(([key, value]) => [key, String(value)]);
  return {
    method,
    path,
    queryString: isGet ? new URLSearchParams(pairs).toString() : "",
    body: isGet ? undefined : payload,
    headers: { "x-lt-language": "CN" },
  };
}

/** The members of a form-encoded query, with the named ones as numbers where they are written in digits. */
export function queryRecord(query: string, numericKeys: readonly string[], message: string): JsonRecord {
  const pairs = [...new URLSearchParams(query)];
  const record = Object.fromEntries(
    pairs.map(([key, value]) => [key, numericKeys.includes(key) && /^[0-9]+$/.test(value) ? Number(value) : value]),
  );
  // Object.fromEntries keeps the last of two equal keys, so a repeat lowers the count: a=1&a=2
  // gives two pairs but one key, and throws.
  demand(Object.keys(record).length === pairs.length, message);
  return record;
}

export function operationOfPath<Name extends string>(operations: Readonly<Record<Name, OpenApiEndpoint>>, path: unknown): Name | undefined {
  return (Object.keys(operations) as Name[]).find((name) => operations[name].path === path);
}
