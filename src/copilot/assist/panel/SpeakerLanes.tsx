/*
 * Shows what each speaker has said, and lets the person write the prompt for a reply over the
 * interviewer's lane. Captions become passages through a derived store, and the lane draws them
 * with the newest in view. The prompt form writes its draft and question type through the
 * assistant and its steering note into the form store, and submitting it asks the assistant for a
 * reply. The same draft stands in the interviewer's lane as long as nothing has been heard.
 */
import { type FormEvent, useMemo } from "react";
import type { CaptionSpeaker } from "#bridge";
import { Button, Chip, classNames, Field, SelectMenu, TextArea, useStore } from "#kit";
import { questionTypeOptions } from "#lib/assistant/questionTypes";
import { derive } from "#lib/store";
import { LaneChip, useLane } from "../../page/speakers";
import { isCapturingSession } from "../../session/sessionState";
import { formatAcceleratorLabel } from "../../shortcuts/accelerators";
import { laneSpeechText } from "../conversation";
import { CELL_CLASS, type PanelProps } from "./cells";

type LaneProps = PanelProps & { speaker: CaptionSpeaker };

function SpeakerLaneHeader({ copilot, speaker, hint }: LaneProps & { hint?: string }) {
  // The field is put together from the speaker, such as `interviewerDisplayName`, so each speaker
  // needs a name under that pattern.
  const name = useStore(copilot.names, (names) => names[`${speaker}DisplayName`]);
  const { status } = useLane(copilot, speaker);
  return (
    <header className="flex items-center gap-2">
      <LaneChip copilot={copilot} speaker={speaker} size="sm" />
      <h3 className="min-w-0 truncate font-semibold text-xs uppercase tracking-wide">{name}</h3>
      <Chip tone={status === "Speaking" ? "accent" : "plain"} className="shrink-0">
        {status}
      </Chip>
      {hint && <span className="ml-auto shrink-0 text-faint text-xs">{hint}</span>}
    </header>
  );
}

/** Not laid out until it is scrolled to. */
const OLD_PASSAGE_CLASS = "[contain-intrinsic-height:auto_600px] [content-visibility:auto]";

/**
 * Shows the spoken passages, or else the typed text, or else the `empty` hint. Only the
 * interviewer's lane passes `typed`.
 */
function LaneSpeech({
  copilot: { state },
  speaker,
  typed,
  empty,
}: LaneProps & { typed?: string; empty: string }) {
  const isCapturing = useStore(state.session, isCapturingSession);
  // As a selector it would be put together several times for each word.
  const speech = useMemo(
    () => derive([state.captions], ({ captionLines }) => laneSpeechText(captionLines, speaker, isCapturing)),
    [state, speaker, isCapturing],
  );
  const spoken = useStore(speech);
  // With nothing spoken, a typed "Tell me about caching" becomes the only passage. As soon as
  // there is one spoken passage, the typed text gives way to it.
  const passages = spoken.length === 0 && typed ? [typed] : spoken;
  if (passages.length === 0) return <p className="text-faint">{empty}</p>;
  // The last two passages are laid out normally, the older ones only when they come near the view:
  // of five, places 0 to 2 are old, 3 and 4 are not. The automatic bottom margin takes up the free
  // room, so that a short text stands at the top of the reversed column.
  return (
    <div className="min-h-0 flex-1">
      {/* A reversed column stays at its end by itself, until the person scrolls away. */}
      <div className="flex h-full flex-col-reverse overflow-y-auto contain-strict">
        <div className="wrap-anywhere mb-auto space-y-[1lh] whitespace-pre-line">
          {passages.map((text, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a passage has nothing but its place.
            <p key={place} className={place < passages.length - 2 ? OLD_PASSAGE_CLASS : "contain-content"}>
              {text}
            </p>
          ))}
        </div>
      </div>
    </div>
  );
}

/** The prompt has to fit its cell, so its fields scroll and don't grow. */
const PROMPT_FIELD_CLASS = "field-sizing-fixed! min-h-0! resize-none! py-1!";
/**
 * The menu works with strings while the store holds numbers. Values are turned into strings here
 * and back with `Number` when one is chosen.
 */
const TYPE_OPTIONS = questionTypeOptions.map(({ value, label }) => ({ value: String(value), label }));

/**
 * Two conditions are kept apart. `disabled` locks the fields during a preparation or without a
 * prepared snapshot, while `generateDisabled` also holds back the request when the assistant is
 * busy or no reply can be generated.
 */
