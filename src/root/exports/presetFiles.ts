import { nextExportFileTime } from "../../rendering/exportFiles";
import { outside } from "../outside";

/** Puts a preset's file where an export is expected. Answers whether the file is there. */
export async function copyPresetFileToExportPath(source: string, target: string): Promise<boolean> {
  const { fileExists, readFile, saveBlob } = outside.bridge;
  const [from, to] = [source.trim(), target.trim()];
  if (!from || !to || !fileExists || !readFile || !saveBlob) return false;
  try {
    if (await fileExists(to)) return true;
    if (from === to) return false;
    const modifiedTimeMs = nextExportFileTime(outside.now());
    return (await saveBlob(await readFile(from), to, { modifiedTimeMs })).ok;
  } catch {
    return false;
  }
}
