/*
 * Draws the trend as SVG and shows the day under the pointer. The box is measured, `layOutChart`
 * places everything for that size, and the same layout turns a pointer position back into a row.
 * Hover is the only state besides the size. With no point to plot, a short text takes the chart's
 * place.
 */
import { useCallback, useId, useState } from "react";
import type { DashboardTrendPoint } from "../../../contracts/core/analytics";
import type { TrendMetric } from "../analytics-dashboard-model";
import { layOutChart, pointLabel, type ChartPoint, type Size } from "./chart-model";
import { Empty } from "./panel";

/**
 * Used until the observer reports for the first time, so the first render already has a layout.
 */
const UNMEASURED: Size = { width: 340, height: 180 };
const MANY_ROWS = 60;

/** Follows the size of the element that gets the ref. */
function useSize() {
  const [size, setSize] = useState(UNMEASURED);
  // A ref callback rather than an effect, because the element may appear only later, once there
  // are points. The empty dependency list keeps the function the same, so React does not detach
  // and observe again on each render.
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const observer = new ResizeObserver(([entry]) => {
      if (!entry) return;
      const { width, height } = entry.contentRect;
      // The lower limits keep the plot's width and height positive after the margins are taken
      // off, however small the box gets.
      setSize({ width: Math.max(170, width), height: Math.max(120, height) });
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { ref, size };
}

/**
 * Two points give a path like "M42 115L142 50"; the filled area appends its own closing corners to
 * this.
 */
const linePath = (points: readonly ChartPoint[]) => points.map(({ x, y }, index) => `${index ? "L" : "M"}${x} ${y}`).join("");

interface Props {
  rows?: readonly DashboardTrendPoint[];
  metric: TrendMetric;
}

export function Chart({ rows = [], metric }: Props) {
  const { ref, size } = useSize();
  // Gradient ids are shared by the whole document, so two charts on one page need different ones.
  const gradient = useId();
  // Keeps the rows themselves and compares them by reference. A caller that builds a new array on
  // each render would lose the hover at once.
  const [hover, setHover] = useState<{ rows: unknown; metric: TrendMetric; index: number }>();
  const chart = layOutChart(rows, metric, size);
  const points = chart.segments.flat();

  // Rows without a single usable value are told apart from no rows at all, as the two need
  // different words.
  if (!points.length) {
    return <Empty text={rows.length ? "当前范围缺少可换算金额" : "当前范围暂无趋势数据"} />;
  }

  // A hover belongs to the rows it was made on.
  const hovered = hover?.rows === rows && hover.metric === metric ? rows[hover.index] : undefined;
  // Serves as both the tip's position and its shift to the left: at 0% the tip starts at the edge,
  // at 100% it ends there, so it stays within the chart.
  const hoveredShare = hovered && hover ? (chart.xOf(hover.index) / size.width) * 100 : 0;
  // Undefined for a day whose amount is missing; the tip still appears for it, but without a guide
  // line.
  const guide = hovered && points.find(({ index }) => index === hover?.index);

  return (
    <div
      ref={ref}
      className={`dash-chart is-${metric}`}
      onPointerMove={(event) => {
        const box = event.currentTarget.getBoundingClientRect();
        // Scales from screen pixels to layout units, since the two differ when a lower limit
        // applies: in a box 85 wide laid out as 170, a pointer at 40 means 80.
        setHover({ rows, metric, index: chart.indexAt(((event.clientX - box.left) / box.width) * size.width) });
      }}
      onPointerLeave={() => setHover(undefined)}
    >
      <svg
        viewBox={`0 0 ${size.width} ${size.height}`}
        role="img"
        aria-label={metric === "orders" ? "已同步成交订单趋势" : "已同步预计收入趋势，缺失金额处断开"}
      >
        <linearGradient id={gradient} x1="0" x2="0" y1="0" y2="1">
          <stop offset="0" stopColor="currentColor" stopOpacity="0.25" />
          <stop offset="1" stopColor="currentColor" stopOpacity="0" />
        </linearGradient>
        {chart.grid.map(({ y, text }) => (
          <g key={y}>
            <line className="dash-chart-grid" x1={chart.left} x2={chart.right} y1={y} y2={y} />
            <text x={chart.left - 8} y={y + 4} textAnchor="end">{text}</text>
          </g>
        ))}
        {chart.segments.map((segment) => (
          <g key={segment[0]?.index}>
            <path d={`${linePath(segment)}L${segment.at(-1)?.x} ${chart.bottom}L${segment[0]?.x} ${chart.bottom}Z`} fill={`url(#${gradient})`} />
            <path className="dash-chart-line" d={linePath(segment)} />
          </g>
        ))}
        {guide && <line className="dash-chart-guide" x1={guide.x} x2={guide.x} y1={chart.top} y2={chart.bottom} />}
        {points.map(({ index, x, y, partial }) => (
          <circle key={index} className={partial ? "dash-chart-dot is-partial" : "dash-chart-dot"} cx={x} cy={y} r={rows.length > MANY_ROWS ? 2 : 3}>
            <title>{pointLabel(rows[index]!, metric)}</title>
          </circle>
        ))}
        {chart.dates.map(({ index, x, text, anchor }) => (
          <text key={index} x={x} y={size.height - 6} textAnchor={anchor}>{text}</text>
        ))}
      </svg>
      {hovered && (
        <div className="dash-chart-tip" role="status" style={{ left: `${hoveredShare}%`, transform: `translateX(-${hoveredShare}%)` }}>
          {pointLabel(hovered, metric)}
        </div>
      )}
    </div>
  );
}
