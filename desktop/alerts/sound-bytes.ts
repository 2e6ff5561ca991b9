/**
 * Judges from the bytes alone whether a file can serve as a WAV or MP3 alert sound. validateBytes
 * checks the size, then the format name, then hands over to one of two parsers. The WAV parser
 * walks the chunks and needs both a usable format and some audio; the MP3 parser skips a leading
 * tag and looks for two frames in a row. Nothing is decoded, and the duration limit is only
 * declared here.
 */
export const MAX_BYTES = 10 * 1024 * 1024;
export const MAX_DURATION_MS = 30_000;
export const SOUND_FORMATS = ["wav", "mp3"] as const;
export type SoundFormat = (typeof SOUND_FORMATS)[number];

export const isSoundFormat = (value: unknown): value is SoundFormat => SOUND_FORMATS.includes(value as SoundFormat);

/** Throws, with a sentence for the member, unless the bytes are a sound that the alert can use. */
export function validateBytes(bytes: Buffer, format: string): void {
  assertSoundSize(bytes.length);
  if (!isSoundFormat(format)) throw new Error("仅支持WAV和MP3提示音");
  if (format === "wav") validateWav(bytes);
  else validateMp3(bytes);
}

export function assertSoundSize(size: number): void {
  if (size < 1 || size > MAX_BYTES) throw new Error("提示音文件必须大于0且不超过10 MiB");
}

const MAX_CHUNKS = 1000;

function validateWav(bytes: Buffer): void {
  const text = (at: number) => bytes.toString("latin1", at, at + 4);
  // 44 bytes are the least a file needs: 12 of RIFF header, 24 of format chunk and 8 of data
  // header. Bytes behind the declared end pass here, but the loop below walks them too.
  if (bytes.length < 44 || text(0) !== "RIFF" || text(8) !== "WAVE" || bytes.readUInt32LE(4) + 8 > bytes.length) {
    throw new Error("WAV文件损坏或格式不受支持");
  }
  let hasFormat = false;
  let hasAudio = false;
  for (let at = 12, chunks = 0; at + 8 <= bytes.length && chunks < MAX_CHUNKS; chunks += 1) {
    const id = text(at);
    const size = bytes.readUInt32LE(at + 4);
    const body = at + 8;
    if (body + size > bytes.length) throw new Error("WAV文件不完整");
    if (id === "fmt ") {
      validateWavFormat(bytes.subarray(body, body + size));
      hasFormat = true;
    }
    if (id === "data" && size > 0) hasAudio = true;
    // A body of odd size, such as 3 bytes, is followed by a pad byte that its size does not count.
    at = body + size + (size % 2);
  }
  if (!hasFormat || !hasAudio) throw new Error("WAV文件缺少有效音频内容");
}

const PCM = 1;
const IEEE_FLOAT = 3;

function validateWavFormat(chunk: Buffer): void {
  // The length comes first, since the reads up to offset 15 would throw a RangeError on a shorter
  // chunk.
  if (chunk.length < 16 || ![PCM, IEEE_FLOAT].includes(chunk.readUInt16LE(0))) throw new Error("请使用PCM格式WAV或MP3提示音");
  const channels = chunk.readUInt16LE(2);
  const samplingRate = chunk.readUInt32LE(4);
  const byteRate = chunk.readUInt32LE(8);
  const blockAlignment = chunk.readUInt16LE(12);
  const bits = chunk.readUInt16LE(14);
  // The derived fields must agree: stereo with 16 bits at 44100 Hz needs a block of 4 bytes and
  // 176400 bytes per second.
  const isValid =
    [1, 2].includes(channels) &&
    samplingRate >= 8000 &&
    samplingRate <= 192_000 &&
    [8, 16, 24, 32].includes(bits) &&
    blockAlignment === (channels * bits) / 8 &&
    byteRate === samplingRate * blockAlignment;
  if (!isValid) throw new Error("WAV音频参数无效");
}

/** How far behind the tag the first frame may begin. */
const MP3_SEARCH = 4096;

function validateMp3(bytes: Buffer): void {
  const start = endOfTag(bytes);
  // A whole header needs 4 bytes, hence the second bound. A tag that claims to reach past the end
  // leaves start above last, so the search ends in the error.
  const last = Math.min(start + MP3_SEARCH, bytes.length - 4);
  for (let at = start; at <= last; at += 1) {
    const next = at + frameLength(bytes, at);
    // One header may be chance, two in a row are not.
    if (next > at && frameLength(bytes, next) > 0 && next + frameLength(bytes, next) <= bytes.length) return;
  }
  throw new Error("MP3文件缺少有效音频帧");
}

function endOfTag(bytes: Buffer): number {
  if (bytes.toString("latin1", 0, 3) !== "ID3") return 0;
  const size = bytes.subarray(6, 10);
  if (size.length < 4 || size.some((byte) => byte > 127)) throw new Error("MP3标签无效");
  const hasFooter = (bytes.readUInt8(5) & 0x10) !== 0;
  // The stored size leaves out the 10-byte header and the equally long footer: 0, 0, 1, 2 gives
  // 130, so frames begin at 140, or at 150 with a footer.
  return 10 + size.reduce((sum, byte) => sum * 128 + byte, 0) + (hasFooter ? 10 : 0);
}

// Layer III, by bit-rate index, in kbit/s.
const MPEG1_BIT_RATES = [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320];
/**
 * Serves MPEG-2 and MPEG-2.5. Index 15 lies outside both tables and gives undefined, which
 * frameLength refuses like the 0 at index 0.
 */
const MPEG2_BIT_RATES = [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160];
const SAMPLING_RATES = [44_100, 48_000, 32_000];
const MPEG1 = 3;
const MPEG2 = 2;
const RESERVED_VERSION = 1;
const LAYER_III = 1;

/** 0 where no frame of a Layer III stream begins. */
function frameLength(bytes: Buffer, at: number): number {
  if (at + 4 > bytes.length) return 0;
  const header = bytes.readUInt32BE(at);
  const version = (header >>> 19) & 3;
  const layer = (header >>> 17) & 3;
  const bitRate = (version === MPEG1 ? MPEG1_BIT_RATES : MPEG2_BIT_RATES)[(header >>> 12) & 15];
  const samplingRate = SAMPLING_RATES[(header >>> 10) & 3];
  if (header >>> 21 !== 0x7ff || version === RESERVED_VERSION || layer !== LAYER_III || !bitRate || !samplingRate) return 0;
  const padding = (header >>> 9) & 1;
  if (version === MPEG1) return Math.floor((144_000 * bitRate) / samplingRate) + padding;
  return Math.floor((72_000 * bitRate) / (samplingRate / (version === MPEG2 ? 2 : 4))) + padding;
}
