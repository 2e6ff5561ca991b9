// Small WAV files for the tests.

export function wavChunk(id: string, body: Buffer): Buffer {
  const header = Buffer.alloc(8);
  header.write(id, "latin1");
  // The size leaves out the pad byte that follows an odd body.
  header.writeUInt32LE(body.length, 4);
  return Buffer.concat([header, body, Buffer.alloc(body.length % 2)]);
}

export function wavFormat({ tag = 1, channels = 1, rate = 8000, bits = 16 } = {}): Buffer {
  const body = Buffer.alloc(16);
  // Follows the other fields, so that a test changing only the channels or the rate breaks just
  // that one rule; 12 bits round down to 1 byte.
  const alignment = Math.floor((channels * bits) / 8);
  body.writeUInt16LE(tag, 0);
  body.writeUInt16LE(channels, 2);
  body.writeUInt32LE(rate, 4);
  body.writeUInt32LE(rate * alignment, 8);
  body.writeUInt16LE(alignment, 12);
  body.writeUInt16LE(bits, 14);
  return wavChunk("fmt ", body);
}

export function wav(...chunks: Buffer[]): Buffer {
  const content = Buffer.concat([Buffer.from("WAVE"), ...(chunks.length ? chunks : [wavFormat(), wavChunk("data", Buffer.alloc(20))])]);
  // The whole file is itself one chunk, whose size is the file length less 8.
  return wavChunk("RIFF", content);
}
