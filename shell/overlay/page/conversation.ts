/** What was said, the notes on it, and the state of the session. Captions come many times a second: only what changed is drawn. */
import type { AnswerDisplayPayload, ContextSection, OverlayTranscriptBubble } from "#bridge";
import { firstText, trimmedText } from "#lib/values";
import { byId, div, element, fill, span, tinted, whenChanged } from "./dom";
import { icon } from "./icons";
import { clockTime, interviewerBadge, noteRows, statusOf } from "./labels";

type Payload = Partial<AnswerDisplayPayload>;

const FIRST_NAMES = { interviewer: "Interviewer", candidate: "Me", color: "#a855f7" };
let names = FIRST_NAMES;

function interviewerHead(voice: string | undefined): HTMLElement {
  const { label, color, text } = interviewerBadge(voice, names.interviewer);
  const badge = tinted(span("badge", icon("monitor"), label), color!);
  badge.style.color = text!;
  return badge;
}

function bubbleOf({ id, speaker, text, ts, sonioxSpeaker, pending }: OverlayTranscriptBubble): HTMLElement {
  const isCandidate = speaker === "candidate";
  const badge = isCandidate
    ? span("badge", icon("microphone"), names.candidate)
    : interviewerHead(sonioxSpeaker);
  const bubble = div(
    isCandidate ? "bubble candidate" : "bubble",
    div("bubble-head", badge, element("time", "", clockTime(ts))),
    div(pending ? "bubble-text pending" : "bubble-text", text.trim()),
  );
  bubble.dataset.line = id;
  return bubble;
}

const placeholderBubble = () =>
  div(
    "bubble",
    div("bubble-head", interviewerHead("1")),
    div("bubble-text muted", "Start the session to see transcript history here."),
  );

const renderTranscriptFeed = whenChanged(([bubbles]: [OverlayTranscriptBubble[], typeof names]) => {
  tinted(byId("pane"), names.color);
  const spoken = bubbles.filter(({ text }) => trimmedText(text)).map(bubbleOf);
  fill(byId("transcript"), ...(spoken.length > 0 ? spoken : [placeholderBubble()]));
});

const renderContextHint = whenChanged((rows: ContextSection[] | null) => {
  const rowOf = ({ label, text, color }: ContextSection) =>
    div(
      "note",
      trimmedText(label) && tinted(span("note-label", label.trim()), color || "#fde68a"),
      text.trim(),
    );
  byId("notes").hidden = !rows;
  fill(byId("notes"), div("notes-head", icon("lamp"), "Notes"), ...(rows ?? []).map(rowOf));
});

const renderStatus = whenChanged(({ label, look, kind }: ReturnType<typeof statusOf> & { kind: string }) => {
  fill(
    byId("status"),
    label && span(`chip ${look}`, span("dot"), span("clipped", label)),
    label && kind && span("chip question-type", span("clipped", kind)),
  );
});

export function showConversation(payload: Payload): void {
  names = {
    interviewer: firstText(payload.interviewerName, names.interviewer),
    candidate: firstText(payload.candidateName, names.candidate),
    color: firstText(payload.candidateBadgeColor, names.color),
  };
  renderTranscriptFeed([payload.transcriptBubbles ?? [], names]);
  renderContextHint(noteRows(payload));
  renderStatus({ ...statusOf(payload), kind: trimmedText(payload.questionTypeChip) });
}

export function forgetNames(): void {
  names = FIRST_NAMES;
}
