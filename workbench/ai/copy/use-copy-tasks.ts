/*
 * Polls the given tasks and returns their latest state. A round reads all tasks together, stores
 * the answers and awaits the callback before it sets the next timer, so the rounds of one effect
 * do not overlap. No timer follows once no task is active.
 */
import { useEffect, useRef, useState } from "react";
import { isActiveTask, type CoreTask } from "../../../contracts/core/tasks";
import { getTask } from "../../core-api/tasks";

const PERIOD_MS = 2_000;
const PERIOD_AFTER_FAILURE_MS = 3_000;

/** Follows the tasks until all have ended, also while the page is hidden. */
export function useCopyTasks(taskIds: readonly string[] | undefined, onRead: (() => unknown) | undefined): CoreTask[] {
  const [tasks, setTasks] = useState<CoreTask[]>([]);
  // Kept in a ref so that a new callback on a render does not restart the polling.
  const latestOnRead = useRef(onRead);
  useEffect(() => {
    latestOnRead.current = onRead;
  });

  useEffect(() => {
    if (!taskIds?.length) return undefined;
    // Turned off on cleanup, so that a late answer neither sets state nor starts a timer.
    let live = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const again = (delay: number) => {
      if (live) timer = setTimeout(() => void read(), delay);
    };
    async function read(): Promise<void> {
      try {
        const answers = await Promise.all((taskIds ?? []).map(getTask));
        if (!live) return;
        setTasks(answers);
        await latestOnRead.current?.();
        if (answers.some(isActiveTask)) again(PERIOD_MS);
      } catch {
        // The last answers stay until the next look.
        again(PERIOD_AFTER_FAILURE_MS);
      }
    }
    void read();
    return () => {
      live = false;
      clearTimeout(timer);
    };
  }, [taskIds]);

  return tasks;
}
