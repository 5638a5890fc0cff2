import type { FastifyReply } from "fastify";
import { asRecord, asText } from "../../src/lib/values";
import { refuse } from "./refusals";
import type { StoredFile } from "./store";

const AVATAR_MAX_BYTES = 1024 * 1024;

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

/** A picture of a person or a group, as the window uploads it. */
export function readAvatar(upload: unknown): StoredFile {
  const bytes = Buffer.from(asText(asRecord(upload).dataBase64), "base64");
  if (bytes.length === 0) throw refuse(400, "Choose an avatar image.");
  if (bytes.length > AVATAR_MAX_BYTES) throw refuse(400, "Avatar must be smaller than 1 MB.");
  const type = fileTypeOf(bytes);
  if (!type?.startsWith("image/")) throw refuse(400, "Avatar must be a JPEG, PNG, WebP, or GIF image.");
  return { type, name: "avatar", bytes };
}

export function sendFile(reply: FastifyReply, file: StoredFile | undefined): FastifyReply {
  if (!file) throw refuse(404, "File not found.");
  const { type, name, bytes } = file;
  // A header holds no other letters; quotes and semicolons would end the name early.
  const safeName = name.replace(/[^\x20-\x7e\xa0-\xff]|[";\\]/g, "_");
  return reply
    .header("Content-Type", type)
    .header("Content-Disposition", `inline; filename="${safeName}"`)
    .header("Content-Security-Policy", "default-src 'none'; sandbox")
    .header("X-Content-Type-Options", "nosniff")
    .send(bytes);
}
