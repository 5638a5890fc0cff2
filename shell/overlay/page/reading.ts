/** Where the conversation column is scrolled to. What is being read stays where it is, whatever changes around it. */
import { byId } from "./dom";

/** Who has scrolled further up than this is reading there, and is left alone. */
const FOLLOW_DISTANCE = 56;

const conversation = byId("conversation");
/** Holds the answer and the notes, and room for a longer answer. */
const dock = byId("dock");

const isNearEnd = () =>
  conversation.scrollHeight - conversation.scrollTop - conversation.clientHeight < FOLLOW_DISTANCE;

export function showEnd(): void {
  conversation.scrollTop = conversation.scrollHeight;
}

/** What is read. The question above it may become longer once the model has understood it. */
const draftBlock = () => conversation.querySelector(".draft");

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

/** Room above the dock, which moves it and the answer down. */
const moveDown = (distance: number) => {
  dock.style.marginTop = `${Number.parseFloat(getComputedStyle(dock).marginTop) + distance}px`;
};

/** Room at the end of the dock, so that the column can be scrolled further. */
const lengthen = (distance: number) => {
  dock.style.minHeight = `${dock.offsetHeight + distance}px`;
};

const captions = () => [...conversation.querySelectorAll<HTMLElement>(".bubble")];
const distanceBetween = (caption: Element, draft: Element) => placeOf(draft).top - placeOf(caption).top;

/** Brings a block back to where it was: by scrolling, and with room at that end of the column where there is no further. */
function hold(block: Element, top: number): void {
  /** Below 0 it is too high. */
  const tooLow = () => placeOf(block).top - top;
  const scrollBack = () => {
    conversation.scrollTop += Math.ceil(tooLow());
  };
  scrollBack();
  const isAtEnd = tooLow() > 0;
  if (isAtEnd) {
    lengthen(Math.ceil(tooLow()) + 1);
    scrollBack();
  }
  // At the beginning, or by the part of a pixel that can't be scrolled: these would add up with each caption.
  if (tooLow() < 0) moveDown(-tooLow());
}

interface Reading {
  /** Where the answer's text begins; null while it is out of sight. */
  top: number | null;
  /** The last caption in sight, and how far above the answer's text it begins. */
  caption?: { line: string | undefined; distance: number };
  followsEnd: boolean;
}

function readingNow(): Reading {
  const draft = draftBlock();
  const place = draft && placeOf(draft);
  const last = captions().at(-1);
  return {
    top: place?.isInSight ? place.top : null,
    ...(draft &&
      last &&
      placeOf(last).isInSight && {
        caption: { line: last.dataset.line, distance: distanceBetween(last, draft) },
      }),
    followsEnd: isNearEnd(),
  };
}

function restore({ top, caption, followsEnd }: Reading): void {
  const draft = draftBlock();
  if (draft && top !== null) {
    // Where something between them goes, the captions stay where they are as well. The next ones fill the gap.
    const same = caption && captions().find(({ dataset }) => dataset.line === caption.line);
    const gap = same ? caption.distance - distanceBetween(same, draft) : 0;
    if (gap > 0) moveDown(gap);
    hold(draft, Math.min(top, conversation.clientHeight));
  } else if (followsEnd) showEnd();
}

/** Makes a change above, below or in the answer. Without one in sight, the newest captions are followed. */
export function keepReading(change: () => void): void {
  // Asked first: a long new line would itself put the end out of reach.
  const before = readingNow();
  dock.removeAttribute("style");
  change();
  restore(before);
}

/** A new answer begins where the rest of it has room below. */
export function showNewAnswer(): void {
  dock.removeAttribute("style");
  showEnd();
}

/** The newest words come into sight, but never at the cost of the question and the first ones. */
export function followGrowth(): void {
  const draft = draftBlock();
  if (!draft) return;
  const { beyondEnd } = placeOf(draft);
  const answer = placeOf(draft.parentElement!);
  if (answer.isInSight) conversation.scrollTop += Math.max(0, Math.min(beyondEnd, answer.top));
}

/** The column narrows for the code, and the window can be given another size. */
export function keepReadingThroughResizes(): void {
  let before = readingNow();
  let size = "";
  let height = innerHeight;
  const sizeNow = () => `${conversation.clientWidth} ${conversation.clientHeight}`;
  conversation.addEventListener("scroll", () => {
    if (size === sizeNow()) before = readingNow();
  });
  new ResizeObserver(() => {
    size = sizeNow();
    dock.removeAttribute("style");
    const hasNewRoom = innerHeight > height && dock.offsetHeight < conversation.clientHeight;
    height = innerHeight;
    // The room between answer and captions is another one now.
    restore({ ...before, caption: undefined });
    followGrowth();
    // The answer had a small window to itself. What a larger one has beside it is for the captions.
    if (hasNewRoom && !captions().some((caption) => placeOf(caption).isInSight)) showNewAnswer();
  }).observe(conversation);
}
