import { useEffect, useEffectEvent } from "react";
import type { FollowedAuthorization } from "./bitbrowser-records";

const INTERVAL_MS = 5_000;
const MAX_READS = 12;

/** Reads a pending authorization every few seconds for a minute, never after it has expired. */
export function useFollowing(
  operation: FollowedAuthorization | undefined,
  read: (operation: FollowedAuthorization) => Promise<FollowedAuthorization["status"] | undefined>,
  onStopped: () => void,
): void {
  const id = operation?.status === "pending" ? operation.operation_id : "";
  const hasExpired = useEffectEvent(() => Date.now() >= Date.parse(operation?.expires_at ?? ""));
  const readLatest = useEffectEvent(async () => (operation ? read(operation) : undefined));
  const stop = useEffectEvent(onStopped);

  useEffect(() => {
    if (!id) return undefined;
    let ticks = 0;
    let timer = 0;
    let isFollowing = true;
    const tick = async () => {
      ticks += 1;
      if (ticks > MAX_READS || hasExpired()) return stop();
      const status = await readLatest();
      // Nothing came back from a read that failed or found the panel at work.
      if (isFollowing && (!status || status === "pending")) timer = window.setTimeout(tick, INTERVAL_MS);
    };
    timer = window.setTimeout(tick, INTERVAL_MS);
    return () => {
      isFollowing = false;
      clearTimeout(timer);
    };
  }, [id]);
}
