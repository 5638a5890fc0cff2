/** What becomes of a chip's resume when somebody saves who may have missed what others did with it. */
import type { Based, Unchecked } from "#lib/api/kinds";
import { type Lost, mergeEdits } from "#lib/mergeEdits";
import type { ApplicationResult } from "#lib/records/applications";
import { resumeHasContent } from "#lib/resume/content";
import { hasUsableResult, normalizeApplicationResult } from "#lib/resume/results";
import { asRecord, isSame, withoutMissing } from "#lib/values";
import { requireSeen } from "../../frame/edits";

/**
 * Lays what was sent over what the chip holds now. A resume, its kind, its document and its score are one thing, taken
 * together or not at all: only edits of the same resume are merged.
 */
export function settleResult(
  sent: ApplicationResult,
  present: ApplicationResult,
  { base, replace }: Unchecked<Based<unknown>>,
  document: "none" | "new" | "stored",
): ApplicationResult {
  const { result } = asRecord(base);
  // Some windows don't say which resume they knew.
  const known = normalizeApplicationResult(
    result && { generatedAt: present.generatedAt, ...asRecord(result) },
  );
  const isPresent = isSameResume(known, present);
  const seen = isPresent ? withText(known, present) : known;
  const { generatedAt, applicationQuestions } = seen;
  const given = { generatedAt, applicationQuestions, ...sent };
  const isEdit = document === "none" && given.generatedAt === generatedAt;
  const edited = isEdit ? withText(given, seen) : given;

  const lost: Lost[] = [];
  const answers = mergeEdits({ base: answersOf(seen), edited: answersOf(edited) }, answersOf(present), lost);
  const settleResume = (): ApplicationResult => {
    const theirs = withText(present, seen);
    const isChangedHere = !isEdit || !isSame(seen.resumeJson, edited.resumeJson);
    const isChangedThere = !isPresent || !isSame(seen.resumeJson, theirs.resumeJson);
    if (!isChangedHere) return isChangedThere ? present : { ...present, ...scoreOf(edited) };

    const isMerged = isEdit && isPresent;
    const mine = { ...edited, generatedAt: isMerged ? present.generatedAt : undefined };
    if (!isChangedThere) return mine;
    if (!isMerged) {
      // A request may come twice, and finds its own resume then. A scanned one has no text.
      if (document !== "stored" && !isSameResume(edited, present)) {
        lost.push({ field: "resumeJson", theirs: wordsOf(present), before: wordsOf(seen) });
      }
      return mine;
    }
    const textOf = ({ resumeJson }: ApplicationResult) => ({ resumeJson });
    const text = mergeEdits({ base: textOf(seen), edited: textOf(edited) }, textOf(theirs), lost);
    return { ...mine, ...text, atsScore: undefined, atsScoreBreakdown: undefined };
  };
  const resume = settleResume();
  requireSeen(lost, replace);
  return { ...resume, applied: answers.applied, applicationQuestions: answers.applicationQuestions };
}

/** The time at which the chip got it tells one resume from another. */
function isSameResume(seen: ApplicationResult, present: ApplicationResult): boolean {
  return (
    !hasUsableResult(present) ||
    seen.generatedAt === present.generatedAt ||
    // Whoever missed the answer to a save has never heard of that time.
    (resumeHasContent(seen) && isSame(seen.resumeJson, present.resumeJson))
  );
}

/** Lists bring results without their text, and of a document a window may know what the server has not read. */
const withText = (result: ApplicationResult, { resumeJson }: ApplicationResult) =>
  resumeHasContent(result) ? result : { ...result, resumeJson };

/** They stay with the chip, whatever resume it gets. */
const answersOf = ({ applied, applicationQuestions = [] }: ApplicationResult) => ({
  applied,
  applicationQuestions,
});

const scoreOf = ({ atsScore, atsScoreBreakdown }: ApplicationResult) =>
  withoutMissing({ atsScore, atsScoreBreakdown });

/** What a person knows a resume by. */
function wordsOf(result: ApplicationResult): object | null {
  const { generatedAt: id, documentFileName, resumeJson } = result;
  if (!hasUsableResult(result)) return null;
  return { id, ...(documentFileName ? { documentFileName } : resumeJson) };
}
