/*
 * Measures the header and the controls and writes two CSS variables on the root element, again at
 * each resize.
 */
import { useLayoutEffect, type RefObject } from "react";

/**
 * Pixels, used when the controls are absent or measure 0.
 */
const UNMEASURED_CONTROLS = 112;

/** Tells the style sheet how much of the window the header and the editor's controls cover. */
export function useStickyOffsets(rootRef: RefObject<HTMLElement | null>, controlsRef: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const header = document.querySelector(".app-header");
    const controls = controlsRef.current;
    const measure = () => {
      // A header ending at 56 gives 64; one scrolled above the window is clamped to 0 and gives 8.
      const top = header ? Math.max(0, header.getBoundingClientRect().bottom) + 8 : 12;
      const height = controls?.offsetHeight || UNMEASURED_CONTROLS;
      rootRef.current?.style.setProperty("--mp-top", `${top}px`);
      // Controls 100 high under a top of 64 give 176.
      rootRef.current?.style.setProperty("--mp-controls", `${height + top + 12}px`);
    };
    measure();
    const resized = new ResizeObserver(measure);
    for (const element of [header, controls]) if (element) resized.observe(element);
    window.addEventListener("resize", measure);
    return () => {
      resized.disconnect();
      window.removeEventListener("resize", measure);
    };
  }, [rootRef, controlsRef]);
}