function Composer({ copilot }: PanelProps) {
  const { state, assistant } = copilot;
  // Notes use this draft too: it goes before the latest caption as the interviewer's message.
  const draft = useStore(state.assist, (assist) => assist.lastMessageDraft);
  const questionType = useStore(state.assist, (assist) => assist.questionType);
  // This text is also sent along with a notes request, as part of the candidate's context.
  const steering = useStore(state.form, (form) => form.manualExtraContext);
  const isCapturing = useStore(state.session, isCapturingSession);
  // The shortcut is named on the button only during a capture.
  const keys = useStore(state.shortcuts, ({ settings }) => formatAcceleratorLabel(settings.processCaption));
  const snapshotPrepared = useStore(
    state.preparation,
    ({ assistantSnapshot }) => assistantSnapshot.isPrepared,
  );
  // During a reply the next question can be typed already.
  const disabled =
    useStore(state.preparation, ({ isPreparingAgent }) => isPreparingAgent) || !snapshotPrepared;
  const isBusy = useStore(copilot.assistantBusy);
  // The hook has to stand first. Behind `disabled ||` it would be skipped in some renders, and
  // React needs the same hooks in the same order each time.
  const generateDisabled = !useStore(assistant.canGenerateReply) || disabled || isBusy;

  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    // Checked here as well as on the button, so the condition holds however the form comes to be
    // submitted.
    if (!generateDisabled) void assistant.submitReply();
  }

  // Hidden by its opacity, so that the keyboard still finds it. A click on its button does not keep it there.
  return (
    <form
      aria-label="Prompt"
      onSubmit={submit}
      className="pointer-events-none absolute inset-0 flex flex-col justify-between rounded-m border border-edge bg-raised p-2.5 opacity-0 transition-opacity duration-150 has-[:focus:not([type=submit]),:focus-visible]:pointer-events-auto has-[:focus:not([type=submit]),:focus-visible]:opacity-100 group-hover:pointer-events-auto group-hover:opacity-100"
    >
      <Field label="Interviewer question / topic">
        <TextArea
          className={classNames(PROMPT_FIELD_CLASS, "h-[calc(3lh+10px)]")}
          placeholder="Paste or edit the latest interviewer message"
          value={draft}
          disabled={disabled}
          onChange={({ target }) => assistant.choose({ lastMessageDraft: target.value })}
        />
      </Field>
      <Field label="Steering note (optional)">
        <TextArea
          className={classNames(PROMPT_FIELD_CLASS, "h-[calc(2lh+10px)]")}
          placeholder="Guide the agent toward a specific angle"
          value={steering}
          disabled={disabled}
          onChange={({ target }) => copilot.form.set({ manualExtraContext: target.value })}
        />
      </Field>
      <div className="flex gap-2">
        <SelectMenu
          ariaLabel="Question type"
          className="min-w-0 flex-1"
          value={String(questionType)}
          options={TYPE_OPTIONS}
          disabled={disabled}
          onChange={(value) => assistant.choose({ questionType: Number(value) })}
        />
        <Button type="submit" kind="primary" off={generateDisabled}>
          {isCapturing ? `Generate (${keys})` : "Generate reply"}
        </Button>
      </div>
    </form>
  );
}

/**
 * `relative` and `group` on the section belong to the prompt: it is laid over the whole cell and
 * appears when any part of the cell is hovered, while the speech below it fades.
 */
export function InterviewerLane({ copilot }: PanelProps) {
  // Trimmed, so a draft of blanks counts as none and the waiting hint stays.
  const typed = useStore(copilot.state.assist, (assist) => assist.lastMessageDraft.trim());
  return (
    <section aria-label="Interviewer" className={classNames(CELL_CLASS, "group relative")}>
      <SpeakerLaneHeader copilot={copilot} speaker="interviewer" hint="Hover for prompt" />
      <div className="flex min-h-0 flex-1 flex-col transition-opacity duration-150 group-hover:opacity-30">
        <LaneSpeech
          copilot={copilot}
          speaker="interviewer"
          typed={typed}
          empty="Waiting for interviewer speech…"
        />
      </div>
      <Composer copilot={copilot} />
    </section>
  );
}

/**
 * Has no prompt and no typed text, so before the first passage it shows the hint.
 */
export function CandidateLane({ copilot }: PanelProps) {
  return (
    <section aria-label="Candidate" className={CELL_CLASS}>
      <SpeakerLaneHeader copilot={copilot} speaker="candidate" />
      <LaneSpeech
        copilot={copilot}
        speaker="candidate"
        empty="Your speech will appear here during the session."
      />
    </section>
  );
}
