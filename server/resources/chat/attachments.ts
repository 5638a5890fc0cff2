import { isUtf8 } from "node:buffer";
import { CHAT_ATTACHMENT_MAX_BYTES, CHAT_MAX_ATTACHMENTS, type ChatAttachment } from "#lib/records/chat";
import { asList, asRecord, asText, trimmedText } from "#lib/values";
import { fileTypeOf, isShowable } from "../../frame/files";
import { withoutPlace } from "../../frame/photos";
import { refuse } from "../../frame/refusals";
import type { Files, StoredFile } from "../../frame/store";
import type { StoredMessage } from "./chatTables";

const LONGEST_NAME = 200;
const UNKNOWN_TYPE = "application/octet-stream";

/** How a text may be written down, the more telling first. The last holds for any bytes without control characters. */
const ENCODINGS: [name: string, isIt: (bytes: Buffer) => boolean][] = [
  ["utf-16le", (bytes) => bytes[0] === 0xff && bytes[1] === 0xfe],
  ["utf-16be", (bytes) => bytes[0] === 0xfe && bytes[1] === 0xff],
  ["utf-8", (bytes) => isUtf8(bytes) && !bytes.includes(0)],
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what tells a text from other files
  ["windows-1252", (bytes) => !/[\x00-\x08\x0e-\x1a\x1c-\x1f\x7f]/.test(bytes.toString("latin1"))],
];

/** The text in so many of its first bytes; "" for what is none. */
export function plainTextOf(bytes: Buffer, most: number): string {
  const encoding = ENCODINGS.find(([, isIt]) => isIt(bytes));
  return encoding ? new TextDecoder(encoding[0]).decode(bytes.subarray(0, most)) : "";
}

/** A web page or a drawing with scripts is plain text here, whatever the sender called it. */
function typeOf(bytes: Buffer): string {
  const isText = () => ENCODINGS.some(([, isIt]) => isIt(bytes));
  const type = fileTypeOf(bytes) ?? (isText() ? "text/plain" : UNKNOWN_TYPE);
  // Windows draw each picture at once, and offer the others as files.
  return type.startsWith("image/") && !isShowable({ type, bytes }) ? UNKNOWN_TYPE : type;
}

export function readUpload({ fileName, dataBase64 }: Record<string, unknown>): StoredFile {
  // The end of a name says what kind of file it is.
  const name =
    trimmedText(fileName)
      .replace(/[/\\\p{Cc}\p{Bidi_Control}]/gu, "_")
      .slice(-LONGEST_NAME) || "file";
  const bytes = Buffer.from(asText(dataBase64), "base64");
  if (bytes.length === 0) throw refuse(400, `"${name}" is empty.`);
  return { name, bytes: withoutPlace(fileTypeOf(bytes), bytes), type: typeOf(bytes) };
}

/** The files that come with a message. */
export function readAttachments(uploads: unknown): StoredFile[] {
  const list = asList(uploads).map(asRecord);
  if (list.length > CHAT_MAX_ATTACHMENTS) {
    throw refuse(400, `A message takes at most ${CHAT_MAX_ATTACHMENTS} files.`);
  }
  return list.map((upload) => {
    const file = readUpload(upload);
    if (file.bytes.length > CHAT_ATTACHMENT_MAX_BYTES)
      throw refuse(413, `"${file.name}" exceeds the upload limit.`);
    return file;
  });
}

export const attachmentFileId = (assetId: string) => `chat:${assetId}`;
/** An asset's id names its message, whose channel says who may have it. */
export const messageIdOf = (assetId: string) => assetId.replace(/_.*$/s, "");

export function keepAttachments(files: Files, messageId: string, uploads: StoredFile[]): ChatAttachment[] {
  return uploads.map((file, index) => {
    const assetId = `${messageId}_${index}`;
    files.put(attachmentFileId(assetId), file);
    return { id: assetId, assetId, fileName: file.name, mimeType: file.type, byteSize: file.bytes.length };
  });
}

export function removeAttachments(files: Files, { attachments }: StoredMessage): void {
  for (const { assetId } of attachments) files.remove(attachmentFileId(assetId));
}
