/*
 * Renders the dashboard's top bar: the headings, the Beijing clock and the buttons for view,
 * motion and full screen. It keeps no state, so captions, icons and pressed states follow `mode`
 * and `motion`, and a click goes straight back through `mode.toggleView`, `onMotion` or
 * `mode.toggleFullScreen`.
 */
import type { useDisplayMode } from "./use-display-mode";
import { DashboardClock } from "./clock";
import { Icon } from "./icon";

interface Props {
  brand: string;
  /**
   * Derived from the hook's return type, so a field renamed there fails type checking here; this
   * component never calls the hook itself.
   */
  mode: ReturnType<typeof useDisplayMode>;
  motion: boolean;
  onMotion: () => void;
}

export function DashboardHeader({ brand, mode, motion, onMotion }: Props) {
  // Independent of `mode.isFullScreen`: the view picks the headings, while full screen changes
  // just its own button.
  const isPresentation = mode.view === "presentation";
  return (
    <header className="dash-header">
      <p className="dash-eyebrow">{isPresentation ? brand : "COMMERCE INTELLIGENCE"}</p>
      <h2>{isPresentation ? "经营数据大屏" : "每一笔经营，都清晰可见。"}</h2>
      <DashboardClock />
      <p className="dash-subtitle">成交、预计收入与当前平台售后 · 本机已同步 SHEIN 订单</p>
      <div className="dash-header-actions">
        {mode.fillsWindow && <span>窗口大屏 · Esc 退出</span>}
        <button type="button" className="dash-button" aria-pressed={isPresentation} onClick={mode.toggleView}>
          <Icon name={isPresentation ? "back" : "grid"} />
          {isPresentation ? "经营视图" : "展示视图"}
        </button>
        <button type="button" className="dash-icon-button" aria-label="切换地球动效" aria-pressed={motion} onClick={onMotion}>
          <Icon name="motion" />
        </button>
        <button type="button" className="dash-button" onClick={mode.toggleFullScreen}>
          <Icon name={mode.isFullScreen ? "close" : "expand"} />
          {mode.isFullScreen ? "退出大屏" : "全屏展示"}
        </button>
      </div>
    </header>
  );
}
