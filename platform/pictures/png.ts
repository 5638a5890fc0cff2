/*
 * Turns PNG files into plain RGBA pixels and back, with zlib for compression and checksums.
 * Reading walks the chunks, joins and inflates the IDAT data, undoes the filter of each row with
 * the help of the row above, and widens each pixel to four bytes. Writing knows one form,
 * eight-bit RGBA without filters, which the reader takes back. Checksums are written but not
 * compared on reading.
 */
import { crc32, deflateSync, inflateSync } from "node:zlib";

/** Pixels in rows from the top, four bytes each: red, green, blue and opacity. */
export interface Bitmap {
  width: number;
  height: number;
  pixels: Uint8Array;
}

const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
/** Bytes of a pixel by the file's colour type; palettes and sixteen-bit colours are not read. */
const channelsOf: Record<number, number> = { 0: 1, 2: 3, 4: 2, 6: 4 };

function* chunksOf(file: Buffer): Generator<[type: string, data: Buffer]> {
  // A chunk is a length, a type, the data and a checksum, four bytes apiece but for the data. The
  // length counts the data alone, hence the 12: a chunk at 8 with 13 bytes of data puts the next
  // one at 33.
  for (let at = signature.length; at + 8 <= file.length; ) {
    const size = file.readUInt32BE(at);
    yield [file.toString("latin1", at + 4, at + 8), file.subarray(at + 8, at + 8 + size)];
    at += size + 12;
  }
}

/** The neighbour that predicts a byte best, by the rule of the format. */
function paeth(left: number, above: number, corner: number): number {
  // With left 10, above 20 and corner 12 the estimate is 18, the distances are 8, 2 and 6, and
  // above wins. On a tie left goes before above and above before corner, as the format demands.
  const estimate = left + above - corner;
  const [toLeft, toAbove, toCorner] = [left, above, corner].map((value) => Math.abs(estimate - value));
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

/** The pixels of a PNG file, or null when it is none or of a rare kind. */
export function decodePng(bytes: Uint8Array): Bitmap | null {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (!file.subarray(0, 8).equals(signature)) return null;
  const chunks = [...chunksOf(file)];
  const header = chunks[0][1];
  const [width, height] = [header.readUInt32BE(0), header.readUInt32BE(4)];
  const channels = channelsOf[header[9]];
  if (header[8] !== 8 || !channels || header[12] !== 0) return null;

  const raw = inflateSync(Buffer.concat(chunks.filter(([type]) => type === "IDAT").map(([, data]) => data)));
  const stride = width * channels;
  const pixels = new Uint8Array(width * height * 4);
  // The first row has none above it; the format counts the missing one as zeros.
  let above = new Uint8Array(stride);
  for (let y = 0; y < height; y++) {
    const filter = raw[y * (stride + 1)];
    const row = Uint8Array.from(raw.subarray(y * (stride + 1) + 1, (y + 1) * (stride + 1)));
    if (filter > 0) {
      for (let x = 0; x < stride; x++) {
        const left = x < channels ? 0 : row[x - channels];
        const corner = x < channels ? 0 : above[x - channels];
        // Sums wrap at 256 because the row holds bytes, as the format needs: 200 + 100 gives 44.
        if (filter === 1) row[x] += left;
        else if (filter === 2) row[x] += above[x];
        else if (filter === 3) row[x] += (left + above[x]) >> 1;
        else row[x] += paeth(left, above[x], corner);
      }
    }
    for (let x = 0; x < width; x++) {
      const from = x * channels;
      const to = (y * width + x) * 4;
      const isGrey = channels < 3;
      pixels[to] = row[from];
      pixels[to + 1] = row[isGrey ? from : from + 1];
      pixels[to + 2] = row[isGrey ? from : from + 2];
      // An even number of channels means that the last one is opacity.
      pixels[to + 3] = channels % 2 === 0 ? row[from + channels - 1] : 255;
    }
    above = row;
  }
  return { width, height, pixels };
}

function chunk(type: string, data: Uint8Array): Buffer {
  const named = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const whole = Buffer.alloc(named.length + 8);
  whole.writeUInt32BE(data.length);
  named.copy(whole, 4);
  whole.writeUInt32BE(crc32(named), named.length + 4);
  return whole;
}

export function encodePng({ width, height, pixels }: Bitmap): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width);
  header.writeUInt32BE(height, 4);
  header.set([8, 6], 8);
  // Zeroed memory leaves the first byte of each row at 0, the filter that changes nothing.
  const rows = Buffer.alloc(height * (width * 4 + 1));
  for (let y = 0; y < height; y++) {
    rows.set(pixels.subarray(y * width * 4, (y + 1) * width * 4), y * (width * 4 + 1) + 1);
  }
  return Buffer.concat([
    signature,
    chunk("IHDR", header),
    chunk("IDAT", deflateSync(rows, { level: 1 })),
    chunk("IEND", new Uint8Array()),
  ]);
}
