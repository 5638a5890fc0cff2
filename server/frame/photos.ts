/** A telephone writes into a photo where it was taken, and often that is somebody's home. */
import { crc32 } from "node:zlib";
import { ownEntry } from "#lib/values";

/** How one kind of picture is put together. Its pieces are told apart by their first letters. */
interface Format {
  firstPiece: number;
  endOf(bytes: Buffer, at: number): number;
  /** The beginning of a piece, up to its Exif. */
  exif: RegExp;
  /** Further pieces that tell of the picture, and are none of it. */
  beside: RegExp;
  /** What follows this piece is no part of the picture: telephones put films there, and the same photo once more. */
  last?: RegExp;
  pieceWith(exif: Buffer): Buffer;
  /** Brings up to date what the beginning says of the rest. */
  settle?(picture: Buffer): void;
}

const FIRST_LETTERS = 40;
/** No camera writes nearly as many. What does is left as it is, so that it holds nobody up. */
const MOST_PIECES = 20_000;
const EXIF_MARK = Buffer.from("Exif\0\0");
const ORIENTATION = 0x0112;
const JPEG_SCAN = 0xda;
const JPEG_END = Buffer.of(0xff, 0xd9);
const WEBP_XMP_FLAG = 4;

/** Within the bytes; 0 beyond them, where a picture was cut short. */
function numberAt(bytes: Buffer, at: number, size: number, isLittle = false): number {
  if (at + size > bytes.length) return 0;
  return isLittle ? bytes.readUIntLE(at, size) : bytes.readUIntBE(at, size);
}

/** Where a JPEG's segment ends that begins here. */
export function segmentEnd(bytes: Buffer, at: number): number {
  const kind = bytes[at + 1]!;
  // Any number of these bytes may stand before a segment.
  if (bytes[at] !== 0xff || kind === 0xff) return at + 1;
  const isAlone = kind === 0x01 || (kind >= 0xd0 && kind <= 0xd7);
  return at + 2 + (isAlone ? 0 : numberAt(bytes, at + 2, 2));
}

const FORMATS: Record<string, Format> = {
  "image/jpeg": {
    firstPiece: 2,
    endOf(bytes, at) {
      if (bytes[at + 1] !== JPEG_SCAN) return segmentEnd(bytes, at);
      const end = bytes.indexOf(JPEG_END, at);
      return end < 0 ? bytes.length : end + JPEG_END.length;
    },
    exif: /^\xff\xe1..Exif\0\0/s,
    // Its size in print and its colours stay.
    beside: /^\xff[\xe0-\xef\xfe]..(?!JFIF\0|ICC_PROFILE\0|Adobe\0)/s,
    last: /^\xff\xda/,
    pieceWith: (exif) => Buffer.concat([Buffer.of(0xff, 0xe1, 0, exif.length + 8), EXIF_MARK, exif]),
  },
  "image/png": {
    firstPiece: 8,
    endOf: (bytes, at) => at + 12 + numberAt(bytes, at, 4),
    exif: /^.{4}eXIf(?:Exif\0\0)?/s,
    // No colon is in the names of what people write, nor of the drawings that some programs keep there to go on with.
    beside: /^.{4}(?:tEXt|zTXt|iTXt)(?:Raw profile type |[^\0]*:)/s,
    last: /^.{4}IEND/s,
    pieceWith(exif) {
      const piece = Buffer.concat([Buffer.alloc(4), Buffer.from("eXIf"), exif, Buffer.alloc(4)]);
      piece.writeUInt32BE(exif.length);
      piece.writeUInt32BE(crc32(piece.subarray(4, -4)), piece.length - 4);
      return piece;
    },
  },
  "image/webp": {
    firstPiece: 12,
    endOf: (bytes, at) => at + 8 + 2 * Math.ceil(numberAt(bytes, at + 4, 4, true) / 2),
    exif: /^EXIF.{4}(?:Exif\0\0)?/s,
    beside: /^(?!VP8|ALPH|ANIM|ANMF|ICCP)/,
    pieceWith: (exif) => Buffer.concat([Buffer.from("EXIF"), Buffer.of(exif.length, 0, 0, 0), exif]),
    settle(picture) {
      picture.writeUInt32LE(picture.length - 8, 4);
      const hasFlags = picture.toString("latin1", 12, 16) === "VP8X";
      if (hasFlags) picture[20]! &= ~WEBP_XMP_FLAG;
    },
  },
};

/** Which side of the picture is up, as a number from 1 to 8. */
function orientationIn(exif: Buffer): number {
  const read = (at: number, size: number) => numberAt(exif, at, size, exif[0] === 0x49);
  const list = read(4, 4);
  const end = Math.min(exif.length, list + 2 + 12 * read(list, 2));
  for (let entry = list + 2; entry < end; entry += 12) {
    if (read(entry, 2) === ORIENTATION) return read(entry + 8, 2);
  }
  return 1;
}

/** An Exif that says nothing else. Without it, photos taken with a telephone lie on their side. */
const exifWith = (orientation: number) =>
  Buffer.of(0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0);

/** The same picture, without what a camera or a program says beside it. Other files stay as they are. */
export function withoutPlace(type: string | undefined, bytes: Buffer): Buffer {
  const format = ownEntry(FORMATS, type ?? "");
  if (!format) return bytes;
  const kept = [bytes.subarray(0, format.firstPiece)];
  let at = format.firstPiece;
  for (let count = 0, isOver = false; at < bytes.length && !isOver; count++) {
    if (count === MOST_PIECES) return bytes;
    const end = format.endOf(bytes, at);
    const letters = bytes.toString("latin1", at, Math.min(end, at + FIRST_LETTERS));
    const exif = format.exif.exec(letters)?.[0];
    if (exif) kept.push(format.pieceWith(exifWith(orientationIn(bytes.subarray(at + exif.length, end)))));
    else if (!format.beside.test(letters)) kept.push(bytes.subarray(at, end));
    isOver = format.last?.test(letters) ?? false;
    at = end;
  }
  const length = kept.reduce((sum, piece) => sum + piece.length, 0);
  // It holds nothing else, as after the first time.
  if (length === bytes.length) return bytes;
  const picture = Buffer.concat(kept, length);
  format.settle?.(picture);
  return picture;
}
