/** The overlay's page. It owns nothing: all that it shows comes with the updates of the main process. */
import type { AnswerDisplayPayload } from "../../../bridge";
import { followArrowKeys, forgetPreviousAnswer, showAnswer } from "./answerPane";
import { closeLightbox, followLightbox, renderCaptureDock } from "./captures";
import { forgetCoding, showCoding } from "./coding/codingView";
import { forgetNames, showConversation } from "./conversation";
import { byId } from "./dom";
import { bridge, followModes } from "./modes";
import { applyAutoPrefControls, setUpToolRail } from "./toolRail";

/** Who has scrolled further up than this is reading there, and is left alone. */
const FOLLOW_DISTANCE = 56;

const conversation = byId("conversation");
let waiting: Partial<AnswerDisplayPayload> | null = null;
let hasDrawnInFrame = false;

const isNearEnd = () =>
  conversation.scrollHeight - conversation.scrollTop - conversation.clientHeight < FOLLOW_DISTANCE;

function setState(payload: Partial<AnswerDisplayPayload>): void {
  // Asked first: a long new line would itself put the end out of reach.
  const followsEnd = payload.answerStreaming || isNearEnd();
  showAnswer(payload);
  showConversation(payload);
  showCoding(payload);
  if (payload.captures) renderCaptureDock(payload.captures);
  applyAutoPrefControls(payload);
  if (followsEnd) conversation.scrollTop = conversation.scrollHeight;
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
  forgetPreviousAnswer();
  forgetNames();
  forgetCoding();
  closeLightbox();
  setState({ captures: [] });
}

/** The end stays in sight when the column narrows for the code, or the window is given another size. */
function keepEndThroughResizes(): void {
  let wasAtEnd = true;
  let size = "";
  const sizeNow = () => `${conversation.clientWidth} ${conversation.clientHeight}`;
  conversation.addEventListener("scroll", () => {
    if (size === sizeNow()) wasAtEnd = isNearEnd();
  });
  new ResizeObserver(() => {
    size = sizeNow();
    if (wasAtEnd) conversation.scrollTop = conversation.scrollHeight;
  }).observe(conversation);
}

followModes();
setUpToolRail();
followArrowKeys();
followLightbox();
keepEndThroughResizes();
setState({ statusLabel: "Ready" });
bridge.onUpdate(receive);
bridge.onClear(clear);
