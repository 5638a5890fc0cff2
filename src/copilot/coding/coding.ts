import {
  extractCodeOrDesignText,
  extractCodingResult,
  holdsNamedCode,
  parseFollowUpDiff,
} from "#client/coding/extraction";
import { applyCodingResultToSession } from "#lib/coding/apply";
import { normalizeCodingScope, replyHasCodingContent } from "#lib/coding/scope";
import { findCodingFile, listAllCodingFiles } from "#lib/coding/session";
import { randomSuffix } from "#lib/ids";
import type { ReplyAnalysisWire } from "#lib/records/assistant";
import { patchStore, type Store } from "#lib/store";
import { type CodingState, initialCoding } from "./codingState";

/** What a reply brought: files, code that names no file, only the word that there is some, or nothing. */
export type CodingOutcome = "files" | "text" | "announced" | "none";

export type Coding = ReturnType<typeof createCoding>;

/** The solutions of this interview, and which of their files is shown. */
export function createCoding(store: Store<CodingState>) {
  function takeReply(analysis: Partial<ReplyAnalysisWire>, answer: string, question: string): CodingOutcome {
    const { liveCodingSession, activeCodingFilePath, focusFollowUpCommitId } = store.get();
    const reply = { ...analysis, reply_message: analysis.reply_message ?? answer };
    if (analysis.coding_session_scope === "none" && !holdsNamedCode(reply)) return "none";
    const extracted = extractCodingResult(reply);
    const { codingFiles } = extracted;
    const artifactText = extracted.artifactText || extractCodeOrDesignText(answer);
    const followUpDiff = parseFollowUpDiff(analysis.coding_follow_up_diff);
    const scope = normalizeCodingScope(analysis.coding_session_scope, {
      hasCodingFiles: codingFiles.length > 0,
      hasFollowUpDiff: followUpDiff !== null,
      hasActiveSolutions: liveCodingSession.solutions.length > 0,
    });
    const content = { coding_session_scope: scope, coding_files: codingFiles, coding_artifact: artifactText };
    if (!replyHasCodingContent(content)) return "none";
    patchStore(store, { codingPaneUnread: true });
    if (!artifactText) return "announced";

    const { session, activeFilePath, latestFollowUpCommitId, previewMarkdown } = applyCodingResultToSession(
      liveCodingSession,
      {
        codingFiles,
        artifactText,
        question,
        codingSessionScope: scope,
        previousActiveFilePath: activeCodingFilePath,
        followUpDiff,
      },
      { now: Date.now(), random: randomSuffix(5) },
    );
    const isNewSolution = session.solutions.length > liveCodingSession.solutions.length;
    const shown = listAllCodingFiles(session).find(({ path }) => path === activeFilePath);
    patchStore(store, {
      liveCodingSession: session,
      activeCodingFilePath: activeFilePath,
      focusFollowUpCommitId: latestFollowUpCommitId ?? (isNewSolution ? null : focusFollowUpCommitId),
      liveCodeDraft: shown?.content ?? previewMarkdown,
    });
    return codingFiles.length > 0 ? "files" : "text";
  }

  return {
    takeReply,
    setCodingPaneOpen(codingPaneOpen: boolean): void {
      patchStore(store, { codingPaneOpen, ...(codingPaneOpen && { codingPaneUnread: false }) });
    },
    selectCodingFile(path: string | null): void {
      const file = findCodingFile(store.get().liveCodingSession, path);
      patchStore(store, { activeCodingFilePath: path, ...(file && { liveCodeDraft: file.content }) });
    },
    selectSolution(activeSolutionId: string): void {
      const { liveCodingSession } = store.get();
      if (liveCodingSession.activeSolutionId === activeSolutionId) return;
      patchStore(store, { liveCodingSession: { ...liveCodingSession, activeSolutionId } });
    },
    clearFocusedCommit: () => patchStore(store, { focusFollowUpCommitId: null }),
    reset: () => store.set(initialCoding),
  };
}
