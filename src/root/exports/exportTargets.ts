/** What a chip's file is called, and what it is made of. */

import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportFormat } from "#lib/records/renderConfig";
import { styleOverridesKey } from "#lib/resume/renderConfig";
import { isDocumentBackedResult, resolveResultFormat } from "#lib/resume/results";
import { encodeHiddenSectionsMask } from "#lib/resume/sections";
import { buildExportFileName, chipFileSuffix, lettersOf } from "../../rendering/exportFiles";
import { type ChipRef, keyOfChip } from "../../tailoring/generation/chips";
import type { ResumeStyleState } from "../../tailoring/style/styleInputs";

export interface ExportSource extends ChipRef {
  result: ApplicationResult;
  profile: Pick<ResumeProfile, "name" | "fullName">;
  /** The row's. */
  format: ExportFormat;
  style: ResumeStyleState;
}

export type ExportTarget = ReturnType<typeof resolveExportTarget>;

/** With `forcePdf`, the PDF of a chip whose own file may be a DOCX. */
export function resolveExportTarget(source: ExportSource, forcePdf = false) {
  const { result, profile } = source;
  const { selectedExportPreset: resolvedPreset, hiddenSections, styleOverrides } = source.style;
  const key = keyOfChip(source);
  const assetBacked = isDocumentBackedResult(result);
  const ownFormat = resolveResultFormat(result, source.format);
  const resolvedFormat = forcePdf ? "pdf" : ownFormat;
  const isChipFile = resolvedFormat === ownFormat;
  const base = profile.fullName || profile.name || "resume";

  const [mask, styleKey] = [encodeHiddenSectionsMask(hiddenSections), styleOverridesKey(styleOverrides)];
  const variant = isChipFile && !assetBacked ? [mask && `h${mask}`, styleKey && `y${styleKey}`] : [];
  const parts = [chipFileSuffix(key, result, resolvedPreset), ...variant];
  const nameWith = (more: string) =>
    buildExportFileName(base, resolvedFormat, [...parts, more].filter(Boolean).join("-"));

  return {
    key,
    assetBacked,
    isChipFile,
    resolvedFormat,
    resolvedPreset,
    base,
    hiddenSections,
    styleOverrides,
    /** The first that no other chip has: two profiles of one person, on one job, begin with the same. */
    fileNames: ["", lettersOf(source.profileId, 8), digestOf(key)].map(nameWith),
    /** Another one whenever the file would come out otherwise. */
    stamp: assetBacked
      ? `${result.documentAssetId ?? result.presetResumeId}`
      : digestOf([contentDigest(result), base, resolvedPreset, mask, styleKey].join("\n")),
  };
}

const contentDigests = new WeakMap<object, string>();

function contentDigest({ resumeJson }: ApplicationResult): string {
  const digest = contentDigests.get(resumeJson) ?? digestOf(JSON.stringify(resumeJson));
  contentDigests.set(resumeJson, digest);
  return digest;
}

/** Two runs of FNV-1a with different primes: enough to tell the versions of one resume apart. */
function digestOf(text: string): string {
  let [first, second] = [0x811c9dc5, 0x811c9dc5];
  for (let at = 0; at < text.length; at++) {
    first = Math.imul(first ^ text.charCodeAt(at), 0x01000193);
    second = Math.imul(second ^ text.charCodeAt(at), 0x5bd1e995);
  }
  return (first >>> 0).toString(36) + (second >>> 0).toString(36);
}
