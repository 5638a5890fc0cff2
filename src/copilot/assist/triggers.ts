import { isLikelyQuestion } from "../../lib/assistant/questions";
import { derive } from "../../lib/store";
import type { CopilotContext } from "../context";
import { detectSpeakerTurn, latestFinalInterviewerText } from "./conversation";

const AUTO_NOTES_QUESTION_DELAY_MS = 850;
const AUTO_REPLY_DELAY_MS = 750;

interface Triggered {
  takeNotes(): void;
  reply(): void;
}

/** Acts once on each question, when the captions have stood still for a moment. */
function createQuestionTrigger(delayMs: number, questionNow: () => string, act: () => void) {
  let handled = "";
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    /** Begins the wait anew, or ends it. */
    update(isOn: boolean): void {
      clearTimeout(timer);
      const question = isOn ? questionNow() : "";
      if (question === handled || !isLikelyQuestion(question)) return;
      timer = setTimeout(() => {
        handled = question;
        act();
      }, delayMs);
    },
    forget(): void {
      handled = "";
    },
  };
}

/** Takes notes and drafts replies by itself, as far as the two switches allow. */
export function followConversation(
  { state, assistantBusy }: CopilotContext,
  { takeNotes, reply }: Triggered,
) {
  const watched = derive(
    [state.captions, state.session, state.assist, assistantBusy],
    ({ captionLines }, { phase }, { autoNotesEnabled, autoReplyEnabled }, isBusy) => ({
      captionLines,
      takesNotes: phase === "capturing" && autoNotesEnabled,
      replies: phase === "capturing" && autoReplyEnabled,
      isBusy,
    }),
  );
  const questionNow = () => latestFinalInterviewerText(watched.get().captionLines);
  const notesTrigger = createQuestionTrigger(AUTO_NOTES_QUESTION_DELAY_MS, questionNow, takeNotes);
  const replyTrigger = createQuestionTrigger(AUTO_REPLY_DELAY_MS, questionNow, reply);
  let lastSpeakerTurnKey = "";

  const stopWatching = watched.subscribe(() => {
    const { captionLines, takesNotes, replies, isBusy } = watched.get();
    notesTrigger.update(takesNotes && !isBusy);
    replyTrigger.update(replies && !isBusy);
    const turnKey = takesNotes && detectSpeakerTurn(captionLines);
    if (!turnKey || turnKey === lastSpeakerTurnKey) return;
    lastSpeakerTurnKey = turnKey;
    takeNotes();
  });

  /** After a pause the same question may be asked again, and wants its answer again. */
  function beginRun(): void {
    lastSpeakerTurnKey = "";
    replyTrigger.forget();
  }

  return {
    beginRun,
    reset(): void {
      beginRun();
      notesTrigger.forget();
    },
    stop(): void {
      stopWatching();
      notesTrigger.update(false);
      replyTrigger.update(false);
    },
  };
}
