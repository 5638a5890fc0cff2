/** The overlay's page. It owns nothing: all that it shows comes with the updates of the main process. */
import type { AnswerDisplayPayload } from "#bridge";
import { followArrowKeys, showAnswer } from "./answerPane";
import { closeLightbox, followLightbox, renderCaptureDock } from "./captures";
import { forgetCoding, showCoding } from "./coding/codingView";
import { forgetNames, showConversation } from "./conversation";
import { bridge, followModes } from "./modes";
import { followGrowth, keepReading, keepReadingThroughResizes, showNewAnswer } from "./reading";
import { applyAutoPrefControls, setUpToolRail } from "./toolRail";

let waiting: Partial<AnswerDisplayPayload> | null = null;
let hasDrawnInFrame = false;
let shownReply: string | undefined;

function setState(payload: Partial<AnswerDisplayPayload>): void {
  const reply = payload.answerStreaming ? `${payload.answerStreamKey}` : undefined;
  const isNewReply = reply !== undefined && reply !== shownReply;
  shownReply = reply;
  keepReading(() => {
    showAnswer(payload);
    showConversation(payload);
    showCoding(payload);
    if (payload.captures) renderCaptureDock(payload.captures);
  });
  applyAutoPrefControls(payload);
  if (isNewReply) showNewAnswer();
  else if (payload.answerStreaming) followGrowth();
}

/** A streamed answer's first words are drawn at once; of those that follow within the frame, only the latest. */
function receive(payload: Partial<AnswerDisplayPayload>): void {
  // Captures come only when they change, so they pass to the update that overtakes theirs.
  waiting = { captures: waiting?.captures, ...payload };
  if (!payload.answerStreaming || !hasDrawnInFrame) drawWaiting();
}

function drawWaiting(): void {
  const payload = waiting;
  if (!payload) return;
  waiting = null;
  setState(payload);
  if (!payload.answerStreaming) return;
  hasDrawnInFrame = true;
  requestAnimationFrame(() => {
    hasDrawnInFrame = false;
    drawWaiting();
  });
}

/** Nothing of one interview is left for the next. */
function clear(): void {
  waiting = null;
  forgetNames();
  forgetCoding();
  closeLightbox();
  setState({ captures: [] });
}

followModes();
setUpToolRail();
followArrowKeys();
followLightbox();
keepReadingThroughResizes();
setState({ statusLabel: "Ready" });
bridge.onUpdate(receive);
bridge.onClear(clear);
