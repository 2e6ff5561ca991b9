import { useEffect, useState } from "react";
import { beijingClock } from "../../shared/beijing-time";

export function DashboardClock() {
  const [now, setNow] = useState(() => Date.now());

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tick = () => {
      clearTimeout(timer);
      if (document.hidden) return;
      const time = Date.now();
      setNow(time);
      timer = setTimeout(tick, 1000 - (time % 1000));
    };
    tick();
    document.addEventListener("visibilitychange", tick);
    return () => {
      clearTimeout(timer);
      document.removeEventListener("visibilitychange", tick);
    };
  }, []);

  return (
    <time className="dash-clock" role="timer" aria-label="当前北京时间" dateTime={new Date(now).toISOString()}>
      {beijingClock(now).slice(0, 19).replace("T", " ")}
      <small>北京时间</small>
    </time>
  );
}
