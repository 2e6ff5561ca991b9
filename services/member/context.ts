import type { MemberState } from "./state";

/** What every route family works with. */
export interface ServiceContext {
  state: MemberState;
  now(): number;
  /** The folder for files beside the state. */
  folder: string;
  /** Known once the server listens; label files are named below it. */
  baseUrl(): string;
}

export function timeText(milliseconds: number): string {
  return new Date(milliseconds).toISOString();
}
