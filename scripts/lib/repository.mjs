import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

export const root = dirname(dirname(dirname(fileURLToPath(import.meta.url))));

export const inRepository = (...parts) => join(root, ...parts);

/** A failure whose text is all the reader needs: shown as one sentence, without a stack trace. */
export class PlainFailure extends Error {}

export function runMain(main) {
  main().catch((error) => {
    console.error(error instanceof PlainFailure ? error.message : error);
    process.exit(1);
  });
}
