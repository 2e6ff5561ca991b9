import type { DataLocationProgress } from "../../contracts/bridge";

/** The host's own sentence, else the phase with its count, such as "正在复制 120/400". */
export function progressText(progress: DataLocationProgress, phases: Readonly<Record<string, string>>): string {
  const { phase, message, completed = 0, total } = progress;
  if (message) return message;
  return `${phases[phase] ?? phase}${total ? ` ${completed}/${total}` : ""}`;
}
