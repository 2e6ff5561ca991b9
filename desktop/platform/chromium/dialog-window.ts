import type { HostWindow, Rectangle } from "../types";
import type { LaunchBrowser } from "./browser-launcher";
import { escapeHtml } from "./browser-launcher";
import type { MeasuredDisplays } from "./displays";
import type { Page } from "playwright-core";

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
  page: Page;
  closed: Promise<void>;
  close(): Promise<void>;
}

export type OpenDialog = (request: DialogWindowRequest) => Promise<OpenDialogWindow>;

/** Small windows of the host's own take the place of the system's dialogs, which no browser offers. */
export function createDialogOpener({ launch, displays }: { launch: LaunchBrowser; displays: MeasuredDisplays }): OpenDialog {
  let count = 0;
  return async ({ title, body, width, height, parent, corner }) => {
    const area: Rectangle = parent?.exists() ? parent.state().bounds : displays.facilities.primary().workArea;
    const x = corner ? area.x + area.width - width - 16 : area.x + Math.round((area.width - width) / 2);
    const y = corner ? area.y + area.height - height - 16 : area.y + Math.round((area.height - height) / 2);
    const { context, page, end } = await launch({
      profile: `dialog-${++count}`,
      keepProfile: false,
      bounds: { x: Math.max(0, x), y: Math.max(0, y), width, height },
      title,
      background: "#ffffff",
    });
    const closed = new Promise<void>((resolve) => {
      context.on("close", () => resolve());
      page.on("close", () => resolve());
    });
    const content = `<!doctype html><html lang="zh-CN"><title>${escapeHtml(title)}</title><style>${STYLE}</style><body inert>${body}`;
    await page.setContent(content).catch(() => {}); // closed already: `closed` tells
    return { page, closed, close: end };
  };
}

const STYLE = `
  * { box-sizing: border-box }
  body { margin: 0; height: 100vh; padding: 24px; display: flex; flex-direction: column; gap: 12px; color: #1f2430;
    font: 14px/1.6 system-ui, "Noto Sans CJK SC", "Microsoft YaHei", "PingFang SC", sans-serif }
  h1 { margin: 0; font-size: 16px }
  p { margin: 0; white-space: pre-wrap; color: #5b6270; overflow: auto }
  footer { margin-top: auto; display: flex; justify-content: flex-end; gap: 8px }
  button { font: inherit; padding: 6px 16px; border: 1px solid #cfd5e0; border-radius: 6px; background: #fff; cursor: pointer }
  button:focus-visible { outline: 2px solid #2f6bff; outline-offset: 1px }
  button.default { background: #2f6bff; border-color: #2f6bff; color: #fff }
  input { font: inherit; padding: 6px 10px; border: 1px solid #cfd5e0; border-radius: 6px; width: 100% }
  ul { margin: 0; padding: 0; list-style: none; flex: 1; overflow: auto; border: 1px solid #e4e8ef; border-radius: 6px }
  li { padding: 4px 10px; cursor: pointer } li:hover { background: #f0f4ff }`;
