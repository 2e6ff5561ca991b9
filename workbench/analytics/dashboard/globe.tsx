/*
 * Shows where orders come from, as a globe drawn on a canvas and a row of market buttons below it.
 * React owns the buttons and texts, while `renderGlobe` draws on the canvas from an effect. A
 * click reports its code through `onSelect`, and the result comes back as `selected`, which marks
 * the button and redraws the globe.
 */
import { useEffect, useRef } from "react";
import type { DashboardMarketRow } from "../../../contracts/core/analytics";
import { hasLocation, renderGlobe } from "../analytics-dashboard-globe";
import { countText } from "../analytics-dashboard-model";
import { incomeText } from "./display-text";
import { PanelTitle } from "./panel";

interface Props {
  rows: readonly DashboardMarketRow[];
  /** The market that the dashboard is filtered by; "" for all. */
  selected: string;
  /**
   * Also called for the market already selected; whether that clears the filter is up to the
   * receiver. A row without a code passes "", and its button is never shown as pressed, because ""
   * stands for all markets.
   */
  onSelect: (code: string) => void;
  motion: boolean;
}

export function Globe({ rows, selected, onSelect, motion }: Props) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // What `renderGlobe` returns becomes the effect's cleanup, run before each redraw and on
  // unmount. `rows` is compared by reference, so a new array with equal content restarts the
  // drawing.
  useEffect(() => (canvas.current ? renderGlobe(canvas.current, rows, selected, motion) : undefined), [rows, selected, motion]);
  // Rows without orders keep their button but are not counted: 7 selling markets show as "07". The
  // footnote on missing locations looks at these rows alone.
  const selling = rows.filter(({ orders }) => orders > 0);

  return (
    <section className="dash-panel">
      <PanelTitle title="全球成交分布" meta="GLOBAL COMMERCE" />
      <div className="dash-globe-stage">
        <canvas ref={canvas} role="img" aria-label="已同步成交站点地球，可拖动旋转" />
        <p className="dash-globe-count">
          <strong>{String(selling.length).padStart(2, "0")}</strong>
          成交站点
        </p>
        <p className="dash-globe-note">
          SHEIN / {selected || "ALL MARKETS"}
          <br />
          站点分布示意
        </p>
        {!rows.length && <p className="dash-globe-empty">暂无站点成交数据</p>}
      </div>
      <div className="dash-chips">
        {rows.map(({ code, name, orders, income }) => (
          <button
            key={code}
            type="button"
            aria-pressed={code !== "" && code === selected}
            title={`${name || "站点未返回"} · ${countText(orders)} 单 · 预计收入 ${incomeText(income)}`}
            onClick={() => onSelect(code)}
          >
            <b>{code || "—"}</b>
            {name || "站点未返回"}
          </button>
        ))}
      </div>
      {selling.some(({ code }) => !hasLocation(code)) && (
        <footer className="dash-footnote">部分站点未标注地理位置，仍计入统计。</footer>
      )}
    </section>
  );
}
