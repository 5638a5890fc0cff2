/*
 * Draws square logos and encodes them as PNG with nothing but zlib. drawLogo picks a shape and a
 * colour by number, asks coverage how much of each pixel the mark fills, and collects the pixels
 * row by row; png and chunk wrap those bytes into a file. The same number gives the same picture,
 * as nothing is random.
 */
import { crc32, deflateSync } from "node:zlib";
import type { StoredFile } from "../frame/store";

const SIZE = 96;
/** Points looked at along each side of a pixel, for smooth edges. */
const FINENESS = 3;

type Shape = (x: number, y: number) => boolean;
const disc =
  (cx: number, cy: number, radius: number): Shape =>
  (x, y) =>
    Math.hypot(x - cx, y - cy) < radius;

/** Marks on a field from -1 to 1, y pointing down. */
const SHAPES: Shape[] = [
  (x, y) => Math.abs(Math.hypot(x, y) - 0.42) < 0.14,
  (x, y) => Math.abs(x) + Math.abs(y) < 0.6 && !(Math.abs(x) + Math.abs(y) < 0.28),
  (x, y) =>
    Math.abs(y - 0.22 * Math.sin(x * 5) + 0.2) < 0.11 || Math.abs(y - 0.22 * Math.sin(x * 5) - 0.2) < 0.11,
  (x, y) =>
    y < 0.5 && [-0.36, 0, 0.36].some((bar, index) => Math.abs(x - bar) < 0.12 && y > 0.2 - index * 0.32),
  (x, y) => y < 0.4 && (y > Math.abs(x + 0.18) * 1.5 - 0.5 || y > Math.abs(x - 0.36) * 1.5 - 0.1),
  (x, y) => disc(-0.2, 0, 0.42)(x, y) !== disc(0.2, 0, 0.42)(x, y),
  (x, y) => disc(0, 0, 0.55)(x, y) && !disc(0.24, -0.14, 0.46)(x, y),
  (x, y) =>
    [0, 1, 2].some((turn) =>
      disc(0.32 * Math.cos(turn * 2.1 - 1.57), 0.32 * Math.sin(turn * 2.1 - 1.57), 0.22)(x, y),
    ),
  (x, y) => Math.max(Math.abs(x), Math.abs(x) / 2 + Math.abs(y) * 0.87) < 0.5 && Math.abs(x - y) > 0.1,
  (x, y) => disc(0.3, 0.3, 0.78)(x, y) && disc(-0.3, -0.3, 0.78)(x, y) && Math.abs(x + y) > 0.07,
];
/**
 * Each has to be a # and six hex digits, since drawLogo cuts the three channels out at fixed
 * places.
 */
const COLORS = [
  "#0f766e",
  "#1d4ed8",
  "#7c3aed",
  "#be123c",
  "#b45309",
  "#15803d",
  "#0e7490",
  "#a21caf",
  "#4338ca",
  "#c2410c",
];

/** The mark of a made-up company; `number` tells them apart. */
export function drawLogo(name: string, number: number): StoredFile {
  const isInside = SHAPES[number % SHAPES.length];
  // Times 3 walks through all ten colours before one repeats, and the added tens shift the colour
  // on the next round. Numbers 0 and 10 share a shape but get colours 0 and 1, so a pair of shape
  // and colour first returns after a hundred numbers.
  const color = COLORS[(number * 3 + Math.floor(number / SHAPES.length)) % COLORS.length];
  const channels = [1, 3, 5].map((at) => Number.parseInt(color!.slice(at, at + 2), 16));
  const rows: number[] = [];
  for (let row = 0; row < SIZE; row++) {
    rows.push(0);
    for (let column = 0; column < SIZE; column++) {
      const share = coverage(isInside!, column, row);
      // A share of 1 gives white and 0 the plain colour: a channel of 15 with 4 of 9 points inside
      // becomes 122.
      for (const channel of channels) rows.push(Math.round(channel + (255 - channel) * share));
    }
  }
  return { type: "image/png", name, bytes: png(Buffer.from(rows)) };
}

function coverage(isInside: Shape, column: number, row: number): number {
  let inside = 0;
  for (let point = 0; point < FINENESS ** 2; point++) {
    const x = column + (0.5 + (point % FINENESS)) / FINENESS;
    const y = row + (0.5 + Math.floor(point / FINENESS)) / FINENESS;
    if (isInside((x / SIZE) * 2 - 1, (y / SIZE) * 2 - 1)) inside++;
  }
  return inside / FINENESS ** 2;
}

/** Eight bits for each of three colours, every row begun with a 0 for "no filter". */
function png(rows: Buffer): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIZE, 0);
  header.writeUInt32BE(SIZE, 4);
  header.set([8, 2], 8);
  // latin1 writes the first character as one byte, where UTF-8 would write two and spoil the
  // signature.
  const signature = Buffer.from("\x89PNG\r\n\x1a\n", "latin1");
  return Buffer.concat([signature, chunk("IHDR", header), chunk("IDAT", deflateSync(rows)), chunk("IEND")]);
}

function chunk(type: string, content = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(type, "latin1"), content]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(content.length, 0);
  // The checksum covers the type and the content but not the length.
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}
