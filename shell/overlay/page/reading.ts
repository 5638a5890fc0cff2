/** Where the conversation column is scrolled to. What is being read stays where it is, whatever changes around it. */
import { byId } from "./dom";

/** Who has scrolled further up than this is reading there, and is left alone. */
const FOLLOW_DISTANCE = 56;

const conversation = byId("conversation");

const isNearEnd = () =>
  conversation.scrollHeight - conversation.scrollTop - conversation.clientHeight < FOLLOW_DISTANCE;

export function showEnd(): void {
  conversation.scrollTop = conversation.scrollHeight;
}

/** The newest question with its answer. */
const answerBlock = () => conversation.querySelector(".current");

/** Where it begins and ends, from the top of what is in sight. */
function placeOf(block: Element) {
  const { top, bottom } = block.getBoundingClientRect();
  const view = conversation.getBoundingClientRect();
  return {
    top: top - view.top,
    beyondEnd: bottom - view.bottom,
    isInSight: top < view.bottom && bottom > view.top,
  };
}

/** Makes a change above, below or in the answer. Without one in sight, the newest captions are followed. */
export function keepReading(change: () => void): void {
  // Asked first: a long new line would itself put the end out of reach.
  const followsEnd = isNearEnd();
  const before = answerBlock();
  const place = before && placeOf(before);
  change();
  const after = answerBlock();
  if (after && place?.isInSight) conversation.scrollTop += placeOf(after).top - place.top;
  else if (followsEnd) showEnd();
}

/** The newest words come into sight, but never at the cost of the first. */
export function followGrowth(): void {
  const block = answerBlock();
  if (!block) return;
  const { top, beyondEnd, isInSight } = placeOf(block);
  if (isInSight) conversation.scrollTop += Math.max(0, Math.min(beyondEnd, top));
}

/** The end stays in sight when the column narrows for the code, or the window is given another size. */
export function keepEndThroughResizes(): void {
  let wasAtEnd = true;
  let size = "";
  const sizeNow = () => `${conversation.clientWidth} ${conversation.clientHeight}`;
  conversation.addEventListener("scroll", () => {
    if (size === sizeNow()) wasAtEnd = isNearEnd();
  });
  new ResizeObserver(() => {
    size = sizeNow();
    if (wasAtEnd) showEnd();
  }).observe(conversation);
}
