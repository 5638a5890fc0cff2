import type { FastifyReply } from "fastify";
import { asRecord, asText, ownEntry } from "#lib/values";
import { streamOf } from "./entries";
import { segmentEnd, withoutPlace } from "./photos";
import { PIECE_MS } from "./pieces";
import { refuse } from "./refusals";
import type { OpenedFile, StoredFile } from "./store";

const AVATAR_MAX_BYTES = 1024 * 1024;
/** A window full of small pictures must not wait as long as one large file. */
const BYTES_IN_A_MS = 64 * 1024;
/** A telephone's photo has 12 million. Whoever shows a picture needs four bytes for each, however small its file is. */
const MOST_PIXELS = 25_000_000;

const SIGNATURES: [type: string, pattern: RegExp][] = [
  ["image/png", /^\x89PNG\r\n/],
  ["image/jpeg", /^\xff\xd8\xff/],
  ["image/gif", /^GIF8[79]a/],
  ["image/webp", /^RIFF.{4}WEBP/s],
  ["application/pdf", /^%PDF-/],
];

/** What the bytes are, whatever the sender called them. Undefined for what we do not tell apart. */
export function fileTypeOf(bytes: Buffer): string | undefined {
  const start = bytes.toString("latin1", 0, 16);
  return SIGNATURES.find(([, pattern]) => pattern.test(start))?.[0];
}

/** Where each kind of picture says how wide and how high it is; 0 where it doesn't. */
const PIXELS: Record<string, (bytes: Buffer) => number> = {
  "image/png": (bytes) => bytes.readUInt32BE(16) * bytes.readUInt32BE(20),
  "image/gif": (bytes) => {
    const numberAt = (at: number) => bytes.readUInt16LE(at);
    const tableAt = (at: number) => (bytes[at]! & 0x80 ? 3 * 2 ** ((bytes[at]! & 7) + 1) : 0);
    let [width, height] = [numberAt(6), numberAt(8)];
    let at = 13 + tableAt(10);
    // A frame may be larger than the picture says that it is, and whoever shows it makes room for both.
    while (bytes[at] === 0x2c || bytes[at] === 0x21) {
      if (bytes[at] === 0x2c) {
        width = Math.max(width, numberAt(at + 1) + numberAt(at + 5));
        height = Math.max(height, numberAt(at + 3) + numberAt(at + 7));
        at += 11 + tableAt(at + 9);
      } else at += 2;
      while (bytes[at]) at += 1 + bytes[at]!;
      at += 1;
    }
    return width * height;
  },
  "image/jpeg"(bytes) {
    for (let at = 2; bytes[at] === 0xff; at = segmentEnd(bytes, at)) {
      const segment = bytes[at + 1]!;
      // Three of the numbers for a frame's header mean tables.
      const isFrame = segment >= 0xc0 && segment <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(segment);
      if (isFrame) return bytes.readUInt16BE(at + 5) * bytes.readUInt16BE(at + 7);
    }
    return 0;
  },
  "image/webp"(bytes) {
    const kind = bytes.toString("latin1", 12, 16);
    if (kind === "VP8X") return (bytes.readUIntLE(24, 3) + 1) * (bytes.readUIntLE(27, 3) + 1);
    if (kind === "VP8 ") return (bytes.readUInt16LE(26) & 0x3fff) * (bytes.readUInt16LE(28) & 0x3fff);
    const sizes = bytes.readUInt32LE(21);
    return ((sizes & 0x3fff) + 1) * (((sizes >> 14) & 0x3fff) + 1);
  },
};

/** Whether a window can show the picture without running out of breath. */
export function isShowable({ type, bytes }: Pick<StoredFile, "type" | "bytes">): boolean {
  try {
    const pixels = ownEntry(PIXELS, type)?.(bytes) ?? 0;
    return pixels > 0 && pixels <= MOST_PIXELS;
  } catch {
    // It ends before it has said its size.
    return false;
  }
}

/** A picture of a person or a group, as the window uploads it. */
export function readAvatar(upload: unknown): StoredFile {
  const bytes = Buffer.from(asText(asRecord(upload).dataBase64), "base64");
  if (bytes.length === 0) throw refuse(400, "Choose an avatar image.");
  if (bytes.length > AVATAR_MAX_BYTES) throw refuse(400, "Avatar must be smaller than 1 MB.");
  const type = fileTypeOf(bytes);
  if (!type?.startsWith("image/")) throw refuse(400, "Avatar must be a JPEG, PNG, WebP, or GIF image.");
  if (!isShowable({ type, bytes })) throw refuse(400, "Avatar must have fewer than 25 million pixels.");
  return { type, name: "avatar", bytes: withoutPlace(type, bytes) };
}

/** Photos in data from before the first release lie there as they came. */
function cleaned(file: OpenedFile): OpenedFile {
  const mayBePhoto = file.isInOneRow && /^image|octet-stream/.test(file.type);
  if (!mayBePhoto) return file;
  const bytes = Buffer.concat([...file.pieces]);
  const photo = withoutPlace(fileTypeOf(bytes), bytes);
  return { ...file, size: photo.length, pieces: [photo] };
}

export function sendFile(reply: FastifyReply, file: OpenedFile | undefined): FastifyReply {
  if (!file) throw refuse(404, "File not found.");
  const { type, name, size, pieces } = cleaned(file);
  // A header holds no other letters; quotes and semicolons would end the name early.
  const safeName = name.replace(/[^\x20-\x7e\xa0-\xff]|[";\\]/g, "_");
  return reply
    .header("Content-Type", type)
    .header("Content-Length", size)
    .header("Content-Disposition", `inline; filename="${safeName}"`)
    .header("Content-Security-Policy", "default-src 'none'; sandbox")
    .header("X-Content-Type-Options", "nosniff")
    .send(streamOf(pieces, { size, pieceMs: Math.min(PIECE_MS, size / BYTES_IN_A_MS) }));
}
