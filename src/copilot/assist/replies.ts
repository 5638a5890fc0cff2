import { generateAssistantReply, isSyncBackendConfigured } from "#client/backend/askAi";
import { describeAiRetryError } from "#client/backend/retry";
import { endsAsQuestion, isLikelyQuestion } from "#lib/assistant/questions";
import { lastAnswerOf, readSnapshot } from "#lib/assistant/snapshot";
import { isApiClientError, userFacingError } from "#lib/backend/errors";
import type {
  AssistantSnapshot,
  GenerateReplyRequest,
  GenerateReplyResult,
  ReplyProgress,
} from "#lib/records/assistant";
import { derive, patchStore } from "#lib/store";
import { asText, firstText, isRecord } from "#lib/values";
import type { ScreenCapture } from "../captures/capturesState";
import type { Coding } from "../coding/coding";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/sessionState";
import { withTimeout } from "../session/waiting";
import { hasNewWords, heardSoFar, latestInterviewerLineText, newInterviewerSegment } from "./conversation";
import { createHeadStart, type HeadStart } from "./headStart";
import { buildReplyRequest, describeReply, type ReplySource, readReplyAnalysis } from "./replyRequest";

interface ReplyNeeds {
  coding: Coding;
  takeSnapshot(snapshot: AssistantSnapshot): void;
  prepareAgain(signal: AbortSignal): Promise<void>;
  /** A capture is sent once, whatever comes of it. */
  takeStagedCaptures(): readonly ScreenCapture[];
  /** One that is still being taken was meant for this reply. */
  capturesTaken(): Promise<unknown>;
}

interface Asked {
  text: string;
  /** What stands above the answer: of all that was said, the question. */
  question: string;
  /** It was typed: what was said still waits for its reply. */
  isTyped?: boolean;
}

const NOT_WRITING = { isGeneratingReply: false, streamingReplyText: "", replyStageLabel: "" };
const IDLE = { ...NOT_WRITING, askedText: "", previousAnswer: "" };

const CAPTURE_TIMEOUT_MS = 5000;
const FRAME_MS = 16;

/** The first text at once, then the newest of each frame's time. By the clock: a hidden window gets no frames. */
function oncePerFrame(show: (text: string) => void) {
  let waiting = "";
  let timer: ReturnType<typeof setTimeout> | undefined;
  function next(): void {
    timer = waiting ? setTimeout(next, FRAME_MS) : undefined;
    if (waiting) show(waiting);
    waiting = "";
  }
  return {
    show(text: string): void {
      waiting = text;
      if (!timer) next();
    },
    drop(): void {
      waiting = "";
    },
  };
}

