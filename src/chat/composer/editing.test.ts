/*
 * Checks the pure text functions behind the composer, and where the emoji picker is placed.
 * Formatting cases write the selection into the strings themselves, so one expected string covers
 * both the new text and the new selection.
 */
import { expect, test } from "vitest";
import { placeEmojiPicker } from "./EmojiPicker";
import {
  applyComposerFormat,
  type ComposerFormat,
  completeMention,
  searchMention,
  withinLimit,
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
  // The end loses one because "‹" stood before it. In "a ‹b› c" the marks are at 2 and 4; without
  // them the text is "a b c" and the selection runs from 2 to 3, which is "b".
  const edit = applyComposerFormat(
    before.replace(/[‹›]/g, ""),
    before.indexOf("‹"),
    before.indexOf("›") - 1,
    format,
  );
  // The marks are put back at the returned selection, so a wrong caret fails the test even where
  // the text is right.
  const { nextValue: text, nextSelectionStart: start, nextSelectionEnd: end } = edit;
  expect(`${text.slice(0, start)}‹${text.slice(start, end)}›${text.slice(end)}`).toBe(after);
});

test("a mention is completed only at the end of the text", () => {
  const people = Array.from({ length: 12 }, (_, index) => ({
    clientId: `${index}`,
    fullName: `Ann Lee${index}`,
  }));
  const find = (text: string) => searchMention(text, people)?.suggestions;
  // A bare "@" is an empty query that fits all twelve people, and the list is cut to eight.
  expect(find("@")).toHaveLength(8);
  // The dotted form of the name is matched too, and "11" at its end leaves a single person.
  expect(find("hi @Ann.Lee11")).toEqual([people[11]]);
  // No open mention gives undefined, while a plain ASCII query that fits nobody gives an empty
  // list.
  expect(["@ann and", "me@ann", "@bob"].map(find)).toEqual([undefined, undefined, []]);
  expect(completeMention("hi @an", people[0])).toBe("hi @Ann.Lee0 ");
  expect(completeMention("hi @an")).toBe("hi ");
});

test.each([
  ["@Jürg", "Jürgen Groß"],
  ["ねえ @佐藤", "佐藤 花子"],
  ["@محم", "محمد کریمی"],
  ["@संदी", "संदीप थापा"],
])("%s finds %s, and is completed with what every server reads", (text, fullName) => {
  const person = { clientId: "3f2a91c07b", fullName, username: "handle" };
  expect(searchMention(text, [person])?.suggestions).toEqual([person]);
  expect(completeMention(text, person)).toBe(text.replace(/@.*/, "@handle "));
});

test.each(["@山田さん明日の面接はオンラインです", "明天 @所有人请准备好简历", "@ทุกคนพรุ่งนี้สัมภาษณ์"])(
  "%s is a sentence, which no key takes away",
  (text) => {
    expect(searchMention(text, [{ clientId: "3f2a91c07b", fullName: "佐藤 花子" }])).toBeUndefined();
  },
);

test("a text over the limit loses nothing to the next key, and can only get shorter", () => {
  const [full, long] = ["a".repeat(12_000), "a".repeat(16_000)];
  expect(withinLimit(`${full}b`, full)).toBe(full);
  expect(withinLimit(`${long}b`, long)).toBe(long);
  // One character less gives 15,999, which is accepted as it is and not cut down to the limit.
  expect(withinLimit(long.slice(1), long)).toBe(long.slice(1));
});

test("the emoji picker stays inside the window", () => {
  const view = { width: 800, height: 600 };
  // With room below, the picker starts 6 under the button's bottom edge of 130. Near the window's
  // lower edge it starts above the button instead, at 412 against a top of 550.
  expect(placeEmojiPicker({ top: 100, bottom: 130, right: 100 }, view)).toEqual({ top: 136, left: 8 });
  expect(placeEmojiPicker({ top: 550, bottom: 580, right: 800 }, view)).toEqual({ top: 412, left: 568 });
});
