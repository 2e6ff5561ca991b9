export interface DataOperationsHost {
  isRelocating(): boolean;
  /** The running exports and downloads, while which no relocation starts. */
  counter: { runningDataOperations: number };
}

/** Runs an export or a download so that it and a data relocation exclude each other. */
export async function runDataOperation<T>(
  { isRelocating, counter }: DataOperationsHost,
  refusal: string,
  operation: () => Promise<T>,
): Promise<T> {
  if (isRelocating()) throw new Error(refusal);
  counter.runningDataOperations += 1;
  try {
    return await operation();
  } finally {
    counter.runningDataOperations -= 1;
  }
}
