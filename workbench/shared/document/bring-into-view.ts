/** As `ref` of a message, with its text as `key`: whoever pressed a button far below sees why nothing happened. */
export function bringIntoView(message: HTMLElement | { nativeElement: HTMLElement } | null): void {
  const element = message && "nativeElement" in message ? message.nativeElement : message;
  element?.scrollIntoView({ block: "nearest" });
}
