/*
 * Fetches a file from an allowed URL and saves it where the dialog's answer points. downloadFile
 * checks the request, asks for a path, then fetches with the local token and accepts only a
 * successful zip response. writeDownloadResponse streams the body through a byte counter into a
 * temporary file and then renames it over the target.
 */
import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { mkdir, rename, rm } from "node:fs/promises";
import { basename, dirname, extname } from "node:path";
import { pipeline } from "node:stream/promises";
import type { FileFilter, SavedFile } from "../../contracts/bridge";
import type { Dialogs, HostWindow } from "../platform/types";
import { isAllowedDownloadUrl } from "../channels/security-policy";
import { chooseSaveTarget } from "./save-target";

const MAX_BYTES = 100 * 1024 * 1024;
const TOO_LARGE = "下载文件体积超过限制。";

/** Streams a response to the target, which is replaced only by the complete file. */
export async function writeDownloadResponse(
  response: Response,
  target: string,
  { maxBytes = MAX_BYTES }: { maxBytes?: number } = {},
): Promise<{ bytes: number }> {
  const { body } = response;
  if (!body) throw new Error("下载响应没有可读取的内容。");
  // Only an early refusal: a missing header gives Number(null), which is 0, and malformed text
  // gives NaN, so both pass here and are left to the running count below.
  if (Number(response.headers.get("content-length")) > maxBytes) {
    await body.cancel();
    throw new Error(TOO_LARGE);
  }
  await mkdir(dirname(target), { recursive: true });
  // The name extends the target's own path, so the rename stays within one directory.
  const temporary = `${target}.${randomUUID()}.download`;
  let bytes = 0;
  async function* counted(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      bytes += chunk.length;
      // The check comes before the yield, so the chunk that crosses the limit is never written.
      // With maxBytes 10, chunks of 6 and 5 bytes stop at 11 with 6 passed on.
      if (bytes > maxBytes) throw new Error(TOO_LARGE);
      yield chunk;
    }
  }
  try {
    await pipeline(body as AsyncIterable<Uint8Array>, counted, createWriteStream(temporary, { flags: "wx" }));
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
  try {
    await rename(temporary, target);
  } catch (error) {
    throw new Error(`保存失败，原文件已保留；新下载文件保存在：${temporary}`, { cause: error });
  }
  return { bytes };
}

/**
 * Splits on both slash styles on every platform: "a\\b/c.zip" gives "c.zip", and anything but a
 * string gives "".
 */
const lastComponent = (path: unknown) => (typeof path === "string" ? (path.split(/[\\/]/).pop() ?? "") : "");

export interface DownloadHost {
  dialogs: Dialogs;
  getWindow(): HostWindow | undefined;
  apiBaseUrl: string;
  localApiToken: string;
}

/** Saves one of the Core's archives where the member wants it. */
export async function downloadFile(request: unknown, host: DownloadHost): Promise<SavedFile> {
  const { url, defaultFilename, filters, title } = (request ?? {}) as Record<string, unknown>;
  if (!url || typeof url !== "string") throw new Error("Missing download URL.");
  const address = new URL(url);
  if (!isAllowedDownloadUrl(url, host.apiBaseUrl)) throw new Error("Unsupported download URL.");

  // A URL whose path is "/" has an empty basename, which leads to the fixed name.
  const defaultPath = lastComponent(defaultFilename) || basename(address.pathname) || "download.zip";
  const filePath = await chooseSaveTarget(host, {
    title: typeof title === "string" && title ? title : "保存文件",
    defaultPath,
    ...(Array.isArray(filters) && { filters: filters as FileFilter[] }),
    // With the default "pack.zip", a typed "report" becomes "report.zip", while "report.v2" stays
    // because it already has an extension.
    complete: (path) => (extname(path) ? path : path + extname(defaultPath)),
  });
  if (!filePath) return { canceled: true };

  // A redirect would carry the token to another place.
  const response = await fetch(address, { headers: { "X-Shein-Local-Token": host.localApiToken }, redirect: "error" });
  const type = response.headers.get("content-type")?.split(";")[0]?.trim().toLowerCase();
  if (!response.ok || type !== "application/zip") {
    await response.body?.cancel();
    throw new Error(response.ok ? "Download returned an unexpected file type." : `Download failed: ${response.status}`);
  }
  await writeDownloadResponse(response, filePath);
  return { canceled: false, filePath };
}
