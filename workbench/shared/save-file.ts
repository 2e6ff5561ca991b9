/** Offers a text or bytes made in the page as a browser download. */
export function saveFile(content: Blob, filename: string, releaseAfterMs = 1000): void {
  const url = URL.createObjectURL(content);
  startDownload(url, filename);
  setTimeout(() => URL.revokeObjectURL(url), releaseAfterMs);
}

export function startDownload(url: string, filename: string): void {
  const link = document.createElement("a");
  link.href = url;
  link.download = filename;
  document.body.append(link);
  link.click();
  link.remove();
}
