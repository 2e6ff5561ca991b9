import { useLayoutEffect, useRef, useState, type ComponentProps, type ReactElement, type ReactNode } from "react";

/** Shorter lists are cheap enough to stand in the page whole. */
const WHOLE_UP_TO = 50;
/** Pixels above and below the visible part whose rows are kept as well. */
const MARGIN = 300;

interface Range {
  start: number;
  end: number;
  before: number;
  after: number;
}

/** The kit's row. One that shares merged cells with the row before it has a `span` of 0. */
type KitRow = ReactElement<{ record?: { span?: number } }>;
type RowData = Pick<KitRow, "key"> & Partial<Pick<KitRow, "props">>;

const FIRST_RANGE: Range = { start: 0, end: 10, before: 0, after: 0 };

/**
 * The kit table's body for long lists: only the rows near the visible part are in the document, so that
 * neither the browser nor the page-wide layers work on a thousand rows at every keystroke. Real rows in a
 * real table: scrolling, keyboard and column widths stay the browser's.
 */
export function WindowedRows({ children, ...body }: ComponentProps<"tbody">) {
  const [measureRow, rows] = children as [ReactNode, KitRow | KitRow[]];
  if (Array.isArray(rows) && rows.length > WHOLE_UP_TO) {
    return <RowWindow {...body} measureRow={measureRow} rows={rows} />;
  }
  return <tbody {...body}>{children}</tbody>;
}

interface Props extends ComponentProps<"tbody"> {
  measureRow: ReactNode;
  rows: KitRow[];
}

function RowWindow({ measureRow, rows, ...body }: Props) {
  const bodyRef = useRef<HTMLTableSectionElement>(null);
  const heights = useRef(new RowHeights());
  const [range, setRange] = useState(FIRST_RANGE);
  const shown = useRef(FIRST_RANGE);

  useLayoutEffect(() => {
    const element = bodyRef.current;
    const scroller = element?.closest(".ant-table-body");
    if (!element || !scroller) return undefined;
    let frame = 0;
    const show = (margin: number) => {
      shown.current = visibleRange(rows, heights.current, scroller.scrollTop, scroller.clientHeight, margin);
      setRange(shown.current);
    };
    const follow = () => {
      for (const row of element.querySelectorAll<HTMLElement>(":scope > [data-row-key]")) {
        heights.current.measure(row.dataset.rowKey ?? "", row.offsetHeight);
      }
      const { start, end } = shown.current;
      const next = visibleRange(rows, heights.current, scroller.scrollTop, scroller.clientHeight, MARGIN);
      // While the same rows are shown, a better estimate of the others is not worth a new layout.
      if (start === next.start && end === next.end) return;
      const leapt = start >= next.end || next.start >= end;
      show(leapt ? 0 : MARGIN);
      // After a leap every row is new: the visible ones first, their neighbours in the next frame.
      if (leapt) frame = requestAnimationFrame(() => show(MARGIN));
    };
    follow();
    show(MARGIN);
    scroller.addEventListener("scroll", follow, { passive: true });
    const resized = new ResizeObserver(follow);
    resized.observe(scroller);
    return () => {
      cancelAnimationFrame(frame);
      scroller.removeEventListener("scroll", follow);
      resized.disconnect();
    };
  }, [rows]);

  return (
    <tbody {...body} ref={bodyRef}>
      {measureRow}
      <Space height={range.before} />
      {rows.slice(range.start, range.end)}
      <Space height={range.after} />
    </tbody>
  );
}

const Space = ({ height }: { height: number }) => (
  <tr aria-hidden="true" style={{ height }}>
    <td style={{ padding: 0, border: 0 }} />
  </tr>
);

/**
 * Rows that were never shown count with the average of those that were, as they first appeared. A row grows when
 * its states arrive; if that moved the estimate of a thousand others, the list would leap to new rows, which grow in turn.
 */
export class RowHeights {
  private readonly known = new Map<string, number>();
  private firstHeights = 0;

  measure(key: string, height: number): void {
    if (!this.known.has(key)) this.firstHeights += height;
    this.known.set(key, height);
  }

  of(key: string | null): number {
    return this.known.get(key ?? "") ?? (this.known.size ? this.firstHeights / this.known.size : 0);
  }
}

export function visibleRange(
  rows: readonly RowData[],
  heights: RowHeights,
  top: number,
  visible: number,
  margin: number,
): Range {
  const heightOf = ({ key }: RowData) => heights.of(key);
  // A group with merged cells stands in the document whole or not at all.
  const continues = (index: number) => rows[index]?.props?.record?.span === 0;
  let start = 0;
  let before = 0;
  while (start < rows.length - 1 && before + heightOf(rows[start]!) < top - margin) {
    before += heightOf(rows[start]!);
    start += 1;
  }
  while (continues(start)) {
    start -= 1;
    before -= heightOf(rows[start]!);
  }
  let end = start;
  let bottom = before;
  while (end < rows.length && (bottom < top + visible + margin || continues(end))) {
    bottom += heightOf(rows[end]!);
    end += 1;
  }
  const after = rows.slice(end).reduce((sum, row) => sum + heightOf(row), 0);
  return { start, end, before: Math.round(before), after: Math.round(after) };
}
