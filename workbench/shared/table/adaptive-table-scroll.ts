import { useCallback, useState } from "react";

interface AdaptiveScrollOptions {
  bottomGap?: number;
  initialHeight?: number;
  minHeight?: number;
}

interface TableMeasure {
  windowHeight: number;
  cardTop: number;
  cardHeight: number;
  bodyHeight: number;
  bottomGap: number;
  minHeight: number;
}

/** Height of the table's own scrolling body, so that the card ends `bottomGap` above the window's bottom. */
export function adaptiveBodyHeight(measure: TableMeasure): number {
  const aroundBody = Math.max(0, measure.cardHeight - measure.bodyHeight);
  const available = measure.windowHeight - measure.cardTop - measure.bottomGap - aroundBody;
  return Math.max(measure.minHeight, Math.floor(available));
}

/** `cardRef` goes to the element around the table, `scrollY` to the table's `scroll.y`. */
export function useAdaptiveTableScroll({
  bottomGap = 24,
  initialHeight = 320,
  minHeight = 120,
}: AdaptiveScrollOptions = {}) {
  const [scrollY, setScrollY] = useState(initialHeight);

  const cardRef = useCallback(
    (card: HTMLElement | null) => {
      if (!card) return undefined;
      let frame = 0;
      const measure = () => {
        const body = card.querySelector(".ant-table-body");
        if (!body) return;
        const box = card.getBoundingClientRect();
        setScrollY(
          adaptiveBodyHeight({
            windowHeight: window.innerHeight,
            // Where it stands on the page, however far that is scrolled.
            cardTop: box.top + window.scrollY,
            cardHeight: box.height,
            bodyHeight: body.getBoundingClientRect().height,
            bottomGap,
            minHeight,
          }),
        );
      };
      const schedule = () => {
        cancelAnimationFrame(frame);
        frame = requestAnimationFrame(measure);
      };
      const observer = new ResizeObserver(schedule);
      observer.observe(card);
      // What stands above the card moves it without resizing it.
      if (card.parentElement) observer.observe(card.parentElement);
      window.addEventListener("resize", schedule);
      schedule();
      return () => {
        cancelAnimationFrame(frame);
        observer.disconnect();
        window.removeEventListener("resize", schedule);
      };
    },
    [bottomGap, minHeight],
  );

  return { cardRef, scrollY };
}
