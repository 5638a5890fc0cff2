import { analyzeCopilotContext, isSyncBackendConfigured } from "#client/backend/askAi";
import { describeAiRetryError } from "#client/backend/retry";
import {
  heuristicInterviewNotes,
  normalizeInterviewNotes,
  parseLooseJson,
  withInterviewerName,
} from "#lib/assistant/notes";
import { QUESTION_TYPE } from "#lib/assistant/questionTypes";
import { userFacingError } from "#lib/backend/errors";
import { languageLabel } from "#lib/interviews/catalog";
import type { AnalyzeContextRequest } from "#lib/records/assistant";
import { patchStore } from "#lib/store";
import { asText, firstText } from "#lib/values";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/sessionState";
import { formatTranscript, latestFinalInterviewerText, latestInterviewerLineText } from "./conversation";

const TRANSCRIPT_LINES = 12;
const KNOWN_NAME =
  "Known interviewer name from earlier in this session (update interviewerName in JSON if transcript shows a different confirmed name): ";

/** Says how a refresh is getting on. Its failures are always said. */
type Tell = (status: string) => void;

/** For notes that nobody asked for: with every turn they would wipe out what the header and the overlay have to say. */
const quietly: Tell = () => {};

/** Null while the interviewer has said nothing. */
function buildNotesRequest({ state, names, activeInterview }: CopilotContext): AnalyzeContextRequest | null {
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
    interviewId: firstText(activeInterview.get()?.id) || undefined,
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
  /** The refresh that is to follow the running one. */
  let queued: Tell | null = null;
  /** Why the last ones failed, which the header says until there is other news. */
  let failure: string | undefined;

  /** Null when they are no longer wanted. Where the server fails, they are guessed. */
  async function analyze(request: AnalyzeContextRequest, signal: AbortSignal, tell: Tell) {
    const { conversationTranscript: transcript, latestInterviewerMessage: latest } = request;
    try {
      const answer = await analyzeCopilotContext({ ...request, conversationId }, syncTarget(), {
        signal,
        onRetry: (_failedAttempts, error) => tell(describeAiRetryError(error).message),
      });
      signal.throwIfAborted();
      conversationId = firstText(answer?.conversationId) || conversationId;
      const isFailureShown = context.state.session.get().status === failure;
      (isFailureShown ? setStatus : tell)(
        store.get().autoNotesEnabled
          ? "Notes updated automatically."
          : "Notes updated. Press {noteTake} any time to refresh them.",
      );
      return normalizeInterviewNotes(parseLooseJson(asText(answer?.reply)), transcript, latest);
    } catch (error) {
      if (signal.aborted) return null;
      failure = userFacingError(error) ?? "";
      setStatus(failure);
      return heuristicInterviewNotes(transcript, latest);
    }
  }

  async function refresh(tell: Tell): Promise<void> {
    if (!isSyncBackendConfigured(syncTarget()))
      return setStatus("Sync backend is not configured for interview notes.");
    const request = buildNotesRequest(context);
    if (!request) return tell("There is not enough interview context for notes yet.");
    if (running) {
      // Whoever was told of the wait is told of its end.
      if (queued !== setStatus) queued = tell;
      return tell(
        "Notes refresh queued - will run again with the latest transcript when the current update finishes.",
      );
    }

    const run = new AbortController();
    const signal = AbortSignal.any([run.signal, context.interviewSignal()]);
    running = run;
    patchStore(store, { isContextAnalyzing: tell !== quietly });
    tell("Updating interview notes...");
    const notes = await analyze(request, signal, tell);
    if (running !== run) return;
    const next = signal.aborted ? null : queued;
    if (notes) patchStore(store, { interviewNotes: withInterviewerName(store.get().interviewNotes, notes) });
    settle();
    if (next) await refresh(next);
  }

  function settle(): void {
    running = null;
    queued = null;
    patchStore(store, { isContextAnalyzing: false });
  }

  return {
    refreshInterviewNotes: () => refresh(setStatus),
    refreshQuietly: () => refresh(quietly),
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
