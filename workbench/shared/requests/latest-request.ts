import { useEffect, useState } from "react";

export interface RequestTicket {
  signal: AbortSignal;
  /** True while this is the latest request and nobody cancelled it. */
  isCurrent(): boolean;
}

/** Keeps only the latest of a screen's requests: beginning a new one cancels the one before. */
export class LatestRequestController {
  private activeController: AbortController | undefined;
  private generation = 0;

  begin(): RequestTicket {
    this.activeController?.abort("superseded");
    const controller = new AbortController();
    this.activeController = controller;
    this.generation += 1;
    const number = this.generation;
    return {
      signal: controller.signal,
      isCurrent: () => this.generation === number && !controller.signal.aborted,
    };
  }

  /** Also for a write, before it shows its own answer: a reading begun earlier may still bring the state before it. */
  cancel(reason = "disposed"): void {
    this.generation += 1;
    this.activeController?.abort(reason);
    this.activeController = undefined;
  }
}

export function useLatestRequestController(): LatestRequestController {
  const [controller] = useState(() => new LatestRequestController());
  useEffect(() => () => controller.cancel(), [controller]);
  return controller;
}
