import {
  heuristicInterviewNotes,
  type InterviewNotes,
  normalizeInterviewNotes,
  parseLooseJson,
  withInterviewerName,
} from "../../lib/assistant/notes";
import { QUESTION_TYPE } from "../../lib/assistant/questionTypes";
import { userFacingError } from "../../lib/backend/errors";
import { analyzeCopilotContext, isSyncBackendConfigured } from "../../lib/backend/requests/ai";
import { describeAiRetryError } from "../../lib/backend/retry";
import { languageLabel } from "../../lib/interviews/catalog";
import type { ContextAnalysisRequest } from "../../lib/records/assistant";
import { patchStore } from "../../lib/store";
import { asText, firstText } from "../../lib/values";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/state";
import { formatTranscript, latestFinalInterviewerText, latestInterviewerLineText } from "./conversation";

const TRANSCRIPT_LINES = 12;
const KNOWN_NAME =
  "Known interviewer name from earlier in this session (update interviewerName in JSON if transcript shows a different confirmed name): ";

/** Null while the interviewer has said nothing. */
function buildNotesRequest({ state, names }: CopilotContext): ContextAnalysisRequest | null {
  const { lastMessageDraft, interviewNotes, questionType } = state.assist.get();
  const { manualExtraContext, assistLanguage } = state.form.get();
  const { captionLines } = state.captions.get();
  const latestOf = isCapturingSession(state.session.get())
    ? latestFinalInterviewerText
    : latestInterviewerLineText;
  const latest = firstText(lastMessageDraft, latestOf(captionLines));
  if (!latest) return null;

  const { candidateDisplayName: candidate, interviewerDisplayName: interviewer } = names.get();
  const knownName = interviewNotes?.interviewerName;
  return {
    conversationTranscript:
      formatTranscript(captionLines, TRANSCRIPT_LINES, { candidate, interviewer }) ||
      `${interviewer}: ${latest}`,
    latestInterviewerMessage: latest,
    questionTypePreference: questionType === QUESTION_TYPE.explanation ? QUESTION_TYPE.auto : questionType,
    candidateContext: [manualExtraContext.trim(), knownName && KNOWN_NAME + knownName]
      .filter(Boolean)
      .join("\n\n"),
    assistLanguage: languageLabel(assistLanguage),
  };
}

/** Keeps notes on the conversation. However often it is asked during a refresh, one more follows. */
export function createNotes(context: CopilotContext<"assist">) {
  const { setStatus, syncTarget } = context;
  const store = context.state.assist;
  let conversationId: string | undefined;
  let running: AbortController | null = null;
  let isQueued = false;

  function keep(notes: InterviewNotes): void {
    patchStore(store, { interviewNotes: withInterviewerName(store.get().interviewNotes, notes) });
  }

  async function analyze(request: ContextAnalysisRequest, signal: AbortSignal): Promise<void> {
    const { conversationTranscript: transcript, latestInterviewerMessage: latest } = request;
    try {
      const answer = await analyzeCopilotContext({ ...request, conversationId }, syncTarget(), {
        signal,
        onRetry: (error) => setStatus(describeAiRetryError(error).message),
      });
      signal.throwIfAborted();
      conversationId = firstText(answer?.conversationId) || conversationId;
      keep(normalizeInterviewNotes(parseLooseJson(asText(answer?.reply)), transcript, latest));
      setStatus(
        store.get().autoNotesEnabled
          ? "Notes updated automatically."
          : "Notes updated. Press Shift again any time to refresh them.",
      );
    } catch (error) {
      if (signal.aborted) return;
      keep(heuristicInterviewNotes(transcript, latest));
      setStatus(userFacingError(error) ?? "");
    }
  }

  async function refreshInterviewNotes(): Promise<void> {
    if (!isSyncBackendConfigured(syncTarget()))
      return setStatus("Sync backend is not configured for interview notes.");
    const request = buildNotesRequest(context);
    if (!request) return setStatus("There is not enough interview context for notes yet.");
    if (running) {
      isQueued = true;
      return setStatus(
        "Notes refresh queued - will run again with the latest transcript when the current update finishes.",
      );
    }

    const run = new AbortController();
    const signal = AbortSignal.any([run.signal, context.interviewSignal()]);
    running = run;
    patchStore(store, { isContextAnalyzing: true });
    setStatus("Updating interview notes...");
    await analyze(request, signal);
    if (running !== run) return;
    const runsAgain = isQueued && !signal.aborted;
    settle();
    if (runsAgain) await refreshInterviewNotes();
  }

  function settle(): void {
    running = null;
    isQueued = false;
    patchStore(store, { isContextAnalyzing: false });
  }

  return {
    refreshInterviewNotes,
    /** Also drops the notes that are on their way. */
    clearNotes(): void {
      running?.abort();
      settle();
      patchStore(store, { interviewNotes: null });
    },
    resetContextConversation(): void {
      // Only a courtesy to the main process: the conversation ends by our forgetting its id.
      if (conversationId)
        context.bridge.copilotResetContextConversation?.({ conversationId }).catch(() => {});
      conversationId = undefined;
    },
  };
}
