import { computeAtsScore } from "#lib/ats/score";
import type { AtsBreakdown } from "#lib/records/ats";
import type { PresetResume } from "#lib/records/profiles";
import { resumeToPlainText } from "#lib/resume/content";
import { distinctTexts } from "#lib/values";

/** A preset for another kind of role is no match, however many keywords it shares with the posting. */
export const PRESET_MIN_ROLE_ALIGNMENT = 52;
const PRESET_ROLE_ALIGNMENT_SORT_GAP = 10;

export interface PresetMatch {
  preset: PresetResume;
  score: number;
  /** Missing where the preset could not be scored. */
  breakdown?: AtsBreakdown;
  roleAlignmentScore: number;
}

type Posting = [description: string, platform: string, options: { jobTitle?: string; currentYear: number }];

export function scorePreset(preset: PresetResume, ...[description, platform, options]: Posting): PresetMatch {
  try {
    const { tag, fileName, resumeJson } = preset;
    const breakdown = computeAtsScore(resumeToPlainText(resumeJson), description.trim(), platform, {
      ...options,
      resumeTitleHints: distinctTexts([tag, fileName, resumeJson.headline]),
    });
    const { overall: score, roleAlignmentScore = 0 } = breakdown;
    return { preset, score, breakdown, roleAlignmentScore };
  } catch {
    // One preset that can't be read must not hide the others.
    return { preset, score: 0, roleAlignmentScore: 0 };
  }
}

function compareMatches(a: PresetMatch, b: PresetMatch): number {
  const alignment = b.roleAlignmentScore - a.roleAlignmentScore;
  if (Math.abs(alignment) >= PRESET_ROLE_ALIGNMENT_SORT_GAP) return alignment;
  return (
    b.score - a.score ||
    alignment ||
    b.preset.uploadedAt - a.preset.uploadedAt ||
    a.preset.tag.localeCompare(b.preset.tag) ||
    a.preset.fileName.localeCompare(b.preset.fileName)
  );
}

/** By insertion: the comparison is not transitive, and the built-in sort promises nothing for such a one. */
export function sortPresetMatches(matches: readonly PresetMatch[]): PresetMatch[] {
  const sorted: PresetMatch[] = [];
  for (const match of matches) {
    sorted.splice(sorted.findLastIndex((other) => compareMatches(other, match) <= 0) + 1, 0, match);
  }
  return sorted;
}

/** The best first; without a description there is nothing to rank by. */
export function rankPresetResumes(presets: readonly PresetResume[], ...posting: Posting): PresetMatch[] {
  const [description] = posting;
  if (!description.trim()) return [];
  return sortPresetMatches(presets.map((preset) => scorePreset(preset, ...posting)));
}

export function bestPresetMatch(
  presets: readonly PresetResume[],
  ...posting: Posting
): PresetMatch | undefined {
  return rankPresetResumes(presets, ...posting)[0];
}

/** Whether the preset is good enough to stand in for a tailored resume. */
export function isPresetMatch(match: PresetMatch | undefined, threshold: number): boolean {
  return !!match && match.score >= threshold && match.roleAlignmentScore >= PRESET_MIN_ROLE_ALIGNMENT;
}
