import type { AnswerDisplayPayload } from "#bridge";
import { derive, onChange, together } from "#lib/store";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/sessionState";
import { buildOverlayCodingPayload } from "./codingPayload";
import {
  buildAssistantPayload,
  buildOverlayCaptures,
  buildOverlayTranscriptBubbles,
  readCaptions,
} from "./payload";

/** While the answer overlay is on, it is told of every change in what it shows. It is emptied with each interview's end. */
export function followOverlay(context: CopilotContext): () => void {
  const { bridge, inputs, state, names, interviewProfile, stealthArmed } = context;
  const isCapturing = derive([state.session], isCapturingSession);
  const answeredWords = derive([state.assist], (assist) => assist.answeredWords);
  const captions = derive([state.captions, isCapturing, answeredWords], ({ captionLines }, isOn, answered) =>
    readCaptions(captionLines, isOn, answered),
  );
  /** Files, pictures and the transcript are large. The overlay keeps them, so they travel only when they change. */
  const bulky = [
    derive([state.captions], ({ captionLines }) => ({
      transcriptBubbles: buildOverlayTranscriptBubbles(captionLines),
    })),
    derive([state.coding], buildOverlayCodingPayload),
    derive([state.captures], ({ interviewCaptures }) => ({
      captures: buildOverlayCaptures(interviewCaptures),
    })),
  ];
  let sentBulk: object[] = [];
  let isDue = false;

  /** The next update says it all again. */
  function forgetSent(): void {
    sentBulk = [];
  }

  function clear(): void {
    forgetSent();
    bridge.copilotAnswerDisplayClear?.().catch(forgetSent);
  }

  function pushAnswerDisplayUpdate(): void {
    if (!isDue) return;
    isDue = false;
    if (!inputs.answerOverlay.get().enabled) {
      forgetSent();
      return;
    }
    const { lastQuestion, isUnanswered, ...heard } = captions.get();
    const bulk = bulky.map((part) => part.get());
    const payload: Partial<AnswerDisplayPayload> = {
      ...heard,
      ...buildAssistantPayload({
        assist: state.assist.get(),
        preparation: state.preparation.get(),
        session: state.session.get(),
        connectionState: state.captions.get().connectionState,
        lastQuestion,
        isUnanswered,
        keys: state.shortcuts.get().settings,
      }),
      stealthEnabled: state.session.get().stealthEnabled,
      stealthArmed: stealthArmed.get(),
      interviewerName: names.get().interviewerDisplayName,
      candidateName: names.get().candidateDisplayName,
      candidateBadgeColor: interviewProfile.get()?.color,
      ...Object.assign({}, ...bulk.filter((part) => !sentBulk.includes(part))),
    };
    sentBulk = bulk;
    bridge.copilotAnswerDisplayUpdate?.(payload).catch(forgetSent);
  }

  /** Changes that come together go as one. No frame is waited for: behind the call the workspace may get none. */
  function schedulePush(): void {
    isDue = true;
    queueMicrotask(pushAnswerDisplayUpdate);
  }

  const { session, assist, preparation, coding, captures, shortcuts } = state;
  const sources = [
    inputs.answerOverlay,
    names,
    interviewProfile,
    state.captions,
    // Without its status line and log, which change often and are not shown there.
    derive([session], ({ phase, stealthEnabled, notice, stoppedText }) => ({
      phase,
      stealthEnabled,
      notice,
      stoppedText,
    })),
    stealthArmed,
    assist,
    preparation,
    coding,
    captures,
    shortcuts,
  ];
  schedulePush();
  return together(
    ...sources.map((source) => source.subscribe(schedulePush)),
    onChange(session, (now, before) => before.phase === "ending" && now.phase !== "ending" && clear()),
    () => {
      isDue = false;
      clear();
    },
  );
}
