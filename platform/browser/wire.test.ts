/*
 * Sends values through `pack` and straight back through `unpack`, checking that they come out
 * equal, that a view brings only its own bytes, and that functions are refused.
 */
import { expect, test } from "vitest";
import { pack, unpack } from "./wire";

test.each([
  ["text beyond ASCII", "Größe ✓ 😀"],
  [
    "what JSON has no word for",
    [undefined, Number.NaN, Number.NEGATIVE_INFINITY, 12n, new Date(5), new Set([1])],
  ],
  ["records that look like our own marks", { $: "undefined", value: { $: 1 } }],
  [
    "buffers among other values",
    { file: new Uint8Array([0, 255, 7]).buffer, at: [new Float32Array([1.5]), null] },
  ],
  ["an empty buffer", [new Uint8Array(0), new Uint8Array([9])]],
])("%s arrives as it left", (_name, value) => {
  expect(unpack(pack(value))).toEqual(value);
});

test("a part of a larger buffer crosses without its neighbours", () => {
  // `subarray(7)` skips "secret|", so five of the twelve bytes remain, and the result's buffer
  // must hold just those.
  const bytes = unpack(pack(Buffer.from("secret|shown").subarray(7))) as Uint8Array;
  expect(bytes.buffer.byteLength).toBe(5);
  expect(Buffer.from(bytes).toString()).toBe("shown");
});

test("functions are refused", () => {
  expect(() => pack({ call() {} })).toThrow("could not be cloned");
});
