import { createId } from "#lib/ids";
import { asText, firstText } from "#lib/values";
import { fileTypeOf } from "../frame/files";
import { refuse } from "../frame/refusals";
import type { Files, OpenedFile, StoredFile } from "../frame/store";

/** PDFs of presets and applications, each under an id of its own that only the server gives. */
const fileId = (assetId: string) => `document:${assetId}`;

export function readDocument({ fileName, base64 }: Record<string, unknown>): StoredFile {
  const bytes = Buffer.from(asText(base64), "base64");
  const type = fileTypeOf(bytes);
  if (type !== "application/pdf") throw refuse(400, "Only PDF files are supported.");
  return { type, name: firstText(fileName, "resume.pdf").slice(0, 200), bytes };
}

export function findDocument(files: Files, assetId: string | undefined): StoredFile | undefined {
  return assetId ? files.find(fileId(assetId)) : undefined;
}

/** To be sent. */
export function openDocument(files: Files, assetId: string | undefined): OpenedFile | undefined {
  return assetId ? files.open(fileId(assetId)) : undefined;
}

export function addDocument(files: Files, document: StoredFile): string {
  const assetId = createId();
  files.put(fileId(assetId), document);
  return assetId;
}

export function removeDocument(files: Files, assetId: string | undefined): void {
  if (assetId) files.remove(fileId(assetId));
}
