import { clamp, ownEntry } from "#lib/values";
import { type PreviewKind, UNKNOWN_FILE_TYPE } from "../../attachments/files";

export const ACCEPTED_FILES = ".pdf,image/*,text/plain,text/markdown";
export const UNREADABLE_FILE = "Could not read file.";
export const FIRST_PROGRESS = 12;
/** Long enough for the eye to see that a file is being read. */
export const SHORTEST_READ_MS = 450;

/** A file that waits in the composer. */
export interface PendingProjectAttachment {
  id: string;
  fileName: string;
  mimeType: string;
  /** Empty until it is read. */
  dataBase64: string;
  size: number;
  previewUrl?: string;
  status: "loading" | "ready" | "error";
  progress: number;
  error?: string;
}

export const isReadyAttachment = ({ status, dataBase64 }: PendingProjectAttachment) =>
  status === "ready" && dataBase64 !== "";

const isImageAttachment = (mimeType: string, fileName: string) =>
  /^image\//i.test(mimeType) || /\.(jpe?g|png|gif|webp|bmp|svg|hei[cf]|avif)$/i.test(fileName);

const isPdfAttachment = (mimeType: string, fileName: string) =>
  /^application\/(x-)?pdf$/i.test(mimeType) || /\.pdf$/i.test(fileName);

/** Undefined for a file that cannot be shown in its tile. */
export function inlinePreviewKind({
  mimeType,
  fileName,
}: {
  mimeType: string;
  fileName: string;
}): PreviewKind | undefined {
  if (isImageAttachment(mimeType, fileName)) return "image";
  return isPdfAttachment(mimeType, fileName) ? "pdf" : undefined;
}

export function revokeAttachmentPreviews(attachments: readonly { previewUrl?: string }[]): void {
  for (const { previewUrl } of attachments) if (previewUrl) URL.revokeObjectURL(previewUrl);
}

const TYPES_BY_ENDING = {
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  png: "image/png",
  gif: "image/gif",
  webp: "image/webp",
  heic: "image/heic",
  heif: "image/heif",
  pdf: "application/pdf",
  txt: "text/plain",
  md: "text/markdown",
};

export function guessAttachmentMimeType({ name, type }: Pick<File, "name" | "type">): string {
  const ending = /\.(\w+)$/.exec(name.toLowerCase())?.[1] ?? "";
  return type.trim().toLowerCase() || (ownEntry<string>(TYPES_BY_ENDING, ending) ?? UNKNOWN_FILE_TYPE);
}

/** A reader tells of its progress seldom or never, so a clock moves the figure in between. It never falls. */
export function readFileAsBase64WithProgress(file: File, report: (percent: number) => void): Promise<string> {
  let level = 0;
  const raise = (percent: number) => {
    if (percent <= level) return;
    level = percent;
    report(level);
  };
  raise(FIRST_PROGRESS);
  const [start, lengthMs] = [Date.now(), clamp(file.size / 5000, SHORTEST_READ_MS, 8000)];
  const track = setInterval(
    () => raise(Math.min(96, Math.round(FIRST_PROGRESS + ((Date.now() - start) / lengthMs) * 84))),
    36,
  );

  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onloadstart = () => raise(18);
    reader.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) raise(Math.min(99, Math.round((loaded / total) * 100)));
    };
    reader.onload = () => {
      const { result } = reader;
      if (typeof result !== "string") return reject(new Error(UNREADABLE_FILE));
      raise(100);
      resolve(result.slice(result.indexOf(",") + 1));
    };
    reader.onerror = () => reject(reader.error ?? new Error(UNREADABLE_FILE));
    reader.onabort = () => reject(new Error("File read cancelled."));
    reader.readAsDataURL(file);
  }).finally(() => clearInterval(track));
}
