import { expect, test } from "vitest";
import { placeEmojiPicker } from "./EmojiPicker";
import {
  applyComposerFormat,
  type ComposerFormat,
  completeMention,
  mentionQueryOf,
  suggestMentions,
} from "./editing";

// What stands between ‹ and › is selected.
test.each<[ComposerFormat, string, string]>([
  ["bold", "a ‹›", "a **‹text›**"],
  ["strike", "‹a› b", "~‹a›~ b"],
  ["link", "‹›", "[link text](‹https://›)"],
  ["ordered-list", "‹- a\n* b\n7. c›", "1. a\n2. b\n3. c‹›"],
  ["bullet-list", "a\n‹›", "a\n- List item‹›"],
  ["quote", "a ‹b› c", "a \n> b‹› c"],
  ["code-block", "‹›", "```\ncode\n```‹›"],
])("%s makes %j into %j", (format, before, after) => {
  const edit = applyComposerFormat(
    before.replace(/[‹›]/g, ""),
    before.indexOf("‹"),
    before.indexOf("›") - 1,
    format,
  );
  const { nextValue: text, nextSelectionStart: start, nextSelectionEnd: end } = edit;
  expect(`${text.slice(0, start)}‹${text.slice(start, end)}›${text.slice(end)}`).toBe(after);
});

test("a mention is completed only at the end of the text", () => {
  const people = Array.from({ length: 12 }, (_, index) => ({
    clientId: `${index}`,
    fullName: `Ann Lee${index}`,
  }));
  expect(["@", "hi @Ann.L", "@ann and", "me@ann"].map(mentionQueryOf)).toEqual([
    "",
    "ann.l",
    undefined,
    undefined,
  ]);
  expect(suggestMentions("", people)).toHaveLength(8);
  expect(suggestMentions("n.lee11", people)).toEqual([people[11]]);
  expect(completeMention("hi @an", people[0])).toBe("hi @Ann.Lee0 ");
  expect(completeMention("hi @an")).toBe("hi ");
});

test("the emoji picker stays inside the window", () => {
  const view = { width: 800, height: 600 };
  expect(placeEmojiPicker({ top: 100, bottom: 130, right: 100 }, view)).toEqual({ top: 136, left: 8 });
  expect(placeEmojiPicker({ top: 550, bottom: 580, right: 800 }, view)).toEqual({ top: 412, left: 568 });
});
