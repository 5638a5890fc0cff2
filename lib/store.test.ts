import { expect, test } from "vitest";
import { createStore, derive, onChange, patchStore, sameShallow } from "./store";

test("what follows from other state is worked out once, and told only when it changes", () => {
  const people = createStore({ names: ["Mara", "Theo"], hovered: "" });
  const limit = createStore(1);
  let worked = 0;
  const shown = derive([people, limit], ({ names }, count) => {
    worked += 1;
    return names.slice(0, count);
  });
  const told: string[][] = [];
  const end = onChange(shown, (names, before) => told.push([...before, "→", ...names]));

  patchStore(people, { hovered: "Theo" });
  patchStore(people, { names: ["Mara", "Priya"] });
  expect(told).toEqual([]);
  limit.set(2);
  expect(told).toEqual([["Mara", "→", "Mara", "Priya"]]);
  const before = worked;
  expect(shown.get()).toBe(shown.get());
  expect(worked).toBe(before);
  end();
  limit.set(1);
  expect(told).toHaveLength(1);
});

test.each([
  [[1, 2], [1, 2], true],
  [{ a: 1 }, { a: 1, b: undefined }, false],
  [[], {}, false],
  [new Set([1]), new Set([2]), false],
  [null, {}, false],
])("%o and %o hold the same: %s", (a, b, same) => {
  expect(sameShallow(a, b)).toBe(same);
});
