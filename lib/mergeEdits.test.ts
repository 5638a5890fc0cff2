import { expect, it } from "vitest";
import { type Lost, mergeEdits, rebaseEdits } from "./mergeEdits";

const role = (id: string, company = id, start = "") => ({ id, company, start });
const cook = (company: string, ...bullets: string[]) => ({ title: "Cook", company, bullets });
const acme = (title: string, dates: string, ...bullets: string[]) => ({
  title,
  company: "Acme",
  place: "Berlin",
  workMode: "On-site",
  dates,
  bullets,
});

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
  [
    "a list to which both add the same, and one more",
    ["fintech"],
    ["fintech", "urgent"],
    ["fintech", "urgent", "visa"],
    ["fintech", "urgent", "visa"],
  ],
  [
    "an entry without an id each",
    [cook("Acme", "Bakes."), cook("Reef", "Brews.")],
    [cook("Acme", "Bakes bread."), cook("Reef", "Brews.")],
    [cook("Acme", "Bakes."), cook("Reef", "Brews tea."), cook("Tide", "Cooks.")],
    [cook("Acme", "Bakes bread."), cook("Reef", "Brews tea."), cook("Tide", "Cooks.")],
  ],
  [
    "a role without an id, above which one of them writes the next",
    [acme("Cook", "2015 - Present", "Bakes.")],
    [acme("Head cook", "2020 - Present"), acme("Cook", "2015 - 2020", "Bakes bread.")],
    [acme("Cook", "2015 - Present", "Bakes.", "Brews.")],
    [acme("Head cook", "2020 - Present"), acme("Cook", "2015 - 2020", "Bakes bread.", "Brews.")],
  ],
  [
    "one the order, the other an entry",
    [role("a"), role("b"), role("c")],
    [role("a"), role("b", "Tide"), role("c"), role("m")],
    [role("c"), role("b"), role("a")],
    [role("c"), role("m"), role("b", "Tide"), role("a")],
  ],
])("two people change %s", (_case, base, edited, current, merged) => {
  expect(mergeEdits<unknown>({ base, edited }, current)).toEqual(merged);
});

it.each<[string, unknown, unknown, unknown, unknown, Lost[]]>([
  ["the same text", { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }, [{ field: "a", theirs: 3, before: 1 }]],
  ["the same to the same", { a: 1 }, { a: 2 }, { a: 2 }, { a: 2 }, []],
  ["what was empty for one and missing for the other", { a: "" }, { a: "me" }, {}, { a: "me" }, []],
  [
    "one entry, which one of them removes",
    { list: [role("a"), role("b")] },
    { list: [role("a", "Tide")] },
    { list: [role("b", "Reef")] },
    { list: [role("a", "Tide")] },
    [
      { field: "list", theirs: role("b", "Reef"), before: role("b"), entry: { id: "b", company: "b" } },
      { field: "list", theirs: null, before: role("a"), entry: { id: "a", company: "a" } },
    ],
  ],
  [
    "the same paragraph",
    ["one", "two"],
    ["one", "zwei"],
    ["one", "deux", "three"],
    ["one", "zwei", "three"],
    [{ field: "", theirs: "deux", before: "two" }],
  ],
  [
    "the same bullet of a role without an id",
    [cook("Acme", "Bakes.", "Brews.")],
    [cook("Acme", "Bakes bread.", "Brews.")],
    [cook("Acme", "Bakes cakes.", "Brews tea.")],
    [cook("Acme", "Bakes bread.", "Brews tea.")],
    [
      {
        field: "bullets",
        theirs: "Bakes cakes.",
        before: "Bakes.",
        entry: { title: "Cook", company: "Acme" },
      },
    ],
  ],
])("of %s, it tells what is lost", (_case, base, edited, present, merged, told) => {
  const lost: Lost[] = [];
  expect(mergeEdits({ base, edited }, present, lost)).toEqual(merged);
  expect(lost).toEqual(told);
});

it.each([
  ["a text", { a: "me" }, { a: "" }],
  ["an entry that both added", ["a", "me"], ["a"]],
  ["an entry that both removed", ["a"], ["a", "b"]],
])("takes %s for settled that stands there by now", (_case, edited, base) => {
  expect(rebaseEdits<unknown>({ base, edited }, edited)).toEqual({ base: edited, edited });
});

it("goes on telling what both changed after the news has come", () => {
  const edits = { base: { a: 1, b: 1 }, edited: { a: 2, b: 1 } };
  const present = { a: 3, b: 3 };
  const rebased = rebaseEdits(edits, present);
  expect(rebased).toEqual({ base: { a: 1, b: 3 }, edited: { a: 2, b: 3 } });
  const lost: Lost[] = [];
  mergeEdits(rebased, present, lost);
  expect(lost).toEqual([{ field: "a", theirs: 3, before: 1 }]);
});

/** Numbers that are the same in each run. */
function dice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x6d2b79f5) | 0;
    return (state >>> 8) % sides;
  };
}

it.each(["texts", "entries without ids", "entries with ids"])("of %s nothing is lost unasked", (kind) => {
  const roll = dice(1);
  let words = 0;
  const word = () => `w${words++}.`;
  const entry = () => {
    if (kind === "texts") return word();
    return {
      ...cook(word(), word(), word()),
      year: word(),
      ...(kind === "entries with ids" && { id: word() }),
    };
  };
  function change(list: readonly unknown[]): unknown[] {
    const changed = [...list];
    const at = roll(list.length + 1);
    const present = changed[at];
    const rewritten = typeof present === "object" ? { ...present, company: word() } : word();
    const ways = [
      () => changed.splice(at, 0, entry()),
      () => changed.splice(at, 1),
      () => changed.splice(at, 1, ...(present ? [rewritten] : [])),
      () => changed.push(...changed.splice(at, 1)),
    ];
    ways[roll(ways.length)]!();
    return changed;
  }
  const wordsIn = (thing: unknown) => new Set(JSON.stringify(thing).match(/w\d+\./g));

  for (let tries = 0; tries < 3000; tries++) {
    const base = [entry(), entry(), entry()];
    // An answer that was lost: what both have is not in the base.
    const common = roll(3) > 0 ? base : change(base);
    const mine = change(change(common));
    const theirs = change(change(common));
    const later = change(theirs);
    const rebased = rebaseEdits({ base, edited: mine }, theirs);
    for (const [edits, present] of [
      [{ base, edited: mine }, theirs],
      [rebased, later],
    ] as const) {
      const lost: Lost[] = [];
      const merged = mergeEdits<unknown>(edits, present, lost);
      const kept = wordsIn([merged, lost]);
      // Whoever has seen a word may take it away.
      const [known, seen] = [wordsIn(edits.base), wordsIn([base, edits.edited])];
      const written = [
        ...[...wordsIn(edits.edited)].filter((one) => !known.has(one)),
        ...[...wordsIn(present)].filter((one) => !seen.has(one)),
      ];
      const missing = written.filter((one) => !kept.has(one));
      expect(missing, JSON.stringify({ edits, present, merged })).toEqual([]);
    }
  }
});
