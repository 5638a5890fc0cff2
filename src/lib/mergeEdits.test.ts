import { expect, it } from "vitest";
import { type Lost, mergeEdits, rebaseEdits } from "./mergeEdits";

const role = (id: string, company = id, start = "") => ({ id, company, start });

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
  [
    "paragraphs, each another one",
    ["one", "two", "three"],
    ["one", "two", "drei"],
    ["eins", "two", "three"],
    ["eins", "two", "drei"],
  ],
  ["a list of their own at the same place", ["a"], ["a", "m"], ["t", "a"], ["t", "a", "m"]],
])("two people change %s", (_case, base, edited, current, merged) => {
  expect(mergeEdits<unknown>({ base, edited }, current)).toEqual(merged);
});

it.each<[string, unknown, unknown, unknown, unknown, Lost[]]>([
  ["the same text", { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }, [{ field: "a", theirs: 3 }]],
  ["the same to the same", { a: 1 }, { a: 2 }, { a: 2 }, { a: 2 }, []],
  [
    "one entry, which one of them removes",
    { list: [role("a"), role("b")] },
    { list: [role("a", "Tide")] },
    { list: [role("b", "Reef")] },
    { list: [role("a", "Tide")] },
    [
      { field: "list", theirs: role("b", "Reef") },
      { field: "list", theirs: null },
    ],
  ],
  [
    "the same paragraph",
    ["one", "two"],
    ["one", "zwei"],
    ["one", "deux"],
    ["one", "zwei"],
    [{ field: "", theirs: ["one", "deux"] }],
  ],
  [
    "a list whose entries have no names",
    [{ role: "Cook" }, { role: "Chef" }],
    [{ role: "Baker" }, { role: "Chef" }],
    [{ role: "Cook" }, { role: "Waiter" }],
    [{ role: "Baker" }, { role: "Chef" }],
    [{ field: "", theirs: [{ role: "Cook" }, { role: "Waiter" }] }],
  ],
])("of %s, it tells what is lost", (_case, base, edited, present, merged, told) => {
  const lost: Lost[] = [];
  expect(mergeEdits({ base, edited }, present, lost)).toEqual(merged);
  expect(lost).toEqual(told);
});

it("goes on telling what both changed after the news has come", () => {
  const edits = { base: { a: 1, b: 1 }, edited: { a: 2, b: 1 } };
  const present = { a: 3, b: 3 };
  const rebased = rebaseEdits(edits, present);
  expect(rebased).toEqual({ base: { a: 1, b: 3 }, edited: { a: 2, b: 3 } });
  const lost: Lost[] = [];
  mergeEdits(rebased, present, lost);
  expect(lost).toEqual([{ field: "a", theirs: 3 }]);
});
