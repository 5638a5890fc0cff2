/*
 * Exercises the record store on real database files in temporary folders, through what its callers
 * see: lists, held values, searches and thrown errors. A shared helper opens a store with one
 * collection, which the tests change inside writes before they compare results. Some tests close
 * the store and open its folder again, to see what the disk alone carries over.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { type CollectionFields, type Order, openStore, type Where } from "./store";

interface Line {
  id: string;
  room: string;
  at: number;
}

/**
 * Given the folder of an earlier store, it opens the same database again. Close the earlier one
 * first, as a store locks its database exclusively.
 */
function open(
  folder = mkdtempSync(join(tmpdir(), "kestrova-store-")),
  more: Partial<CollectionFields<Line, number>> = {},
  searchRoom?: number,
) {
  const store = openStore(folder, searchRoom);
  // A test may have closed its store already: a second close returns at once, and force accepts a
  // folder that is gone.
  onTestFinished(() => {
    store.close();
    rmSync(folder, { recursive: true, force: true });
  });
  const lines = store.collection<Line, number>("lines", {
    key: ["room", "id"],
    indexes: [["room", "at"]],
    hold: ({ at }) => at,
    ...more,
  });
  // Works only inside a write; the collection throws otherwise.
  const put = (entries: object) => {
    for (const [id, at] of Object.entries(entries)) lines.put({ id, room: "x", at });
  };
  return { folder, store, lines, put, held: () => Object.fromEntries(lines.held("x")) };
}

// Equal values fall back on the order of writing, which descending turns round too: b and c both
// have 2, so they come as "bc" in the first case and as "cb" in the second. A bound that is
// undefined is no bound.
test.each<[Where<Line>, Order<Line>, string]>([
  [{ room: "x", at: { after: 1 } }, { orderBy: "at" }, "bca"],
  [{ room: "x", at: { from: 1, before: 3 } }, { orderBy: "at", descending: true }, "cbd"],
  [{ at: { upTo: 2, after: undefined } }, { limit: 3 }, "bcd"],
  [{}, { descending: true, limit: 1 }, "e"],
])("%j in the order %j finds %s", (where, order, ids) => {
  const { store, lines, put } = open();
  store.write(() => {
    put({ a: 3, b: 2, c: 2, d: 1 });
    lines.put({ id: "e", room: "y", at: 2 });
  });
  expect(
    lines
      .list(where, order)
      .map(({ id }) => id)
      .join(""),
  ).toBe(ids);
});

test("what is held follows each write, and a failed one leaves no trace", () => {
  const { store, lines, put, held } = open();
  store.write(() => put({ a: 0, b: 2, c: 3 }));
  const before = JSON.stringify(held());
  const fail = () =>
    store.write(() => {
      put({ a: 1, b: 20, d: 4 });
      lines.remove({ id: "a" });
      put({ a: 10, c: 30 });
      expect(held()).toEqual({ a: 10, b: 20, c: 30, d: 4 });
      throw new Error("refused");
    });
  expect(fail).toThrow("refused");
  // Compared as text because toEqual ignores the order of keys, which a rollback must bring back
  // as well.
  expect(JSON.stringify(held())).toBe(before);
  store.write(() => lines.remove({ id: "b" }));
  expect(held()).toEqual({ a: 0, c: 3 });
});

test("on a full disk, what is vital is done with the room that was kept back, all else refused", () => {
  const { store, put, held } = open();
  const writeOnFullDisk = (vital: boolean) => {
    // Stands outside the work, so only the first attempt fails and the repeated one goes through.
    let isFull = true;
    store.write(() => {
      put({ [`${vital}`]: 1 });
      if (isFull) {
        isFull = false;
        throw Object.assign(new Error("database or disk is full"), { code: "SQLITE_FULL" });
      }
    }, vital);
  };
  expect(() => writeOnFullDisk(false)).toThrow("full");
  writeOnFullDisk(true);
  expect(held()).toEqual({ true: 1 });
});

