import { App } from "antd";
import { useCallback, useEffect, useRef, useState } from "react";
import type { MaterialPack } from "../../contracts/core/packs";
import { COPY_TASK_TYPE, isActiveTask, type CoreTask } from "../../contracts/core/tasks";
import { getPack } from "../core-api/packs";
import { listTasks, runPending } from "../core-api/tasks";
import { errorMessageOr } from "../shared/requests/error-message";
import { useVisibilityPolling } from "../shared/requests/visibility-polling";
import { isGenerating } from "./slots";

const REFRESH_MS = 3000;

interface Input {
  pack: MaterialPack | null;
  /** Another number asks for the pack's tasks again. */
  loadCount: number;
  applyPack: (pack: MaterialPack) => void;
}

/** Of a pack's latest tasks the one that tells how its copy stands. */
async function latestCopyTask(packId: string): Promise<CoreTask | undefined> {
  const tasks = await listTasks({ pack_id: packId, task_type: COPY_TASK_TYPE, limit: 5 });
  return tasks.find(isActiveTask) ?? tasks[0];
}

/** Follows the pack's copy and pictures while the Core works on them. */
export function useCopyTasks({ pack, loadCount, applyPack }: Input) {
  const { message } = App.useApp();
  const [task, setTask] = useState<CoreTask>();
  const [runRequested, setRunRequested] = useState(false);
  const requestInFlight = useRef(false);
  const packId = pack?.id;

  const runWaitingTask = useCallback(
    async (id: string, isShown: () => boolean) => {
      if (requestInFlight.current) return;
      requestInFlight.current = true;
      setRunRequested(true);
      try {
        const [taken] = await runPending({ limit: 1, pack_id: id, task_type: COPY_TASK_TYPE });
        const latest = taken ?? (await latestCopyTask(id));
        if (isShown()) setTask(latest);
        applyPack(await getPack(id));
      } catch (error) {
        if (isShown()) {
          message.error(errorMessageOr(error, "待处理文案任务执行失败"));
          const latest = await latestCopyTask(id);
          if (isShown()) setTask(latest);
        }
      } finally {
        requestInFlight.current = false;
        setRunRequested(false);
      }
    },
    [applyPack, message],
  );

  useEffect(() => {
    if (!packId) return undefined;
    let shown = true;
    const isShown = () => shown;
    const check = async () => {
      const latest = await latestCopyTask(packId);
      if (!shown) return;
      setTask(latest);
      if (latest?.status === "待处理") await runWaitingTask(packId, isShown);
    };
    check().catch((error: unknown) => console.error("The pack's copy tasks could not be read", error));
    return () => {
      shown = false;
    };
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- Every load looks for new tasks.
  }, [packId, loadCount, runWaitingTask]);

  const running = pack !== null && (runRequested || (task?.pack_id === packId && isActiveTask(task)));

  const shownPackId = useRef(packId);
  useEffect(() => {
    shownPackId.current = packId;
  });
  const lastRefresh = useRef(0);
  /** Reads the pack and its copy tasks as they are now. Resolves to whether copy is being written. */
  const refresh = useCallback(async (): Promise<boolean> => {
    if (!packId) return false;
    lastRefresh.current += 1;
    const number = lastRefresh.current;
    // The pack last: it then holds what a task that has ended wrote.
    const latest = await latestCopyTask(packId);
    applyPack(await getPack(packId));
    if (shownPackId.current === packId && lastRefresh.current === number) setTask(latest);
    return latest !== undefined && isActiveTask(latest);
  }, [applyPack, packId]);

  useVisibilityPolling(async () => void (await refresh()), {
    enabled: running || (pack?.images.some(isGenerating) ?? false),
    intervalMs: REFRESH_MS,
    runImmediately: true,
    runWhenVisible: false,
  });
  return { running, refresh };
}
