import bidiFactory from "bidi-js";
import { ITEM_SEPARATOR, runsRightToLeft, withNamesWhole } from "../direction";

const bidi = bidiFactory();

/** A line as its letters stand from left to right, with its brackets turned where they have to be. */
export function inVisualOrder(line: string): string {
  const items = withNamesWhole(line)
    .split(ITEM_SEPARATOR)
    .map((item) => {
      const levels = bidi.getEmbeddingLevels(item, runsRightToLeft(item) ? "rtl" : "ltr");
      return bidi.getReorderedString(item, levels);
    });
  return items.join("");
}
