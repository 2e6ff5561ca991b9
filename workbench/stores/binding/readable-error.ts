/** The host's own words: some runtimes put the name of the channel before them. */
export function readableError(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error ?? "");
  return text.replace(/^Error invoking remote method '[^']*': (Error: )?/, "") || "请稍后重试";
}
