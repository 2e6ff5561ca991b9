import { useEffect, useRef } from "react";
import { onLostAnswer } from "../../core-api/client";

/** For whatever shows records of the Core: reads them again when a write's answer was lost, since it may have been carried out. */
export function useLostAnswers(readAgain: () => unknown): void {
  const latest = useRef(readAgain);
  useEffect(() => {
    latest.current = readAgain;
  });
  useEffect(() => onLostAnswer(() => void latest.current()), []);
}
