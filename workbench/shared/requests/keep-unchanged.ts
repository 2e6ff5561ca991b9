/** The previous list when every entry still reads the same, so that nothing that hangs on it runs again. */
export function keepUnchanged<T>(previous: T[], next: T[]): T[] {
  const same =
    previous.length === next.length && next.every((item, index) => JSON.stringify(item) === JSON.stringify(previous[index]));
  return same ? previous : next;
}
