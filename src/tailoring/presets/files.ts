/** The server holds the PDF of every preset. A copy that was downloaded once stays in the resumes folder. */
import type { KestrovaBridge } from "#bridge";
import { mapWithConcurrency } from "#lib/concurrency";
import type { PresetResume } from "#lib/records/profiles";
import { hasPresetServerCopy, presetNeedsDownload, safeFileStem } from "#lib/resume/presets";

const WARM_UP_CONCURRENCY = 4;

export interface PresetDocument {
  arrayBuffer: ArrayBuffer;
  mimeType: string;
  fileName: string;
}

interface PresetFile {
  profileId: string;
  preset: PresetResume;
}

export interface PresetFileAccess {
  bridge: Partial<KestrovaBridge>;
  download(
    profileId: string,
    presetId: string,
  ): Promise<{ arrayBuffer: ArrayBuffer; mimeType: string; fileName: string | undefined }>;
}

const isPathSegment = (id: string) => !/[/\\]/.test(id) && !["", ".", ".."].includes(id);

/** Ids and paths come from the server, and so from other people: none of them leads out of the folder. */
function pathsIn(folder: string, { profileId, preset }: PresetFile): { stored?: string; canonical?: string } {
  const stored = preset.filePath.trim();
  const steps = stored.slice(folder.length).split(/[/\\]/);
  const isInside = stored.startsWith(folder) && steps[0] === "" && !steps.includes("..");
  const name = `${preset.id}-${safeFileStem(preset.fileName, "preset")}.pdf`;
  return {
    ...(isInside && { stored }),
    ...([profileId, preset.id].every(isPathSegment) && {
      canonical: `${folder}/presets/${profileId}/${name}`,
    }),
  };
}

/** Where this device has the PDF, which is downloaded when it has none; null when it can't be kept here. */
async function resolvePresetFilePath(
  { bridge, download }: PresetFileAccess,
  file: PresetFile,
): Promise<string | null> {
  const { getResumesDir, fileExists, saveBlob } = bridge;
  if (!getResumesDir || !fileExists || !saveBlob) return null;
  try {
    const { stored, canonical } = pathsIn(await getResumesDir(), file);
    for (const path of [stored, canonical]) if (path && (await fileExists(path))) return path;
    if (!canonical || !hasPresetServerCopy(file.preset)) return null;
    const { arrayBuffer } = await download(file.profileId, file.preset.id);
    return (await saveBlob(arrayBuffer, canonical)).ok ? canonical : null;
  } catch {
    // The copy only saves time: whoever needs the PDF asks the server for it.
    return null;
  }
}

/** Null when neither this device nor the server gives the PDF. */
export async function readPresetPdf(
  access: PresetFileAccess,
  file: PresetFile,
): Promise<PresetDocument | null> {
  const { fileName, documentMimeType, id } = file.preset;
  const { readFile } = access.bridge;
  const path = await resolvePresetFilePath(access, file);
  if (path && readFile) {
    const { buffer } = new Uint8Array(await readFile(path));
    return { arrayBuffer: buffer, mimeType: documentMimeType || "application/pdf", fileName };
  }
  const sent = await access.download(file.profileId, id).catch(() => null);
  return sent && { ...sent, fileName: sent.fileName || fileName };
}

/** Fetches the PDFs ahead, so that previews find them on the disk. */
export async function warmPresetFileCache(
  access: PresetFileAccess,
  files: readonly PresetFile[],
): Promise<void> {
  const missing = files.filter(({ preset }) => presetNeedsDownload(preset));
  await mapWithConcurrency(missing, WARM_UP_CONCURRENCY, (file) => resolvePresetFilePath(access, file));
}
