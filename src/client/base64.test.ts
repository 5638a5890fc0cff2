import { expect, test } from "vitest";
import { readFileAsBase64 } from "./base64";

test("a file longer than one piece comes back byte for byte", async () => {
  const bytes = Uint8Array.from({ length: 100_001 }, (_, index) => index % 256);
  const text = await readFileAsBase64(new Blob([bytes]));
  expect(text).toBe(Buffer.from(bytes).toString("base64"));
});
