// The brand mark and the start-up screen: plain view builders without the control kit, so that they can show before it is loaded.
import type { ImgHTMLAttributes, ReactNode } from "react";

/**
 * The position in this list is the step number that activeStep refers to, so reordering or adding
 * a stage changes what callers' numbers mean.
 */
const STAGES = ["启动服务", "加载工作台"];

/** The host's branding folder lies one folder above the page's. */
export const BRAND_ICON_URL = new URL("../desktop/branding/corvel-marvik-icon.svg", document.baseURI).href;

/**
 * The caller's attributes are spread last and override the defaults: the start-up scene passes its
 * own size and an empty alt, as the picture is mere decoration there.
 */
export function brandMark(attributes: ImgHTMLAttributes<HTMLImageElement> = {}) {
  return <img className="halcy-original-logo" src={BRAND_ICON_URL} width={42} height={42} alt="Corvel ERP" {...attributes} />;
}

interface StartupViewOptions {
  /**
   * Index of the stage under way, counted from 0; expected to be a whole number, since stages are
   * compared with it for being before, after or equal.
   */
  activeStep?: number;
  /** In place of the start's own heading; such a screen has no start-up stages. */
  heading?: string;
  message: string;
  /**
   * Marks the screen as an error, has the status announced as an alert, and shows the current
   * stage as needing attention instead of in progress.
   */
  failed?: boolean;
  actions?: ReactNode;
}

/**
 * Builds the whole screen from its options and keeps no state, so progress is shown by rendering
 * it again with another step or message. A given heading takes the place of the default one and
 * also removes the tag and the stage list.
 */
export function startupView({ activeStep, heading, message, failed = false, actions }: StartupViewOptions) {
  // Absent or non-finite steps count as 0, and others are held within the list: with two stages, 5
  // becomes 1 and -1 becomes 0. One stage is thus current even for a step out of range.
  const active = Number.isFinite(activeStep) ? Math.min(Math.max(Number(activeStep), 0), STAGES.length - 1) : 0;
  return (
    <main
      className={`workspace-loading-screen halcy-startup${failed ? " is-error" : ""}`}
      data-startup-step={active}
    >
      <div className="halcy-startup-grid" aria-hidden="true" />
      <div className="workspace-loading-card halcy-startup-panel">
        <div className="halcy-startup-top">
          <span className="halcy-startup-brand">
            {brandMark({ width: 40, height: 40 })}
            <b>Corvel ERP</b>
          </span>
          {!heading && <span className="halcy-startup-tag">{failed ? "启动中断" : "WORKSPACE / STARTUP"}</span>}
        </div>
        <div className="halcy-startup-main">
          <div>
            <p className="halcy-startup-eyebrow">CROSS-BORDER OPERATIONS</p>
            <h1>Corvel ERP</h1>
            <p className="halcy-startup-subtitle">采集、创作、发布，从这里开始。</p>
            <div className="halcy-startup-status" role={failed ? "alert" : "status"} aria-live="polite">
              <i className="halcy-startup-light" aria-hidden="true" />
              <div>
                <h2>{heading ?? (failed ? "本地服务启动失败" : "正在进入工作台")}</h2>
                <p>{message}</p>
              </div>
            </div>
            {actions && <div className="desktop-startup-actions">{actions}</div>}
          </div>
          <div className="halcy-startup-scene" aria-hidden="true">
            <i className="halcy-orbit" />
            <i className="halcy-orbit" />
            <i className="halcy-orbit" />
            {brandMark({ width: 91, height: 91, alt: "" })}
            <span>商品采集</span>
            <span>AI 创作</span>
            <span>商品发布</span>
          </div>
        </div>
        {!heading && (
          <ol className="halcy-startup-stages" aria-label="启动阶段">
            {STAGES.map((caption, index) => stageItem(caption, index, active, failed))}
          </ol>
        )}
        <footer className="halcy-startup-footer">
          <span>Corvel ERP</span>
          <span>COLLECT · CREATE · PUBLISH</span>
        </footer>
      </div>
    </main>
  );
}

/**
 * Places a stage relative to the active one. With active at 1, the first stage is complete and
 * shows a tick, while the second is current and shows "02". After a failure the earlier stages
 * stay complete and the current one loses its activity mark.
 */
function stageItem(caption: string, index: number, active: number, failed: boolean) {
  // People count from 1, so index 0 is shown as "01".
  const number = String(index + 1).padStart(2, "0");
  if (index < active) return stage(caption, "is-complete", "✓", "已完成");
  if (index > active) return stage(caption, undefined, number, "等待上一步");
  return stage(caption, "is-active", number, failed ? "需要处理" : "正在准备", !failed);
}

/**
 * Renders one list entry. The caption serves as its key, so captions must differ from each other.
 * The active class also decides aria-current, which tells screen readers the current step that
 * others see by its styling.
 */
function stage(caption: string, state: string | undefined, number: string, status: string, working = false) {
  return (
    <li key={caption} className={state} aria-current={state === "is-active" ? "step" : undefined}>
      <b>{number}</b>
      <span>{caption}</span>
      <small>{status}</small>
      {working && <i className="halcy-startup-activity" role="progressbar" aria-label={`${caption}中`} />}
    </li>
  );
}
