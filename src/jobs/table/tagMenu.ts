/** The rules of the menu that tags a job. Letter case never tells two tags apart. */
const collator = new Intl.Collator();

export function sameTag(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}

export function hasTag(tags: readonly string[], tag: string): boolean {
  return tags.some((other) => sameTag(other, tag));
}

/** Those that contain the text, beginning with those that begin with it. */
export function findTags(available: readonly string[], text: string): string[] {
  const wanted = text.trim().toLowerCase();
  const startsLater = (tag: string) => Number(!tag.toLowerCase().startsWith(wanted));
  return available
    .filter((tag) => tag.toLowerCase().includes(wanted))
    .sort((a, b) => startsLater(a) - startsLater(b) || collator.compare(a, b));
}

export function toggleTag(tags: readonly string[], tag: string): string[] {
  const index = tags.findIndex((other) => sameTag(other, tag));
  return index < 0 ? [...tags, tag] : tags.toSpliced(index, 1);
}

const WINDOW_MARGIN = 12;

/** One coordinate of the menu's corner, moved so that the menu stays inside the window. */
export function keepInWindow(pointer: number, menuSize: number, windowSize: number): number {
  return Math.max(WINDOW_MARGIN, Math.min(pointer, windowSize - menuSize - WINDOW_MARGIN));
}
