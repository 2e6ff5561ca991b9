/*
 * Feeds generated bytes to validateBytes and compares the outcome with a table. WAV rows are
 * assembled from chunks, MP3 rows by joining parts that hold little more than a frame header and
 * zeros. A row without a message must pass; a row with one must throw an error containing that
 * text.
 */
import { expect, it } from "vitest";
import { MAX_BYTES, validateBytes } from "./sound-bytes";
import { wav, wavChunk, wavFormat } from "./test-sounds";

const INVALID = "WAV音频参数无效";
const data = wavChunk("data", Buffer.alloc(20));

it.each<[string, Buffer, string | undefined]>([
  ["a plain recording", wav(), undefined],
  ["32-bit float", wav(wavFormat({ tag: 3, bits: 32 }), data), undefined],
  ["its sound before the format", wav(data, wavFormat()), undefined],
  ["an odd chunk with its pad byte", wav(wavChunk("LIST", Buffer.from("abc")), wavFormat(), data), undefined],
  ["three channels", wav(wavFormat({ channels: 3 }), data), INVALID],
  ["a rate too low", wav(wavFormat({ rate: 7999 }), data), INVALID],
  ["a rate too high", wav(wavFormat({ rate: 192_001 }), data), INVALID],
  ["12 bits", wav(wavFormat({ bits: 12 }), data), INVALID],
  ["compressed sound", wav(wavFormat({ tag: 2 }), data), "请使用PCM格式WAV或MP3提示音"],
  ["no sound", wav(wavFormat(), wavChunk("data", Buffer.alloc(0)), wavChunk("LIST", Buffer.alloc(8))), "WAV文件缺少有效音频内容"],
  ["a cut end", Buffer.concat([wav(), Buffer.from("data\xff\x00\x00\x00", "latin1")]), "WAV文件不完整"],
  ["another content", Buffer.alloc(100), "WAV文件损坏或格式不受支持"],
])("judges a WAV file with %s", (_, bytes, problem) => {
  const check = () => validateBytes(bytes, "wav");
  if (problem) expect(check).toThrow(problem);
  else check();
});

/** MPEG-1 Layer III at 128 kbit/s and 44.1 kHz: 417 bytes. */
const FRAME = Buffer.alloc(417);
// Bit-rate index 9 and sampling index 0 give 144000 * 128 / 44100 = 417.96, cut to 417.
FRAME.writeUInt32BE(0xfffb9000);
/** MPEG-2.5 Layer III at 64 kbit/s and 8 kHz, padded: 577 bytes. */
const SLOW_FRAME = Buffer.alloc(577);
// Version bits of 0 quarter the sampling rate, so index 2 means 32000 / 4 = 8000 Hz; 72000 * 64 /
// 8000 is 576, plus the padding byte.
SLOW_FRAME.writeUInt32BE(0xffe38a00);
const layerTwo = Buffer.from(FRAME);
// 0xfd in place of 0xfb changes the layer bits from 1 to 2 and keeps the rest.
layerTwo.writeUInt8(0xfd, 1);
/**
 * The flags are 0, so no footer counts. The size has 7 bits in each byte: (0, 0, 1, 2) means 1 *
 * 128 + 2 = 130 bytes after the header.
 */
const tag = (...size: number[]) => Buffer.from([0x49, 0x44, 0x33, 4, 0, 0, ...size]);
const NO_FRAMES = "MP3文件缺少有效音频帧";

it.each<[string, Buffer[], string | undefined]>([
  ["two frames", [FRAME, FRAME], undefined],
  ["two frames of the slow kind", [SLOW_FRAME, SLOW_FRAME], undefined],
  ["a tag", [tag(0, 0, 1, 2), Buffer.alloc(130), FRAME, FRAME], undefined],
  ["a gap that is just allowed", [Buffer.alloc(4096), FRAME, FRAME], undefined],
  ["a longer gap", [Buffer.alloc(4097), FRAME, FRAME], NO_FRAMES],
  ["a single frame", [FRAME, Buffer.alloc(417)], NO_FRAMES],
  ["a cut second frame", [FRAME, FRAME.subarray(0, 416)], NO_FRAMES],
  ["Layer II", [layerTwo, layerTwo], NO_FRAMES],
  ["a damaged tag", [tag(0, 0, 0x80, 0), FRAME, FRAME], "MP3标签无效"],
])("judges an MP3 file with %s", (_, parts, problem) => {
  const check = () => validateBytes(Buffer.concat(parts), "mp3");
  if (problem) expect(check).toThrow(problem);
  else check();
});

it("refuses empty and huge files and other formats", () => {
  // The size is judged before the content, so zero-filled buffers reach this message.
  for (const size of [0, MAX_BYTES + 1]) expect(() => validateBytes(Buffer.alloc(size), "wav")).toThrow("不超过10 MiB");
  expect(() => validateBytes(wav(), "ogg")).toThrow("仅支持WAV和MP3提示音");
});
