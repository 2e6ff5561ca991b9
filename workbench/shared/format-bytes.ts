const LARGER_UNITS = ["KB", "MB", "GB", "TB"];

/** 1536 gives "1.5 KB"; anything that is no count gives "0 B". */
export function formatBytes(bytes: unknown): string {
  const count = Math.max(0, Number(bytes) || 0);
  if (count < 1024) return `${count} B`;
  let value = count / 1024;
  let unit = 0;
  while (value >= 1024 && unit < LARGER_UNITS.length - 1) {
    value /= 1024;
    unit += 1;
  }
  return `${value.toFixed(value >= 100 ? 0 : 1)} ${LARGER_UNITS[unit]}`;
}
