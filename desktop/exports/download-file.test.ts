/*
 * Runs downloads against a real local HTTP server and looks at the files that end up in a temp
 * folder. A test sets the server's answer and the name picked in the save dialog, then checks the
 * result, the folder and the tokens the server received. The last test hands responses straight to
 * writeDownloadResponse, without a server or dialog.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync } from "node:fs";
import { createServer, type RequestListener, type Server } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import type { Dialogs } from "../platform/types";
import { downloadFile, writeDownloadResponse } from "./download-file";

let folder: string;
let server: Server;
let apiBaseUrl: string;
let answer: RequestListener;
/**
 * Gets one entry per request, so its length also tells whether and how often the server was asked.
 */
let tokens: unknown[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "download-"));
  tokens = [];
  // The type carries a parameter on purpose: an archive has to be accepted with it as well.
  answer = (_, response) => response.writeHead(200, { "content-type": "application/zip; charset=x" }).end("archive");
  server = createServer((request, response) => {
    tokens.push(request.headers["x-shein-local-token"]);
    // answer is looked up at each request, so a test can replace it after the server has started.
    answer(request, response);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const address = server.address();
  apiBaseUrl = `http://127.0.0.1:${typeof address === "object" && address ? address.port : 0}`;
});
afterEach(() => server.close());

const dialogsFor = (name: string | undefined) => {
  const asked: { defaultPath?: string } = {};
  const chooseSavePath = async ({ defaultPath }: { defaultPath: string }) => {
    asked.defaultPath = defaultPath;
    // An empty or undefined name is returned as it is and stands for a cancelled dialog.
    return name && join(folder, name);
  };
  return { asked, dialogs: { chooseSavePath } as unknown as Dialogs };
};
/**
 * The default name also replaces an undefined one, so a test that wants to cancel passes an empty
 * string.
 */
const download = (request: object, name: string | undefined = "logs") => {
  const { dialogs, asked } = dialogsFor(name);
  const host = { dialogs, getWindow: () => undefined, apiBaseUrl, localApiToken: "token" };
  return { asked, result: downloadFile({ url: `${apiBaseUrl}/api/logs/export`, ...request }, host) };
};

it("saves an archive under the chosen name with the extension of the default one", async () => {
  // The folders in the suggested name must not reach the dialog, which is offered "logs.zip". The
  // chosen "logs" then gets the missing .zip, while "logs.bin" further down keeps its own
  // extension.
  const { result, asked } = download({ defaultFilename: "../../etc/logs.zip" });
  expect(await result).toEqual({ canceled: false, filePath: join(folder, "logs.zip") });
  expect(asked.defaultPath).toBe("logs.zip");
  expect(readFileSync(join(folder, "logs.zip"), "utf8")).toBe("archive");
  expect(tokens).toEqual(["token"]);
  expect(await download({ defaultFilename: "logs.zip" }, "logs.bin").result).toMatchObject({ filePath: join(folder, "logs.bin") });
});

it("asks the Core for nothing but its archives", async () => {
  // The same path is refused with a query string or on another host, and so is another path of the
  // Core.
  for (const url of [`${apiBaseUrl}/api/logs/export?a=1`, `${apiBaseUrl}/api/products`, "https://other.example/api/logs/export"]) {
    await expect(download({ url }).result).rejects.toThrow("Unsupported download URL.");
  }
  await expect(download({ url: 1 }).result).rejects.toThrow("Missing download URL.");
  expect(await download({}, "").result).toEqual({ canceled: true });
  // Neither the refused addresses nor the cancelled dialog led to a request, so the token was not
  // sent.
  expect(tokens).toEqual([]);
});

it.each<[string, RequestListener, string]>([
  ["an error", (_, response) => response.writeHead(500).end(), "Download failed: 500"],
  ["a page", (_, response) => response.writeHead(200, { "content-type": "text/html" }).end("x"), "Download returned an unexpected file type."],
  ["a redirect", (_, response) => response.writeHead(302, { location: "/api/elsewhere" }).end(), "fetch failed"],
  ["a broken transfer", (_, response) => {
    // Declares 100 bytes but sends 4, then drops the connection, so the transfer fails after the
    // body has begun.
    response.writeHead(200, { "content-type": "application/zip", "content-length": 100 }).write("part");
    setTimeout(() => response.destroy(), 20);
  }, "terminated"],
])("writes nothing after %s", async (_, listener, message) => {
  answer = listener;
  await expect(download({}).result).rejects.toThrow(message);
  // An empty folder shows that no partial or temporary file stays behind either.
  expect(readdirSync(folder)).toEqual([]);
  // A single request also shows that the redirect was not followed.
  expect(tokens).toHaveLength(1);
});

it("keeps to the size limit, and keeps a complete file that cannot take its place", async () => {
  const target = join(folder, "file");
  const declared = new Response("12345", { headers: { "content-length": "5" } });
  await expect(writeDownloadResponse(declared, target, { maxBytes: 4 })).rejects.toThrow("下载文件体积超过限制。");
  // A Response made from a string has no content-length header, so here the limit has to be
  // noticed from the body itself; the case before declares its 5 bytes.
  await expect(writeDownloadResponse(new Response("12345"), target, { maxBytes: 4 })).rejects.toThrow("下载文件体积超过限制。");
  expect(readdirSync(folder)).toEqual([]);
  // The limit is inclusive: 4 bytes pass with a maximum of 4.
  expect(await writeDownloadResponse(new Response("1234"), target, { maxBytes: 4 })).toEqual({ bytes: 4 });
  // A folder stands where the file should go, so the last step fails after the download is
  // complete. The data must then survive under its .download name.
  mkdirSync(join(folder, "taken"));
  await expect(writeDownloadResponse(new Response("1234"), join(folder, "taken"))).rejects.toThrow("保存失败，原文件已保留；新下载文件保存在：");
  expect(readdirSync(folder).filter((name) => name.endsWith(".download"))).toHaveLength(1);
});
