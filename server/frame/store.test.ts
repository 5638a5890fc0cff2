import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { type Order, openStore, type Where } from "./store";

interface Line {
  id: string;
  room: string;
  at: number;
}

test.each<[Where<Line>, Order<Line>, string]>([
  [{ room: "x", at: { after: 1 } }, { orderBy: "at" }, "bca"],
  [{ room: "x", at: { from: 1, before: 3 } }, { orderBy: "at", descending: true }, "cbd"],
  [{ at: { upTo: 2, after: undefined } }, { limit: 3 }, "bcd"],
  [{}, { descending: true, limit: 1 }, "e"],
])("%j in the order %j finds %s", (where, order, ids) => {
  const folder = mkdtempSync(join(tmpdir(), "kestrova-store-"));
  const store = openStore(folder);
  onTestFinished(() => {
    store.close();
    rmSync(folder, { recursive: true, force: true });
  });
  const lines = store.collection<Line>("lines", { key: ["id"], indexes: [["room", "at"]] });
  store.write(() => {
    for (const [id, at] of Object.entries({ a: 3, b: 2, c: 2, d: 1 })) lines.put({ id, room: "x", at });
    lines.put({ id: "e", room: "y", at: 2 });
  });
  expect(
    lines
      .list(where, order)
      .map(({ id }) => id)
      .join(""),
  ).toBe(ids);
});
