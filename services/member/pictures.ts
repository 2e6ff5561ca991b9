/*
 * Serves pictures of two kinds by their path: drawings made on request from a name, and uploads
 * kept as files in "member-uploads". An upload is named after the SHA-256 of its content, so the
 * same picture sent twice with one type has one file and one address. The other two methods only
 * give out addresses, whose paths are read back later.
 */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { extname, join } from "node:path";
import { drawNamedPicture } from "../shared/pictures/named-picture";
import { PICTURE_HOST, sourcePictureName } from "../shared/source-pictures";
import type { ServiceContext } from "./context";
import type { PublicFile } from "./public-file";

/** SHEIN's picture host: drawings of the sample products, and what sellers upload. */
export interface Pictures {
  /** SHEIN's own copy of a picture that lies elsewhere. */
  copyOf(address: string): string;
  /** Keeps an upload and answers its address. */
  keep(contentType: string, dataBase64: string): string;
  read(path: string): PublicFile | undefined;
}

const PICTURES = "/pictures/";
/**
 * Read in both directions, from type to extension when keeping and back when reading, so no two
 * types may share an extension.
 */
const EXTENSIONS: Record<string, string> = { "image/jpeg": ".jpg", "image/png": ".png", "image/webp": ".webp" };

export function createPictures({ folder }: Pick<ServiceContext, "folder">): Pictures {
  const uploads = join(folder, "member-uploads");
  return {
    copyOf(address) {
      const drawing = sourcePictureName(address);
      // An address that does not belong to a source picture is answered unchanged.
      return drawing ? `${PICTURE_HOST}pictures/${drawing}` : address;
    },
    keep(contentType, dataBase64) {
      const content = Buffer.from(dataBase64, "base64");
      const name = `${createHash("sha256").update(content).digest("hex")}${EXTENSIONS[contentType] ?? ".bin"}`;
      mkdirSync(uploads, { recursive: true });
      writeFileSync(join(uploads, name), content);
      return `${PICTURE_HOST}uploads/${name}`;
    },
    read(path) {
      const drawing = path.startsWith(PICTURES) ? drawNamedPicture(path.slice(PICTURES.length)) : undefined;
      if (drawing) return { contentType: "image/svg+xml", content: Buffer.from(drawing) };
      // Only a 64-digit hash with a listed extension gets through, so a path with ".." cannot lead
      // out of the folder.
      const name = /^\/uploads\/([0-9a-f]{64}\.(?:jpg|png|webp))$/.exec(path)?.[1];
      if (!name || !existsSync(join(uploads, name))) return undefined;
      const contentType = Object.keys(EXTENSIONS).find((type) => EXTENSIONS[type] === extname(name)) ?? "";
      return { contentType, content: readFileSync(join(uploads, name)) };
    },
  };
}
