/** Files that people choose, paste and drop, and those that they take out of the chat. */
import { saveToDownloads } from "#client/saveToDownloads";
import { ownEntry } from "#lib/values";

export const UNKNOWN_FILE_TYPE = "application/octet-stream";

export function formatFileSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return "";
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 ** 2 ? `${Math.round(bytes / 1024)} KB` : `${(bytes / 1024 ** 2).toFixed(1)} MB`;
}

const EXTENSIONS = {
  "image/png": "png",
  "image/jpeg": "jpg",
  "image/gif": "gif",
  "image/webp": "webp",
  "application/pdf": "pdf",
  "text/plain": "txt",
  "text/markdown": "md",
};

const extensionForMimeType = (type: string) => ownEntry<string>(EXTENSIONS, type) ?? "bin";

/** What the clipboard calls everything. */
const GENERIC_NAMES = ["", "image.png", "image.jpeg", "blob", "file"];

export function namePastedFile(file: File, position = 0): File {
  if (!GENERIC_NAMES.includes(file.name.trim().toLowerCase())) return file;
  const name = `pasted-${Date.now()}${position > 0 ? `-${position + 1}` : ""}.${extensionForMimeType(file.type)}`;
  return new File([file], name, { type: file.type || UNKNOWN_FILE_TYPE });
}

export function filesFromDataTransfer(data: DataTransfer | null): File[] {
  if (!data) return [];
  const fromItems = () => [...data.items].flatMap((item) => (item.kind === "file" && item.getAsFile()) || []);
  return (data.files.length > 0 ? [...data.files] : fromItems()).map(namePastedFile);
}

export type PreviewKind = "image" | "pdf";

/** Undefined for a file that can only be downloaded. */
export function previewKindOf({
  mimeType,
  fileName,
}: {
  mimeType: string;
  fileName: string;
}): PreviewKind | undefined {
  if (mimeType.startsWith("image/")) return "image";
  return mimeType === "application/pdf" || /\.pdf$/i.test(fileName) ? "pdf" : undefined;
}

/**
 * The address to show a file by; whoever asks for it revokes it. A frame runs what it is given by its type, so what is
 * called a PDF gets that type: a web page under such a name stays a broken document.
 */
export function createPreviewUrl(file: Blob, kind: PreviewKind): string {
  return URL.createObjectURL(kind === "pdf" ? new Blob([file], { type: "application/pdf" }) : file);
}

/** Without a type of its own the file keeps the ending of its name. */
export const saveAttachment = (file: Blob, fileName: string) =>
  saveToDownloads(new Blob([file], { type: UNKNOWN_FILE_TYPE }), fileName);
