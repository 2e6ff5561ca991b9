/** How much one request may bring to the Core, and what the seller reads above it. */
export const MAX_UPLOAD_BYTES = 100 * 1024 * 1024;
export const UPLOAD_TOO_LARGE = "上传内容过大";
