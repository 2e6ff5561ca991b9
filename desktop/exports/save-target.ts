import { mayWriteTo } from "../platform/replace-question";
import type { Dialogs, HostWindow } from "../platform/types";

export interface SaveTargetRequest extends Omit<Parameters<Dialogs["chooseSavePath"]>[0], "parent"> {
  /** Gives the chosen path the extension that it lacks. */
  complete(path: string): string;
}

export const withExtension = (extension: string) => (path: string) =>
  path.toLowerCase().endsWith(extension) ? path : path + extension;

/** Asks where to save; nothing when the member cancels. */
export async function chooseSaveTarget(
  { dialogs, getWindow }: { dialogs: Dialogs; getWindow(): HostWindow | undefined },
  { complete, ...options }: SaveTargetRequest,
): Promise<string | undefined> {
  const parent = getWindow();
  const chosen = await dialogs.chooseSavePath({ parent, ...options });
  if (!chosen) return undefined;
  const target = complete(chosen);
  // The dialog asked about the name as typed, not about the one that the extension makes of it.
  return target === chosen || (await mayWriteTo(target, dialogs, parent)) ? target : undefined;
}
