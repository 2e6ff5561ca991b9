/*
 * Works out everything the trend chart draws, without touching the screen. `layOutChart` turns
 * rows and a box size into line segments, grid lines, date labels and a lookup from pointer
 * position to row, while `axisText` and `pointLabel` supply the wording. A day without a usable
 * value gets no point but keeps its place on the x axis.
 */
import type { DashboardTrendPoint } from "../../../contracts/core/analytics";
import { chartNumber, countText, type TrendMetric } from "../analytics-dashboard-model";
import { incomeText } from "./display-text";

export interface Size {
  width: number;
  height: number;
}

export interface ChartPoint {
  index: number;
  x: number;
  y: number;
  /** Only part of the day's income could be converted. */
  partial: boolean;
}

/**
 * Room around the plot in the units of the box: the left side holds the axis texts, the bottom the
 * dates.
 */
const MARGIN = { left: 42, right: 12, top: 15, bottom: 28 };
const HEADROOM = 1.15;

export function axisText(value: number, metric: TrendMetric): string {
  if (value >= 1e8) return `${threeDigits(value / 1e8)}亿`;
  if (value >= 1e4) return `${(value / 1e4).toFixed(1)}万`;
  if (value >= 1e3) return `${(value / 1e3).toFixed(1)}k`;
  if (metric === "orders") return String(Math.round(value));
  return value.toFixed(value < 10 ? 1 : 0);
}

/** Three significant digits, never as an exponent. */
function threeDigits(value: number): string {
  // 1.234 gives "1.23", but 12340 gives "1.23e+4", which the next line writes out as 12300.
  const text = value.toPrecision(3);
  return text.includes("e") ? BigInt(Number(text)).toString() : text;
}

export function pointLabel({ date, orders, income }: DashboardTrendPoint, metric: TrendMetric): string {
  if (metric === "orders") return `${date} · 成交订单 ${countText(orders)} 单`;
  return `${date} · 预计收入 ${incomeText(income)}${income?.status === "partial" ? "（已知部分）" : ""}`;
}

/** Where everything of the chart stands, in pixels of its box. */
export function layOutChart(rows: readonly DashboardTrendPoint[], metric: TrendMetric, { width, height }: Size) {
  const values = rows.map((row) => chartNumber(metric === "orders" ? row.orders : row.income?.value));
  const largest = values.reduce<number>((top, value) => Math.max(top, value ?? 0), 0);
  // A huge amount could overflow to Infinity when the headroom is added; then the largest value
  // itself is the top.
  const withHeadroom = Number.isFinite(largest * HEADROOM) ? largest * HEADROOM : largest;
  // With only zeros or no values the top would be 0 and each height 0/0, so 1 takes its place.
  const scaleTop = withHeadroom || 1;
  const plotWidth = width - MARGIN.left - MARGIN.right;
  const plotHeight = height - MARGIN.top - MARGIN.bottom;
  const bottom = MARGIN.top + plotHeight;
  const last = rows.length - 1;
  // A single row has no span to divide by and goes to the middle of the plot.
  const xOf = (index: number) => MARGIN.left + (last > 0 ? index / last : 0.5) * plotWidth;

  const segments: ChartPoint[][] = [];
  values.forEach((value, index) => {
    if (value === null) return;
    const point = {
      index,
      x: xOf(index),
      y: bottom - (value / scaleTop) * plotHeight,
      partial: metric === "income" && rows[index]?.income?.status === "partial",
    };
    // Extends the line only when the day before has a value. "10", "20", null, "0" gives two
    // segments: days 0 and 1, then day 3.
    if (index > 0 && values[index - 1] !== null) segments.at(-1)?.push(point);
    else segments.push([point]);
  });

  // Up to four dates are labelled: seven rows give 0, 2, 4 and 6, and the Set drops repeats in
  // short ranges. `indexAt` reverses `xOf`, rounding to the nearest row and staying within the
  // list.
  return {
    segments,
    top: MARGIN.top,
    bottom,
    left: MARGIN.left,
    right: MARGIN.left + plotWidth,
    grid: [1, 0.5, 0].map((share) => ({ y: bottom - share * plotHeight, text: axisText(scaleTop * share, metric) })),
    dates: [...new Set([0, Math.round(last / 3), Math.round((2 * last) / 3), last])].map((index) => ({
      index,
      x: xOf(index),
      text: (rows[index]?.date ?? "").slice(5).replace("-", "."),
      anchor: dateAnchor(index, last),
    })),
    /** The row under a pointer at that x. */
    indexAt: (x: number) => Math.min(last, Math.max(0, Math.round(((x - MARGIN.left) / plotWidth) * last))),
    xOf,
  };
}

/**
 * The outer labels are anchored inwards so that they do not run past the ends of the plot.
 */
function dateAnchor(index: number, last: number): "start" | "middle" | "end" {
  if (last === 0) return "middle";
  if (index === 0) return "start";
  return index === last ? "end" : "middle";
}
