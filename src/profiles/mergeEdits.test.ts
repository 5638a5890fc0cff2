/*
 * Checks mergeEdits with pairs of changes to the same base, one made here and one elsewhere, over
 * plain fields, nested records, lists with ids and lists of words.
 */
import { expect, it } from "vitest";
import { mergeEdits } from "./mergeEdits";

/**
 * The company defaults to the id, so a case that sets a start has to repeat it: role("a", "a",
 * "2020") changes the start alone.
 */
const role = (id: string, company = id, start = "") => ({ id, company, start });

// Each row is a name, the base, the edited, the current and the expected value. In "words", Go
// goes because it was removed there and untouched here, and Rust comes last as an addition from
// there.
it.each([
  ["a field each", { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 2 }, { a: 2, b: 2 }],
  ["the same field", { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  [
    "deep inside",
    { c: { x: "", y: "" } },
    { c: { x: "me", y: "" } },
    { c: { x: "", y: "you" } },
    { c: { x: "me", y: "you" } },
  ],
  [
    "fields of one entry",
    [role("a")],
    [role("a", "Tide")],
    [role("a", "a", "2020")],
    [role("a", "Tide", "2020")],
  ],
  [
    "an entry each",
    [role("a")],
    [role("a"), role("m")],
    [role("a"), role("t")],
    [role("a"), role("m"), role("t")],
  ],
  [
    "one removed here",
    [role("a"), role("b")],
    [role("b")],
    [role("a"), role("b", "Tide")],
    [role("b", "Tide")],
  ],
  [
    "one removed there",
    [role("a"), role("b")],
    [role("a", "Tide"), role("b")],
    [role("a")],
    [role("a", "Tide")],
  ],
  [
    "one removed there while it is edited here",
    [role("a"), role("b")],
    [role("a"), role("b", "Tide")],
    [role("a")],
    [role("a"), role("b", "Tide")],
  ],
  [
    "moved here",
    [role("a"), role("b")],
    [role("b"), role("a")],
    [role("a", "Tide"), role("b")],
    [role("b"), role("a", "Tide")],
  ],
  ["words", ["Go", "SQL"], ["Go", "SQL", "React"], ["SQL", "Rust"], ["SQL", "React", "Rust"]],
])("two people change %s", (_case, base, edited, current, merged) => {
  expect(mergeEdits<unknown>({ base, edited }, current)).toEqual(merged);
});
