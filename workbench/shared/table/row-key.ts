const keys = new WeakMap<object, number>();
let last = 0;

/** Rows that the seller fills in have no id yet. By their place, the next one would take over the fields and buttons of one that was removed. */
export function rowKey(row: object): number {
  const key = keys.get(row) ?? ++last;
  keys.set(row, key);
  return key;
}

/** The changed row, under the key of the one that it replaces. */
export function changedRow<Row extends object>(row: Row, changes: Partial<Row>): Row {
  const changed = { ...row, ...changes };
  keys.set(changed, rowKey(row));
  return changed;
}
