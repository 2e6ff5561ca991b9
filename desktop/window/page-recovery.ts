/*
 * Turns the end of a page's process into a reload, a question to the member or nothing. The
 * controller decides, and every outcome is logged, but only exits that aren't ignored are
 * recorded. Both the delayed reload and the answer to the question end in the same reload
 * function, which checks again whether reloading still makes sense. One controller and at most one
 * open question are shared by all calls of the returned handler.
 */
import type { HostLogger } from "../shared/configure-logging";
import type { Dialogs, HostWindow, ProcessGone } from "../platform/types";
import { RendererRecoveryController } from "./renderer-recovery";

const RELOAD_DELAY_MS = 150;
/**
 * `RELOAD` and `QUIT` are positions in the dialog's button list, so the three must change
 * together.
 */
const RELOAD = 0;
const QUIT = 1;

export interface PageRecoveryOptions {
  dialogs: Pick<Dialogs, "messageBox">;
  log: HostLogger;
  title: string;
  crashDumps: string;
  isQuitting(): boolean;
  /** False when the quit was refused. */
  quit(): boolean;
  recordGone(): void;
  controller?: RendererRecoveryController;
}

/** Reacts to the end of the page's process: one reload without a question, then the member decides. */
export function createPageRecovery(options: PageRecoveryOptions) {
  const { dialogs, log, crashDumps, isQuitting, controller = new RendererRecoveryController() } = options;
  let prompt: Promise<void> | undefined;

  const canReloadRenderer = (window: HostWindow) => !isQuitting() && window.exists() && !window.page.isDestroyed();

  function reloadRenderer(window: HostWindow, trigger: string): void {
    // Time has passed since the decision, either the delay or the wait for an answer; a quit or a
    // closed window in between makes this a no-op.
    if (!canReloadRenderer(window)) return;
    log.warn(`[renderer] reloading after ${trigger}`);
    window.page.reload();
  }

  async function askMember(window: HostWindow, { exitCode }: ProcessGone, reason: string): Promise<void> {
    let choice: number;
    try {
      choice = await dialogs.messageBox({
        parent: window,
        type: "error",
        title: options.title,
        message: "页面进程异常退出",
        detail: `页面进程在短时间内连续异常退出。\n原因：${reason}\n退出码：${exitCode}\n\n崩溃记录已保存在：${crashDumps}`,
        buttons: ["重新加载", "退出应用"],
        defaultId: RELOAD,
        cancelId: QUIT,
      });
    } catch (error) {
      // Without an answer the page is neither reloaded nor the application quit; the next process
      // end may ask again.
      log.error("[renderer] unable to show recovery dialog", error);
      return;
    }
    // A refused quit must not leave the member with a dead page.
    if (choice === RELOAD || (!isQuitting() && !options.quit())) reloadRenderer(window, "manual recovery");
  }

  return async function handleRendererProcessGone(window: HostWindow, details: ProcessGone): Promise<void> {
    const { action, reason } = controller.decide(details, { canRecover: canReloadRenderer(window) });
    log.error("[renderer] process gone", { action, crashDumps, exitCode: details.exitCode, reason });
    if (action === "ignore") return;
    options.recordGone();
    if (action === "reload") {
      setTimeout(() => reloadRenderer(window, reason), RELOAD_DELAY_MS);
      return;
    }
    // A further exit while the question is open waits for that same question, which keeps showing
    // the first exit's reason and code. Clearing it afterwards lets a later exit ask anew.
    prompt ??= askMember(window, details, reason).finally(() => {
      prompt = undefined;
    });
    await prompt;
  };
}
