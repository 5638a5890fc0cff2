import { derive } from "#lib/store";
import type { CopilotContext } from "../context";
import {
  detectSpeakerTurn,
  type HeardWords,
  hasOpenQuestion,
  heardSoFar,
  newInterviewerSegment,
  newWordsKey,
  openRequest,
} from "./conversation";

const AUTO_NOTES_QUESTION_DELAY_MS = 850;
const AUTO_REPLY_DELAY_MS = 750;

interface Triggered {
  takeNotes(): void;
  /** A reply will be asked for in a moment, unless the interviewer goes on. */
  announceReply(question: string): void;
  /** Was asked for, but not as a question: the person has to say that it wants a reply. "" when there is none. */
  leaveRequest(request: string): void;
  reply(): void;
}

/** Acts once on each question, when the interviewer has been silent for a moment. */
function createQuestionTrigger(
  { state }: CopilotContext,
  delayMs: number,
  act: () => void,
  announce: (question: string) => void = () => {},
) {
  const linesNow = () => state.captions.get().captionLines;
  let handled: HeardWords = new Map();
  let lastWords = "";
  let lastWordAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** What was said until now asks for nothing any more. */
  function pass(): void {
    clearTimeout(timer);
    handled = heardSoFar(linesNow());
  }

  return {
    pass,
    /** The wait begins anew with each of the interviewer's words, and with nobody else's. */
    update({ isOn, isBusy }: { isOn: boolean; isBusy: boolean }): void {
      clearTimeout(timer);
      const lines = linesNow();
      const words = isOn ? newWordsKey(lines, handled) : "";
      if (words !== lastWords) lastWordAt = Date.now();
      lastWords = words;
      const isOpen = words !== "" && !isBusy && hasOpenQuestion(lines, handled);
      announce((isOpen && newInterviewerSegment(lines, handled)?.question) || "");
      if (!isOpen) return;
      timer = setTimeout(
        () => {
          pass();
          act();
          announce("");
        },
        lastWordAt + delayMs - Date.now(),
      );
    },
    stop: () => clearTimeout(timer),
  };
}

/** Takes notes and drafts replies by itself, as far as the two switches allow. */
export function followConversation(
  context: CopilotContext,
  { takeNotes, announceReply, leaveRequest, reply }: Triggered,
) {
  const { state, assistantBusy } = context;
  const watched = derive(
    [state.captions, state.session, state.assist, assistantBusy],
    (
      { captionLines },
      { phase },
      { autoNotesEnabled, autoReplyEnabled, replyStartedAt, answeredWords },
      isBusy,
    ) => ({
      captionLines,
      takesNotes: phase === "capturing" && autoNotesEnabled,
      replies: phase === "capturing" && autoReplyEnabled,
      isBusy,
      replyStartedAt,
      answeredWords,
    }),
  );
  const notesTrigger = createQuestionTrigger(context, AUTO_NOTES_QUESTION_DELAY_MS, takeNotes);
  const replyTrigger = createQuestionTrigger(context, AUTO_REPLY_DELAY_MS, reply, announceReply);
  let lastSpeakerTurnKey = "";
  let lastReplyAt = 0;

  const stopWatching = watched.subscribe(() => {
    const { captionLines, takesNotes, replies, isBusy, replyStartedAt, answeredWords } = watched.get();
    // Whoever asked for this reply, it would be thrown away by a second one to the same question.
    if (replyStartedAt !== lastReplyAt) replyTrigger.pass();
    lastReplyAt = replyStartedAt;
    notesTrigger.update({ isOn: takesNotes, isBusy });
    replyTrigger.update({ isOn: replies, isBusy });
    leaveRequest(replies && !isBusy ? openRequest(captionLines, answeredWords) : "");
    const turnKey = takesNotes && detectSpeakerTurn(captionLines);
    if (!turnKey || turnKey === lastSpeakerTurnKey) return;
    lastSpeakerTurnKey = turnKey;
    // They are of the question too, where the turn began with it.
    notesTrigger.pass();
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
      notesTrigger.stop();
      replyTrigger.stop();
    },
  };
}
