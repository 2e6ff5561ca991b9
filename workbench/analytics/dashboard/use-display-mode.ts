/*
 * Switches the dashboard between its views and in and out of full screen. isNative follows the
 * document's fullscreenchange event rather than the request, so leaving by the browser's own key
 * is noticed too. Each action raises the attempt counter, by which a late refusal is recognised as
 * outdated.
 */
import { useCallback, useEffect, useRef, useState, type RefObject } from "react";

export type DashboardView = "normal" | "presentation";

/** The two views and the two forms of full screen: the system's own, and the whole window where that is refused. */
export function useDisplayMode(root: RefObject<HTMLElement | null>) {
  const [view, setView] = useState<DashboardView>("normal");
  const [isNative, setIsNative] = useState(false);
  const [fillsWindow, setFillsWindow] = useState(false);
  /** A refusal that comes after the seller has moved on must not change the screen. */
  const attempt = useRef(0);

  const leaveNative = useCallback((element: HTMLElement | null) => {
    // Another element's full screen is left alone.
    if (element && document.fullscreenElement === element) document.exitFullscreen().catch(() => {});
  }, []);

  const leave = useCallback(() => {
    attempt.current += 1;
    setFillsWindow(false);
    leaveNative(root.current);
  }, [leaveNative, root]);

  useEffect(() => {
    // Kept for the cleanup, when React may already have emptied the ref.
    const element = root.current;
    const follow = () => setIsNative(element !== null && document.fullscreenElement === element);
    document.addEventListener("fullscreenchange", follow);
    return () => {
      document.removeEventListener("fullscreenchange", follow);
      attempt.current += 1;
      leaveNative(element);
    };
  }, [leaveNative, root]);

  useEffect(() => {
    if (!fillsWindow) return undefined;
    const scrollers = [document.documentElement, document.body];
    // The inline values from before the lock, put back by index afterwards.
    const before = scrollers.map(({ style }) => style.overflow);
    for (const { style } of scrollers) style.overflow = "hidden";
    const onKeyDown = (event: KeyboardEvent) => {
      // An open dialog, or a handler that has already used the key, goes before leaving full
      // screen.
      if (event.key !== "Escape" || event.defaultPrevented || root.current?.querySelector('[role="dialog"]')) return;
      attempt.current += 1;
      setFillsWindow(false);
    };
    document.addEventListener("keydown", onKeyDown);
    return () => {
      document.removeEventListener("keydown", onKeyDown);
      scrollers.forEach(({ style }, index) => (style.overflow = before[index] ?? ""));
    };
  }, [fillsWindow, root]);

  const toggleView = () => {
    // Leaving the presentation ends full screen as well; entering it merely outdates a pending
    // request.
    if (view === "presentation") leave();
    else attempt.current += 1;
    setView(view === "presentation" ? "normal" : "presentation");
  };

  const toggleFullScreen = () => {
    const element = root.current;
    if (fillsWindow || isNative || !element) return leave();
    attempt.current += 1;
    // If own is 5 and leave raises the counter to 6, the refusal finds 6 and changes nothing.
    const own = attempt.current;
    setView("presentation");
    if (!element.requestFullscreen) return setFillsWindow(true);
    element.requestFullscreen().catch(() => {
      if (attempt.current === own) setFillsWindow(true);
    });
  };

  return { view, fillsWindow, isFullScreen: isNative || fillsWindow, leave, toggleView, toggleFullScreen };
}
