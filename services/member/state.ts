import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** The service's whole memory: named sections of plain JSON in one file. */
export interface MemberState {
  /** The live record of a section; change it in place. */
  section<T extends object>(name: string, initial: () => T): T;
  save(): void;
  /** Tells whoever reads the file, such as a test, where the service that keeps it listens. */
  saveAddress(apiBaseUrl: string): void;
}

export function openState(folder: string): MemberState {
  mkdirSync(folder, { recursive: true });
  const file = join(folder, "member-service.json");
  const sections = read(file);
  let saved = "";
  const save = () => {
    const text = JSON.stringify(sections);
    if (text === saved) return; // most calls only read
    const draft = `${file}.tmp`;
    writeFileSync(draft, text, { mode: 0o600 });
    renameSync(draft, file);
    saved = text;
  };
  return {
    section<T extends object>(name: string, initial: () => T): T {
      return (sections[name] ??= initial()) as T;
    },
    save,
    saveAddress(apiBaseUrl) {
      sections.apiBaseUrl = apiBaseUrl;
      save();
    },
  };
}

function read(file: string): Record<string, unknown> {
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Record<string, unknown>;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return {};
    throw new Error(`会员服务的状态文件无法读取，请删除后重试：${file}`, { cause: error });
  }
}
