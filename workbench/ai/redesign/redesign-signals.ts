import { connectionChanges, createSignal } from "../../shared/requests/signals";

/** Redesign data have changed: every reader reads again. */
export const changes = createSignal();
export const notify = () => changes.send();

/** The state of the account cloud has changed. */
export const cloudChanges = createSignal();

/** The account cloud has brought settings, or may have. */
export function notifyOfCloud(): void {
  connectionChanges.send("cloud");
  notify();
}
