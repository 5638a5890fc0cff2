import { toQuestionSentence } from "../../lib/assistant/notes";
import { hasQuestionOpener } from "../../lib/assistant/questions";
import { lastAnswerOf, readSnapshot } from "../../lib/assistant/snapshot";
import { userFacingError } from "../../lib/backend/errors";
import { generateAssistantReply, isSyncBackendConfigured } from "../../lib/backend/requests/ai";
import { describeAiRetryError } from "../../lib/backend/retry";
import type { AssistantSnapshot, ReplyProgress } from "../../lib/records/assistant";
import { derive, patchStore } from "../../lib/store";
import { asText, firstText, isRecord } from "../../lib/values";
import type { ScreenCapture } from "../captures/state";
import type { Coding } from "../coding/coding";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/state";
import { latestInterviewerLineText, newInterviewerSegment } from "./conversation";
import { buildReplyRequest, describeReply, type ReplySource, readReplyAnalysis } from "./replyRequest";

interface ReplyNeeds {
  coding: Coding;
  takeSnapshot(snapshot: AssistantSnapshot): void;
  /** A capture is sent once, whatever comes of it. */
  takeStagedCaptures(): readonly ScreenCapture[];
}

const IDLE = {
  isGeneratingReply: false,
  streamingReplyText: "",
  generatingQuestionText: "",
  askedText: "",
  previousAnswer: "",
  replyStageLabel: "",
};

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
  const { state, setStatus, syncTarget } = context;
  const store = state.assist;
  const lastProcessedLineId = derive([store], (assist) => assist.lastProcessedLineId);
  const pendingSegment = derive([state.captions, lastProcessedLineId], ({ captionLines }, lineId) =>
    newInterviewerSegment(captionLines, lineId),
  );
  const previews = oncePerFrame((streamingReplyText) =>
    patchStore(store, { streamingReplyText, replyStageLabel: "" }),
  );
  let sentSegment = "";

  /** Says why not. */
  function mayReply(source: ReplySource): boolean {
    if (state.session.get().phase === "ending") return false;
    if (!isSyncBackendConfigured(syncTarget())) {
      setStatus("Sync backend is not configured for interview replies.");
    } else if (!state.preparation.get().assistantSnapshot.isPrepared) {
      setStatus("Prepare the interview assistant before generating replies.");
    } else if (!store.get().isGeneratingReply) {
      return true;
    } else if (source !== "auto") {
      setStatus("A reply is already generating. Wait for it to finish or pause capture.");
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
  function beginAgain(_failedAttempts: number, error: unknown): void {
    previews.drop();
    patchStore(store, { streamingReplyText: "", replyStreamKey: store.get().replyStreamKey + 1 });
    setStatus(describeAiRetryError(error).message);
  }

  async function askAndTake(question: string, source: ReplySource, signal: AbortSignal): Promise<void> {
    const { questionType: selectedType, generatingQuestionText } = store.get();
    const request = buildReplyRequest(context, question, needs.takeStagedCaptures());
    const result = await generateAssistantReply(request, syncTarget(), {
      signal,
      onProgress: (progress) => signal.aborted || showProgress(progress),
      onRetry: beginAgain,
    }).finally(previews.drop);
    signal.throwIfAborted();
    const snapshot = readSnapshot(result?.snapshot);
    if (!snapshot || !isRecord(result.analysis))
      throw new Error("The assistant's reply was incomplete. Try again.");

    const assumed = firstText(store.get().interviewNotes?.expectedQuestion, generatingQuestionText);
    const analysis = readReplyAnalysis(result.analysis, assumed);
    needs.takeSnapshot(snapshot);
    patchStore(store, { ...IDLE, replyAnalysis: analysis, lastMessageDraft: "" });
    const coding = needs.coding.takeReply(result.analysis, lastAnswerOf(snapshot), analysis.questionMessage);
    setStatus(describeReply({ source, selectedType, request, analysis, coding }));
  }

  async function generateSuggestedReply(question: string, source: ReplySource): Promise<void> {
    if (!mayReply(source)) return;
    const signal = context.interviewSignal();
    // It may still say that the last reply is ready.
    setStatus("");
    patchStore(store, {
      isGeneratingReply: true,
      replyStartedAt: Date.now(),
      askedText: question,
      generatingQuestionText: toQuestionSentence(
        question,
        "Could you clarify the key point you want me to focus on",
      ),
      previousAnswer: lastAnswerOf(state.preparation.get().assistantSnapshot),
      replyStreamKey: store.get().replyStreamKey + 1,
      activeVariantId: "primary",
      replyFailure: "",
    });
    try {
      await askAndTake(question, source, signal);
    } catch (error) {
      const replyFailure = signal.aborted ? "" : (userFacingError(error) ?? "");
      patchStore(store, { ...IDLE, replyFailure });
      if (replyFailure) setStatus(replyFailure);
    }
  }

  async function sendNewInterviewerSegment(source: ReplySource): Promise<void> {
    const segment = pendingSegment.get();
    if (!segment) {
      if (source !== "auto") setStatus("There is no new interviewer segment to process yet.");
      return;
    }
    // A question counts as handled only once its reply begins: one that is turned away waits for the next.
    if (!mayReply(source)) return;
    sentSegment = segment.captionText;
    patchStore(store, { lastMessageDraft: segment.captionText, lastProcessedLineId: segment.lastLineId });
    await generateSuggestedReply(segment.captionText, source);
  }

  /** What Generate answers in place of the new segment: the typed question, or the last one once more. */
  function chosenQuestion(): string {
    const isSteered = state.form.get().manualExtraContext.trim() !== "";
    const repeats = isSteered || !isCapturingSession(state.session.get());
    const latest = repeats ? latestInterviewerLineText(state.captions.get().captionLines) : "";
    const draft = store.get().lastMessageDraft;
    // A segment whose reply failed stays in the draft for another try, but not in the way of the next question.
    const isOvertaken = draft === sentSegment && hasQuestionOpener(pendingSegment.get()?.captionText ?? "");
    return firstText(isOvertaken ? "" : draft, latest);
  }

  async function submitReply(): Promise<void> {
    const question = chosenQuestion();
    if (isCapturingSession(state.session.get())) {
      await (question ? generateSuggestedReply(question, "button") : sendNewInterviewerSegment("button"));
    } else if (question) {
      await generateSuggestedReply(question, "manual");
    } else {
      setStatus("Paste or capture an interviewer response before generating.");
    }
  }

  const canGenerateReply = derive(
    [pendingSegment, store, state.captions, state.form, state.session],
    (segment) => segment !== null || chosenQuestion() !== "",
  );

  return { submitReply, sendNewInterviewerSegment, canGenerateReply };
}
