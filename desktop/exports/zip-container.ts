/*
 * Packs named texts into one ZIP file held in memory. createZip handles the parts one after
 * another: compress reads a part to its end, and only then is its local header written, because
 * the header states the checksum and both sizes. Directory entries are gathered on the side with
 * the offset of each part, and go behind all contents, followed by the end record.
 */
import { promisify } from "node:util";
import { constants, crc32, deflateRaw, type ZlibOptions } from "node:zlib";

const deflate = promisify<string | Buffer, ZlibOptions, Buffer>(deflateRaw);

/**
 * The largest number that the format's 32-bit size and offset fields can hold.
 */
const MAX_SIZE = 2 ** 32 - 1;
const VERSION = 20;
const DEFLATE = 8;
const MAX_RUNNING = 4;
/** 1980-01-01, the first date that the format knows. */
const DATE = 33;

interface Entry {
  name: Buffer;
  crc: number;
  size: number;
  compressed: Buffer[];
  compressedSize: number;
  offset: number;
}

const sum = (buffers: Buffer[]) => buffers.reduce((total, buffer) => total + buffer.length, 0);

/** The fields that a local header and a directory entry share. */
function writeCommonFields(header: Buffer, at: number, { name, crc, size, compressedSize }: Entry): void {
  // The block starts at 4 in a local header and at 6 in a directory entry, which has one more
  // version field before it. The fields skipped here, flags and time, stay zero from Buffer.alloc.
  header.writeUInt16LE(VERSION, at);
  header.writeUInt16LE(DEFLATE, at + 4);
  header.writeUInt16LE(DATE, at + 8);
  header.writeUInt32LE(crc, at + 10);
  header.writeUInt32LE(compressedSize, at + 14);
  header.writeUInt32LE(size, at + 18);
  header.writeUInt16LE(name.length, at + 22);
}

function localHeader(entry: Entry): Buffer {
  const header = Buffer.alloc(30);
  header.writeUInt32LE(0x04034b50, 0);
  writeCommonFields(header, 4, entry);
  return header;
}

function directoryEntry(entry: Entry): Buffer {
  const header = Buffer.alloc(46);
  header.writeUInt32LE(0x02014b50, 0);
  header.writeUInt16LE(VERSION, 4);
  writeCommonFields(header, 6, entry);
  header.writeUInt32LE(entry.offset, 42);
  return header;
}

function endRecord(count: number, directorySize: number, directoryOffset: number): Buffer {
  const record = Buffer.alloc(22);
  record.writeUInt32LE(0x06054b50, 0);
  record.writeUInt16LE(count, 8);
  record.writeUInt16LE(count, 10);
  record.writeUInt32LE(directorySize, 12);
  record.writeUInt32LE(directoryOffset, 16);
  return record;
}

function requireSize(size: number): void {
  if (size > MAX_SIZE) throw new Error("导出文件过大，请缩小筛选范围。");
}

type Text = AsyncIterable<string> | Iterable<string>;

/**
 * Compresses each piece by itself and several at a time, beside the event loop: pieces that end at a byte boundary
 * form one stream when they are put together.
 */
async function compress(name: string, text: Text, offset: number): Promise<Entry> {
  const compressed: Buffer[] = [];
  const running: Promise<Buffer>[] = [];
  let crc = 0;
  let size = 0;
  for await (const piece of text) {
    const bytes = Buffer.from(piece);
    // The checksum covers the uncompressed bytes and is carried from piece to piece, so it must be
    // updated in reading order.
    crc = crc32(bytes, crc);
    size += bytes.length;
    requireSize(size);
    // Waits for the oldest piece, not the fastest, so results stay in reading order. With four
    // running, the fifth piece waits for the first, which also holds back the reading of the
    // source.
    if (running.length === MAX_RUNNING) compressed.push(...(await Promise.all(running.splice(0, 1))));
    // The sync flush ends the piece on a byte boundary without marking the end of the stream.
    running.push(deflate(bytes, { finishFlush: constants.Z_SYNC_FLUSH }));
  }
  // Compressing an empty text yields the final block that closes the joined stream; it also makes
  // a part without pieces valid.
  compressed.push(...(await Promise.all(running)), await deflate("", {}));
  return { name: Buffer.from(name, "ascii"), crc, size, compressed, compressedSize: sum(compressed), offset };
}

/** Packs texts into a ZIP file, in the given order. */
export async function createZip(parts: [name: string, text: Text][]): Promise<Buffer> {
  const content: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [name, text] of parts) {
    const entry = await compress(name, text, offset);
    const local = [localHeader(entry), entry.name, ...entry.compressed];
    content.push(...local);
    directory.push(directoryEntry(entry), entry.name);
    // Header, name and data together move the offset on, so it is where the next part starts and,
    // after the last one, where the directory starts.
    offset += sum(local);
    requireSize(offset);
  }
  return Buffer.concat([...content, ...directory, endRecord(parts.length, sum(directory), offset)]);
}