/** Drafts what to say next, one reply at a time. */
export function createReplies(context: CopilotContext<"assist">, needs: ReplyNeeds) {
  const { state, setStatus, tellInCall, syncTarget } = context;
  const store = state.assist;
  const answeredWords = derive([store], (assist) => assist.answeredWords);
  const isSomethingNew = derive([state.captions, answeredWords], ({ captionLines }, answered) =>
    hasNewWords(captionLines, answered),
  );
  const previews = oncePerFrame((streamingReplyText) =>
    patchStore(store, { streamingReplyText, replyStageLabel: "" }),
  );
  const headStart = createHeadStart(context, (question) => {
    // Captures go out once, with a reply that is sure to be wanted.
    const { interviewCaptures, codingCaptureBusy } = state.captures.get();
    const isFree = !store.get().isGeneratingReply && interviewCaptures.length === 0 && !codingCaptureBusy;
    const isReady =
      isSyncBackendConfigured(syncTarget()) && state.preparation.get().assistantSnapshot.isPrepared;
    return isFree && isReady ? buildReplyRequest(context, question, []) : null;
  });
  /** Of the newest reply. Its answer may be there, and only the alternative still be written. */
  let writing = new AbortController();

  /** Says why not. */
  function mayReply(source: ReplySource): boolean {
    if (state.session.get().phase === "ending") return false;
    if (!isSyncBackendConfigured(syncTarget())) {
      tellInCall("Sync backend is not configured for interview replies.");
    } else if (!state.preparation.get().assistantSnapshot.isPrepared) {
      tellInCall("Prepare the interview assistant before generating replies.");
    } else if (!store.get().isGeneratingReply) {
      return true;
    } else if (source !== "auto") {
      tellInCall("A reply is already generating. Wait for it to finish or pause capture.");
    }
    return false;
  }

  function showProgress({ stage, statusLabel, replyPreview }: ReplyProgress): void {
    if (stage === "vision") {
      patchStore(store, { replyStageLabel: firstText(statusLabel, "Analyzing screen capture…") });
    } else if (asText(replyPreview)) {
      previews.show(asText(replyPreview));
    }
  }

  /** The next attempt has other words, which must not be joined to those that were shown. */
  function beginAgain(error: unknown): void {
    previews.drop();
    patchStore(store, { streamingReplyText: "", replyStreamKey: store.get().replyStreamKey + 1 });
    tellInCall(describeAiRetryError(error).message);
  }

  /** Settles as soon as the answer is there. What follows is its alternative, which the next question may end. */
  function askAndTake(
    asked: Asked,
    source: ReplySource,
    request: GenerateReplyRequest,
    { signal, abort, begun }: { signal: AbortSignal; abort(): void; begun: HeadStart | null },
  ) {
    const { questionType: selectedType } = store.get();

    /** False when something is missing. */
    function take({ snapshot: sent, analysis: wire }: Partial<GenerateReplyResult>): boolean {
      const snapshot = readSnapshot(sent);
      if (!snapshot || !isRecord(wire)) return false;
      previews.drop();
      const analysis = readReplyAnalysis(wire, asked.question);
      needs.takeSnapshot(snapshot);
      // Something else may have been typed meanwhile.
      const isDraftAnswered = store.get().lastMessageDraft === asked.text;
      patchStore(store, {
        ...IDLE,
        replyAnalysis: analysis,
        ...(isDraftAnswered && { lastMessageDraft: "" }),
      });
      const coding = needs.coding.takeReply(wire, lastAnswerOf(snapshot), analysis.questionMessage);
      if (coding !== "none") tellInCall("Code is ready");
      setStatus(describeReply({ source, selectedType, request, analysis, coding }));
      return true;
    }

    function takeAlternative({ analysis: wire }: Partial<GenerateReplyResult>): void {
      const { replyAnalysis } = store.get();
      if (!replyAnalysis || !isRecord(wire)) return;
      const { alternativeQuestion, alternativeReply } = readReplyAnalysis(wire, "");
      patchStore(store, { replyAnalysis: { ...replyAnalysis, alternativeQuestion, alternativeReply } });
    }

    return new Promise<void>((resolve, reject) => {
      let isAnswered = false;
      const options = {
        signal,
        onProgress(progress: ReplyProgress) {
          if (signal.aborted || isAnswered) return;
          if (progress.stage !== "answered") return showProgress(progress);
          isAnswered = take(progress);
          if (isAnswered) resolve();
        },
        // An alternative alone is not worth asking everything once more.
        onRetry: (_failedAttempts: number, error: unknown) => (isAnswered ? abort() : beginAgain(error)),
      };
      const ask = () => generateAssistantReply(request, syncTarget(), options);
      (begun?.follow(options) ?? ask())
        .catch(async (error) => {
          if (!isApiClientError(error) || error.code !== "ASSISTANT_NOT_PREPARED") throw error;
          patchStore(store, { replyStageLabel: "Preparing the assistant again…" });
          await needs.prepareAgain(signal);
          return ask();
        })
        .then((result) => {
          signal.throwIfAborted();
          if (isAnswered) takeAlternative(result ?? {});
          else if (!take(result ?? {})) throw new Error("The assistant's reply was incomplete. Try again.");
        })
        .then(resolve, reject);
    });
  }

  async function generateSuggestedReply(asked: Asked, source: ReplySource): Promise<void> {
    if (!mayReply(source)) return;
    writing.abort();
    const own = new AbortController();
    writing = own;
    const signal = AbortSignal.any([context.interviewSignal(), own.signal]);
    // Before the state changes, by which it would learn that nothing is planned any more.
    const begunFor = headStart.take();
    const { answeredWords: answeredBefore, replyStreamKey } = store.get();
    const heard = heardSoFar(state.captions.get().captionLines);
    // It may still say that the last reply is ready, or why the last press did nothing.
    tellInCall("");
    patchStore(store, {
      isGeneratingReply: true,
      openQuestion: "",
      openRequest: "",
      replyStartedAt: Date.now(),
      askedText: asked.question,
      previousAnswer: lastAnswerOf(state.preparation.get().assistantSnapshot),
      replyStreamKey: replyStreamKey + 1,
      activeVariantId: "primary",
      replyFailure: "",
      ...(!asked.isTyped && { answeredWords: heard }),
    });
    try {
      await withTimeout(CAPTURE_TIMEOUT_MS, needs.capturesTaken());
      signal.throwIfAborted();
      const request = buildReplyRequest(context, asked.text, needs.takeStagedCaptures());
      const begun = begunFor(request);
      await askAndTake(asked, source, request, { signal, abort: () => own.abort(), begun });
    } catch (error) {
      previews.drop();
      if (signal.aborted) return patchStore(store, IDLE);
      // What was not answered can be asked for again. The answer before stays marked as such.
      const replyFailure = userFacingError(error) ?? "The reply was cancelled.";
      const isUnanswered = store.get().answeredWords === heard;
      patchStore(store, {
        ...NOT_WRITING,
        replyFailure,
        ...(isUnanswered && { answeredWords: answeredBefore }),
      });
      setStatus(replyFailure);
    }
  }

  const newSegment = () => newInterviewerSegment(state.captions.get().captionLines, answeredWords.get());

  /** An automatic reply is about to be due; "" when it no longer is. */
  function announceReply(openQuestion: string): void {
    patchStore(store, { openQuestion });
    const said = openQuestion && (newSegment()?.captionText ?? "");
    // Whoever goes on after a question is not done with it, and would have each word asked about anew.
    headStart.plan(endsAsQuestion(said) ? said : "");
  }

  const leaveRequest = (openRequest: string) => patchStore(store, { openRequest });

  async function sendNewInterviewerSegment(source: ReplySource): Promise<void> {
    const segment = newSegment();
    if (segment)
      await generateSuggestedReply({ text: segment.captionText, question: segment.question }, source);
    else if (source !== "auto") tellInCall("There is no new interviewer segment to process yet.");
  }

  /** What Generate answers in place of the new segment: the typed question, or the last one once more. */
  function chosenQuestion(): Asked | null {
    const typed = store.get().lastMessageDraft.trim();
    if (typed) return { text: typed, question: typed, isTyped: true };
    const isCapturing = isCapturingSession(state.session.get());
    if (isCapturing && !state.form.get().manualExtraContext.trim()) return null;
    // With a steering note the last question is answered anew, but not in place of one that has had no answer yet.
    if (isCapturing && isLikelyQuestion(newSegment()?.captionText ?? "")) return null;
    const latest = latestInterviewerLineText(state.captions.get().captionLines);
    return latest ? { text: latest, question: latest } : null;
  }

  async function submitReply(): Promise<void> {
    const isCapturing = isCapturingSession(state.session.get());
    const asked = chosenQuestion();
    if (asked) await generateSuggestedReply(asked, isCapturing ? "button" : "manual");
    else if (isCapturing) await sendNewInterviewerSegment("button");
    else tellInCall("Paste or capture an interviewer response before generating.");
  }

  const canGenerateReply = derive(
    [isSomethingNew, store, state.captions, state.form, state.session],
    (isNew) => isNew || chosenQuestion() !== null,
  );

  return {
    submitReply,
    announceReply,
    leaveRequest,
    sendNewInterviewerSegment,
    canGenerateReply,
    stop: headStart.stop,
  };
}
