/** "2026-03-01T08:30:00.000Z" when a Beijing clock shows half past eight. */
export const beijingClock = (milliseconds: number): string => new Date(milliseconds + 8 * 3_600_000).toISOString();
