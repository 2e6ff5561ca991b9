/** The private data that tells a drag of this page from files, other pages and other windows. */
export const IMAGE_DRAG_MIME = "application/x-corvel-image-layout-v1";

export function writeDragToken(data: DataTransfer, token: string, effect: "copy" | "move"): void {
  data.clearData();
  data.setData(IMAGE_DRAG_MIME, JSON.stringify({ version: 1, token }));
  data.effectAllowed = effect;
}

/** Types are all that can be seen of the data before the drop. */
export const isImageDrag = (data: DataTransfer | null): data is DataTransfer =>
  data !== null && data.types.includes(IMAGE_DRAG_MIME) && !data.types.includes("Files");

export function readDragToken(data: DataTransfer | null): string | null {
  if (!isImageDrag(data) || data.files.length) return null;
  try {
    const content = JSON.parse(data.getData(IMAGE_DRAG_MIME)) as { version?: unknown; token?: unknown } | null;
    return content?.version === 1 && typeof content.token === "string" ? content.token : null;
  } catch {
    return null;
  }
}
