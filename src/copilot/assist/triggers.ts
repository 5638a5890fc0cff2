import { derive } from "../../lib/store";
import type { CopilotContext } from "../context";
import { detectSpeakerTurn, type HeardWords, heardSoFar, openQuestion } from "./conversation";

const AUTO_NOTES_QUESTION_DELAY_MS = 850;
const AUTO_REPLY_DELAY_MS = 750;

interface Triggered {
  takeNotes(): void;
  reply(): void;
}

/** Acts once on each question, when the interviewer has been silent for a moment. */
function createQuestionTrigger({ state }: CopilotContext, delayMs: number, act: () => void) {
  const linesNow = () => state.captions.get().captionLines;
  let handled: HeardWords = new Map();
  let waitingFor = "";
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** What was said until now asks for nothing any more. */
  function pass(): void {
    clearTimeout(timer);
    waitingFor = "";
    handled = heardSoFar(linesNow());
  }

  return {
    pass,
    /** Begins the wait anew with each of the interviewer's words, and with nobody else's. */
    update(isOn: boolean): void {
      const question = isOn ? openQuestion(linesNow(), handled) : "";
      if (question === waitingFor) return;
      clearTimeout(timer);
      waitingFor = question;
      if (!question) return;
      timer = setTimeout(() => {
        pass();
        act();
      }, delayMs);
    },
  };
}

/** Takes notes and drafts replies by itself, as far as the two switches allow. */
export function followConversation(context: CopilotContext, { takeNotes, reply }: Triggered) {
  const { state, assistantBusy } = context;
  const watched = derive(
    [state.captions, state.session, state.assist, assistantBusy],
    ({ captionLines }, { phase }, { autoNotesEnabled, autoReplyEnabled, replyStartedAt }, isBusy) => ({
      captionLines,
      takesNotes: phase === "capturing" && autoNotesEnabled,
      replies: phase === "capturing" && autoReplyEnabled,
      isBusy,
      replyStartedAt,
    }),
  );
  const notesTrigger = createQuestionTrigger(context, AUTO_NOTES_QUESTION_DELAY_MS, takeNotes);
  const replyTrigger = createQuestionTrigger(context, AUTO_REPLY_DELAY_MS, reply);
  let lastSpeakerTurnKey = "";
  let lastReplyAt = 0;

  const stopWatching = watched.subscribe(() => {
    const { captionLines, takesNotes, replies, isBusy, replyStartedAt } = watched.get();
    // Whoever asked for this reply, it would be thrown away by a second one to the same question.
    if (replyStartedAt !== lastReplyAt) replyTrigger.pass();
    lastReplyAt = replyStartedAt;
    notesTrigger.update(takesNotes && !isBusy);
    replyTrigger.update(replies && !isBusy);
    const turnKey = takesNotes && detectSpeakerTurn(captionLines);
    if (!turnKey || turnKey === lastSpeakerTurnKey) return;
    lastSpeakerTurnKey = turnKey;
    takeNotes();
  });

  /** What was said before a pause is past. The same question may be asked again, and wants its answer again. */
  function beginRun(): void {
    lastSpeakerTurnKey = "";
    notesTrigger.pass();
    replyTrigger.pass();
  }

  return {
    beginRun,
    stop(): void {
      stopWatching();
      notesTrigger.update(false);
      replyTrigger.update(false);
    },
  };
}
