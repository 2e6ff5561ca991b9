import type { ImageTaskCenterPage } from "../../../contracts/core/redesign";

const RETRY_MS = 5_000;
const WORKING_MS = 2_500;
const IDLE_MS = 30_000;

type Answer = Pick<ImageTaskCenterPage, "counts"> | undefined;

function delayAfter(answer: Answer): number {
  if (!answer) return RETRY_MS;
  return answer.counts.active + answer.counts.queued > 0 ? WORKING_MS : IDLE_MS;
}

/**
 * Reads the image tasks again at the pace of their work, one load at a time and only while the page is visible.
 * `load` resolves to nothing when it failed or another load took its place.
 */
export function createTaskCenterRefresh(load: () => Promise<Answer>, page: Window) {
  let stopped = true;
  let again = false;
  let running: Promise<Answer> | undefined;
  let last: Answer;
  let timer: number | undefined;

  const paused = () => stopped || page.document.hidden;

  async function run(): Promise<Answer> {
    await Promise.resolve();
    last = paused() ? undefined : await load().catch(() => undefined);
    running = undefined;
    if (paused()) return last;
    if (again) return refresh(); // Whoever wished for it waits for this one.
    timer = page.setTimeout(() => void refresh(), delayAfter(last));
    return last;
  }

  function refresh(): Promise<Answer> {
    page.clearTimeout(timer);
    if (paused()) return Promise.resolve(undefined);
    again = running !== undefined;
    running ??= run();
    return running;
  }

  function onVisibility(): void {
    if (page.document.hidden) page.clearTimeout(timer);
    else void refresh();
  }

  return {
    start: () => {
      if (!stopped) return;
      stopped = false;
      page.document.addEventListener("visibilitychange", onVisibility);
      page.addEventListener("focus", onVisibility);
      void refresh();
    },
    refresh,
    stop: () => {
      stopped = true;
      again = false;
      page.clearTimeout(timer);
      page.document.removeEventListener("visibilitychange", onVisibility);
      page.removeEventListener("focus", onVisibility);
    },
  };
}
