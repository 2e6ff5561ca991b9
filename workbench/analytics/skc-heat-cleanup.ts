interface HeatCleanupOptions {
  request: (path: string, method: string, body?: unknown) => Promise<unknown>;
  storeId: string;
  products: readonly { spu_name: string; title?: string }[];
  language?: string;
  onFinish?: () => void;
}

/** Opens the removal of heat images from listed products, SKC by SKC. Absent where the workbench has none. */
export const openHeatCleanup: ((options: HeatCleanupOptions) => void) | undefined = undefined;
