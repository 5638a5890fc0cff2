import { questionTypeLabel } from "#lib/assistant/questionTypes";
import { applyCodingResultToSession } from "#lib/coding/apply";
import type { CodingFile, CodingSession, CodingSolution } from "#lib/coding/codingRecords";
import { joinFolderPath } from "#lib/coding/paths";
import { resolveCodingScope } from "#lib/coding/scope";
import { activeCodingSolution, emptyCodingSession } from "#lib/coding/session";
import { createId } from "#lib/ids";
import type { ReplyAnalysisWire } from "#lib/records/assistant";
import { asList, asRecord } from "#lib/values";
import type { Reply } from "../../ai/assistant/reply";
import { unifiedDiff } from "./unifiedDiff";

/** The person may have gone back to an earlier solution, and a window that was started anew has none. */
export function sessionAsShown(kept: CodingSession, summaries: unknown): CodingSession {
  const shown = asList(summaries).map(asRecord);
  if (shown.length === 0) return emptyCodingSession();
  const anchor = shown.find(({ isActive }) => isActive)?.questionAnchor;
  const chosen = kept.solutions.findLast(({ questionAnchor }) => questionAnchor === anchor);
  return chosen ? { ...kept, activeSolutionId: chosen.id } : kept;
}

/** Worked out from the files themselves: a diff that a model writes need not fit them. */
function changesTo(solution: CodingSolution, files: readonly CodingFile[]) {
  return files
    .map(({ path, language, content }) => {
      const key = joinFolderPath(solution.folderName, path).toLowerCase();
      const before = solution.files.find((file) => file.path.toLowerCase() === key)?.content ?? "";
      return { path, language, before, after: content, unified_diff: unifiedDiff(before, content) };
    })
    .filter(({ before, after }) => before !== after);
}

/** The reply as the window reads it, and the solutions as the window will have them after it. */
export function analysisOf(reply: Reply, session: CodingSession, now: number) {
  const { question, codingFiles } = reply;
  const scope =
    codingFiles.length > 0
      ? resolveCodingScope(reply.codingScope, session, question, codingFiles, null)
      : "none";
  const continued = scope === "follow_up" ? activeCodingSolution(session) : null;
  const changes = continued ? changesTo(continued, codingFiles) : [];

  const analysis: ReplyAnalysisWire = {
    question_message: question,
    question,
    explanation_message: reply.explanation,
    question_type: reply.questionType,
    question_type_text: questionTypeLabel(reply.questionType).toLowerCase(),
    reply_keywords: reply.keywords,
    alternative_question: reply.alternativeQuestion,
    alternative_reply: reply.alternativeAnswer,
    reply_message: reply.answer,
    coding_files: codingFiles,
    coding_artifact: "",
    coding_session_scope: scope,
    coding_follow_up_diff:
      changes.length > 0 ? { commit_message: reply.commitMessage, files: changes } : null,
  };
  const { session: coding } = applyCodingResultToSession(
    session,
    {
      codingFiles,
      artifactText: "",
      question,
      codingSessionScope: scope,
      previousActiveFilePath: null,
      followUpDiff: null,
    },
    { now, random: createId() },
  );
  return { analysis, coding };
}
