/*
 * Checks the PNG reader and the image built on it with pictures of a few pixels. One test decodes
 * a stored file whose rows use different filters. The other encodes a small square, crops it and
 * decodes the result, so writing, cropping and reading have to agree.
 */
import { expect, test } from "vitest";
import { createImage } from "./nativeImage";
import { decodePng, encodePng } from "./png";

/** Three pixels by five, each row predicted from its neighbours by another of the format's five rules. */
const predicted =
  "iVBORw0KGgoAAAANSUhEUgAAAAMAAAAFCAIAAAAPE8H1AAAANElEQVR4nGNgME6bdvJP1twLjKEdu6dNm3blyhWmUBhgXnUk9ltZmaioKAuQNy00VPPKFQA5dRWl4exdNwAAAABJRU5ErkJggg==";

test("every way to predict a row is read", () => {
  const { width, height, pixels } = decodePng(Buffer.from(predicted, "base64"))!;
  expect([width, height]).toEqual([3, 5]);
  const red = Array.from(pixels).filter((_value, index) => index % 4 === 0);
  expect(red).toEqual([0, 150, 106, 85, 235, 191, 170, 64, 20, 255, 149, 105, 84, 234, 190]);
});

test("a part of an image stays inside its edges", () => {
  // Red and green above blue and white.
  const square = encodePng({
    width: 2,
    height: 2,
    pixels: new Uint8Array([255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255]),
  });
  const image = createImage(square);
  // The crop starts at column 1 of 2, so 1 of the 5 columns asked for remains, and 2 of the 5
  // rows.
  expect(image.crop({ x: 1, y: 0, width: 5, height: 5 }).getSize()).toEqual({ width: 1, height: 2 });
  const blue = image.crop({ x: 0, y: 1, width: 1, height: 1 });
  expect([...decodePng(blue.toPNG())!.pixels]).toEqual([0, 0, 255, 255]);
  expect(createImage(Buffer.from("text")).isEmpty()).toBe(true);
});
