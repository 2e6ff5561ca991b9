/** What the bridge script is told about its window. */
export interface PageSettings {
  /** The global that the browser gives every frame as the way to the host. */
  binding: string;
  /** The global through which the host answers; it can only deliver to the page itself. */
  receiver: string;
  fixedTitle: string | null;
  restricted: boolean;
  /** Labels of the host's own menu actions. */
  menu: string[];
}

export type PageMessage =
  | { kind: "invoke"; id: number; channel: string; args: { value?: unknown }[] }
  | { kind: "reload" }
  | { kind: "menu"; index: number }
  | { kind: "navigate"; url: string }
  | { kind: "new-window"; url: string };

export type HostMessage =
  | { kind: "result"; id: number; value?: unknown }
  | { kind: "failure"; id: number; message: string }
  | { kind: "push"; channel: string; value?: unknown }
  | { kind: "unload-question"; asks: boolean };
