import { EventEmitter } from "node:events";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { expect, test } from "vitest";
import { limitJson, openLine, requireMost } from "./limits";

const many = (entry: string, count: number) => `[${Array(count).fill(entry).join(",")}]`;

test.each([
  [many("{}", 90_000), 413],
  [`${"[".repeat(201)}${"]".repeat(201)}`, 400],
  [many("[[]]", 20_000), "passes"],
  // Commas and brackets of a text are none, also behind an escaped quote that two pieces share.
  [JSON.stringify({ file: `\\"[{,${'\\",'.repeat(200_000)}` }), "passes"],
  [JSON.stringify([`\\`, ...Array(100_001).fill(0)]), 413],
])("a body of many or deep values is broken off before it is read (%#)", async (body, answer) => {
  for (const size of [1, 7, 65_536]) {
    const bytes = Buffer.from(body);
    const pieces = Array.from({ length: Math.ceil(bytes.length / size) }, (_, index) =>
      bytes.subarray(index * size, (index + 1) * size),
    );
    const read = text(Readable.from(pieces).compose(limitJson()));
    if (answer === "passes") expect((await read) === body).toBe(true);
    else await expect(read).rejects.toMatchObject({ status: answer });
  }
});

test.each([
  [{ jobIds: ["a", "b", "c"] }, '"jobIds" may have 2 entries'],
  [{ state: [{ text: "too long" }] }, '"text" may have 5 characters'],
  [{ state: { jobIds: ["a", "b"], text: "short", others: ["a", "b", "c"] } }, null],
])("a route refuses what is beyond its own limits, wherever it stands (%#)", (body, error) => {
  const check = () => requireMost(body, { jobIds: 2, text: 5 });
  if (error) expect(check).toThrow(error);
  else check();
});

/** What a line is told of somebody who waits, until they hang up. */
const asker = () => Object.assign(new EventEmitter(), { destroyed: false });

test("a line lets in what there is room for, first whoever was served longest ago, and nobody who has left", async () => {
  const enter = openLine({ atOnce: 10, each: 6, mostWaiting: 3 });
  const inside: Record<string, () => void> = {};
  const join = (person: string, size: number, from = asker()) =>
    enter(person, from, size).then((leave) => {
      inside[`${person} ${size}`] = leave;
    });
  const impatient = asker();
  const left = join("cy", 6, impatient);
  const waiting = [join("ann", 4), join("ann", 2), join("ann", 1), join("ann", 3)];
  await expect.poll(() => Object.keys(inside)).toEqual(["cy 6", "ann 4"]);
  await left;

  void join("ben", 4);
  const gone = asker();
  const refused = join("dan", 6, gone);
  gone.emit("close");
  await expect(refused).rejects.toMatchObject({ status: 408 });
  await expect(join("ann", 1)).rejects.toMatchObject({ code: "SYSTEM_RATE_LIMIT_EXCEEDED" });

  // Ann came first, but was served last.
  inside["cy 6"]!();
  await expect.poll(() => Object.keys(inside)).toEqual(["cy 6", "ann 4", "ben 4", "ann 2"]);
  inside["ben 4"]!();
  inside["ann 4"]!();
  await Promise.all(waiting);
});

test("strangers from ever new addresses don't keep out whoever has been in before", async () => {
  const enter = openLine({ atOnce: 1, each: 1 });
  const end = await enter("ann", asker());
  const again = enter("ann", asker());
  let strangers = 0;
  const send = async () => {
    const leave = await enter(`stranger ${++strangers}`, asker());
    if (strangers < 1000) void send();
    leave();
  };
  void send();
  end();
  await again;
  expect(strangers).toBeLessThan(20);
});
