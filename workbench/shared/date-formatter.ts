/**
 * Writes instants the Chinese way, on a 24-hour clock. The first format of a page takes the browser tens of milliseconds,
 * which the start must not wait for, so it is made when it is first used.
 */
export function dateFormatter(options: Intl.DateTimeFormatOptions): (instant: Date | number) => string {
  let format: Intl.DateTimeFormat | undefined;
  return (instant) => (format ??= new Intl.DateTimeFormat("zh-CN", { hourCycle: "h23", ...options })).format(instant);
}
