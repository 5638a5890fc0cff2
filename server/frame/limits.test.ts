import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { expect, test } from "vitest";
import { limitJson, requireMost } from "./limits";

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