test("a group is read in pieces, in the order in which it was written, whatever changes meanwhile", async () => {
  const first = open();
  const entries = Object.fromEntries(Array.from({ length: 20_000 }, (_, index) => [`line ${index}`, index]));
  first.store.write(() => first.put(entries));
  first.store.close();

  const { store, lines, put, held } = open(first.folder);
  let turns = 0;
  // Gets a turn only if loading pauses between its pieces; the first turn writes, later ones just
  // count.
  const counting = setInterval(() => {
    turns += 1;
    if (turns > 1) return;
    store.write(() => {
      lines.remove({ id: "line 0" });
      lines.remove({ id: "line 19999" });
      put({ "line 1": -1, "line 19998": -1, new: 1 });
    });
  });
  await store.load("x");
  clearInterval(counting);
  expect(turns).toBeGreaterThan(0);
  const { "line 0": _first, "line 19999": _last, ...rest } = entries;
  const expected = { ...rest, "line 1": -1, "line 19998": -1, new: 1 };
  expect(JSON.stringify(held())).toBe(JSON.stringify(expected));
});

test("what is held apart on the disk is never out of date, whichever program wrote last", () => {
  const first = open(undefined, { shelfVersion: 1 });
  first.store.write(() => first.put({ a: 1, b: 2, c: 3 }));
  first.store.write(() => first.put({ a: 4 }));
  first.store.close();

  // Opened without a version, this store doesn't fill the shelf; the triggers left in the database
  // drop the rows of b and c from it.
  const older = open(first.folder);
  older.store.write(() => {
    older.put({ b: 5, d: 6 });
    older.lines.remove({ id: "c" });
  });
  older.store.close();

  const again = open(first.folder, { shelfVersion: 1 });
  expect(again.held()).toEqual({ a: 4, b: 5, d: 6 });
  again.store.close();
  // With the version left at 1, the counts would match and the old 4, 5 and 6 would be read.
  const newer = open(first.folder, { shelfVersion: 2, hold: ({ at }) => -at });
  expect(newer.held()).toEqual({ a: -4, b: -5, d: -6 });
});

test("what is read one by one leaves out what has gone, and holds nothing of others that came in its place", () => {
  const { store, lines, put } = open();
  store.write(() => put({ a: 1, b: 2, c: 3 }));
  const reading = lines.each({ room: "x" })[Symbol.iterator]();
  // The row numbers are collected at this first step, so it has to come before the write.
  expect(reading.next().value).toMatchObject({ id: "a" });
  store.write(() => {
    lines.remove({ room: "x", id: "c" });
    // Takes over row number 3 from c; only the repeated condition on the room keeps it out.
    lines.put({ id: "secret", room: "y", at: 4 });
  });
  expect([...{ [Symbol.iterator]: () => reading }]).toEqual([{ id: "b", room: "x", at: 2 }]);
  expect([...lines.each()]).toHaveLength(3);
});

test.each([
  ["in memory", undefined],
  ["where it is too long for that, on the disk", 100],
  ["where others need the room, too", 12_000],
])("whole records are searched %s, and follow each write", async (_where, room) => {
  const { store, lines, put } = open(undefined, { searched: true }, room);
  // Each record is some 35 characters of JSON, so the hundred of them far exceed a room of 100.
  const entries = Object.fromEntries(Array.from({ length: 100 }, (_, index) => [`line ${index}`, index]));
  store.write(() => {
    put(entries);
    lines.put({ id: "far", room: "y", at: 99 });
  });
  const find = async (group = "x") => [...(await lines.search(group, ({ at }) => at > 97))];
  expect([await find(), await find("y")]).toEqual([["line 98", "line 99"], ["far"]]);
  store.write(() => {
    put({ "line 1": 98 });
    lines.remove({ id: "line 98" });
  });
  expect([await find(), await find("y")]).toEqual([["line 1", "line 99"], ["far"]]);
});
