import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** A folder for the sample data, which takes seconds to make: the first test file that needs it leaves it for the others. */
export default function setup(): () => void {
  const folder = mkdtempSync(join(tmpdir(), "core-seeded-"));
  process.env.CORE_SEEDED_FOLDER = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
