/*
 * Shows a dialog as a small browser window with a throwaway profile, placed over its parent or on
 * the primary display. The opener launches the window, replaces its first page with the dialog's
 * HTML and returns a handle. Through that handle the host runs functions in the page and offers it
 * functions of its own, both carried as JSON over the window's session. Since the body starts
 * inert, the caller has to attach its script before the user can act.
 */
import type { HostWindow, Rectangle } from "../types";
import type { BrowserSession } from "./browser-connection";
import type { LaunchBrowser } from "./browser-launcher";
import { escapeHtml } from "./browser-launcher";
import type { MeasuredDisplays } from "./displays";

export interface DialogWindowRequest {
  title: string;
  /** Inert until the caller's script has attached itself and says otherwise. */
  body: string;
  width: number;
  height: number;
  parent?: HostWindow | undefined;
  /** Where the window stands; in the middle of its parent or display when absent. */
  corner?: boolean;
}

export interface OpenDialogWindow {
  /** Runs the function in the dialog's page, where it sees nothing but its values. */
  run<Values extends unknown[], Result>(script: (...values: Values) => Result | Promise<Result>, ...values: Values): Promise<Result>;
  /** Gives the dialog's page a function of the host. */
  offer(name: string, answer: (value: string) => unknown): Promise<void>;
  closed: Promise<void>;
  /**
   * Resolves after the browser has exited and its profile folder has been removed.
   */
  close(): Promise<void>;
}

export type OpenDialog = (request: DialogWindowRequest) => Promise<OpenDialogWindow>;

/** Small windows of the host's own take the place of the system's dialogs, which no browser offers. */
export function createDialogOpener({ launch, displays }: { launch: LaunchBrowser; displays: MeasuredDisplays }): OpenDialog {
  let count = 0;
  return async ({ title, body, width, height, parent, corner }) => {
    const area: Rectangle = parent?.exists() ? parent.state().bounds : displays.facilities.primary().workArea;
    // With an area at x 100 and 1000 wide, a dialog of width 400 stands at 100 + 300 = 400, or in
    // the corner at 100 + 1000 - 400 - 16 = 684.
    const x = corner ? area.x + area.width - width - 16 : area.x + Math.round((area.width - width) / 2);
    const y = corner ? area.y + area.height - height - 16 : area.y + Math.round((area.height - height) / 2);
    // The counter gives every dialog its own profile, as two browsers cannot share one. Names
    // recur in the next run of the host, but a profile that isn't kept is wiped before launch.
    const { session, closed, end } = await launch({
      profile: `dialog-${++count}`,
      keepProfile: false,
      bounds: { x: Math.max(0, x), y: Math.max(0, y), width, height },
      title,
      background: "#ffffff",
    });
    // Only the title is escaped here, so the body must come as finished HTML with its own texts
    // escaped.
    const content = `<!doctype html><html lang="zh-CN"><title>${escapeHtml(title)}</title><style>${STYLE}</style><body inert>${body}`;
    await setContent(session, content).catch(() => {}); // closed already: `closed` tells
    return {
      closed,
      close: end,
      async run<Values extends unknown[], Result>(script: (...values: Values) => Result | Promise<Result>, ...values: Values) {
        // The function travels as source text: it cannot reach imports or outer variables, and its
        // values must survive JSON, where undefined in the list becomes null.
        const expression = `(${script.toString()})(...${JSON.stringify(values)})`;
        const { result, exceptionDetails } = await session.send("Runtime.evaluate", { expression, awaitPromise: true, returnByValue: true });
        // A throw and, because the promise is awaited, a rejection in the page both arrive here
        // and become an error in the host.
        if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
        return result.value as Result;
      },
      async offer(name, answer) {
        session.on("Runtime.bindingCalled", ({ name: called, payload }) => {
          // The session reports the calls of all bindings to every listener, so each offer picks
          // out its own.
          if (called !== `${name}Question`) return;
          const { id, value } = JSON.parse(payload) as { id: number; value: string };
          // The answer is not awaited, so it must return a plain JSON value and no promise.
          const expression = `${name}.answer(${id}, ${JSON.stringify(answer(value))})`;
          session.send("Runtime.evaluate", { expression }).catch(() => {}); // closed meanwhile
        });
        // The listener is already in place, and the binding must exist before the page's half,
        // which looks it up at once. The name is pasted into code, so it has to be a valid
        // identifier.
        await session.send("Runtime.enable");
        await session.send("Runtime.addBinding", { name: `${name}Question` });
        await session.send("Runtime.evaluate", { expression: `(${offerInPage.toString()})(${JSON.stringify(name)})` });
      },
    };
  };
}

async function setContent(session: BrowserSession, html: string): Promise<void> {
  const { frameTree } = await session.send("Page.getFrameTree");
  await session.send("Page.setDocumentContent", { frameId: frameTree.frame.id, html });
}

/** Runs in the dialog's page. */
function offerInPage(name: string): void {
  const globals = globalThis as unknown as Record<string, unknown>;
  const ask = globals[`${name}Question`] as (payload: string) => void;
  // Resolvers are never taken out, so an index stays a unique id: the first push returns 1, giving
  // id 0, and answer(0, …) settles that question.
  const waiting: ((answer: unknown) => void)[] = [];
  const question = (value: string): Promise<unknown> =>
    new Promise((resolve) => ask(JSON.stringify({ id: waiting.push(resolve) - 1, value })));
  globals[name] = Object.assign(question, { answer: (id: number, answer: unknown) => waiting[id]?.(answer) });
}

/**
 * The body is a column as high as the window: a list takes the free space and scrolls, and the
 * footer's automatic margin keeps the buttons at the bottom.
 */
const STYLE = `
  * { box-sizing: border-box }
  body { margin: 0; height: 100vh; padding: 24px; display: flex; flex-direction: column; gap: 12px; color: #1f2430;
    font: 14px/1.6 system-ui, "Noto Sans CJK SC", "Microsoft YaHei", "PingFang SC", sans-serif }
  h1 { margin: 0; font-size: 16px }
  p { margin: 0; white-space: pre-wrap; color: #5b6270; overflow: auto }
  [role="alert"] { color: #c4320a }
  footer { margin-top: auto; display: flex; justify-content: flex-end; gap: 8px }
  button { font: inherit; padding: 6px 16px; border: 1px solid #cfd5e0; border-radius: 6px; background: #fff; cursor: pointer }
  :is(button, input):focus-visible { outline: 2px solid #2f6bff; outline-offset: 1px }
  button.default { background: #2f6bff; border-color: #2f6bff; color: #fff }
  input { font: inherit; padding: 6px 10px; border: 1px solid #cfd5e0; border-radius: 6px; width: 100% }
  ul { margin: 0; padding: 0; list-style: none; flex: 1; overflow: auto; border: 1px solid #e4e8ef; border-radius: 6px }
  li { padding: 4px 10px; cursor: pointer } li:hover { background: #f0f4ff }`;
