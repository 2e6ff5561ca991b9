import { useEffect, useState } from "react";
import { beijingClock } from "../../../contracts/checks/beijing-clock";
import { chinaDate } from "../analytics-dashboard-model";

/** `read` of the present moment, followed from second to second while somebody can see the page. */
function useNow<Value>(read: (milliseconds: number) => Value): Value {
  const [value, setValue] = useState(() => read(Date.now()));

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tick = () => {
      clearTimeout(timer);
      if (document.hidden) return;
      const time = Date.now();
      setValue(read(time));
      timer = setTimeout(tick, 1000 - (time % 1000));
    };
    tick();
    document.addEventListener("visibilitychange", tick);
    return () => {
      clearTimeout(timer);
      document.removeEventListener("visibilitychange", tick);
    };
  }, [read]);

  return value;
}

/** The day in Beijing: a screen may stay on over midnight. */
export const useToday = () => useNow(chinaDate);

export function DashboardClock() {
  const now = useNow(Number);
  return (
    <time className="dash-clock" role="timer" aria-label="当前北京时间" dateTime={new Date(now).toISOString()}>
      {beijingClock(now).slice(0, 19).replace("T", " ")}
      <small>北京时间</small>
    </time>
  );
}
