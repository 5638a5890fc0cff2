import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import puppeteer from "puppeteer-core";
import { findChromium, sandboxSwitches } from "../platform/browser/findChromium.mjs";
import { root } from "./lib/run.mjs";

/**
 * Renders the drawings of assets/drawings into the icon files beside them. Their results are committed: run this
 * after changing a drawing (`node scripts/icons.mjs`).
 */
const assets = join(root, "assets");
const read = (name) => readFileSync(join(assets, "drawings", `${name}.svg`), "utf8");
const outlineOf = (name) => read(name).match(/ d="([^"]+)"/)[1];
/** The drawings name the bird where it belongs; it is drawn once, in two degrees of detail. */
const drawing = (name) =>
  read(name).replace("SMALL-MARK", outlineOf("small-mark")).replace("MARK", outlineOf("mark"));
const write = (name, bytes) => writeFileSync(join(assets, name), bytes);

/** Below this size only the plain drawing stays legible. */
const SMALL = 40;
const icon = (size) => drawing(size <= SMALL ? "icon-small" : "icon");
const trayFrame = (step) => drawing("tray-building").replace("STEP", step);

const browser = await puppeteer.launch({ executablePath: findChromium(), args: sandboxSwitches });
const page = await browser.newPage();

/** The drawing as a square PNG; `margin` leaves room around it. */
async function render(svg, size, margin = 0) {
  const inner = size - 2 * margin;
  const sized = svg.replace(
    "<svg ",
    `<svg style="position:absolute;inset:${margin}px;width:${inner}px;height:${inner}px" `,
  );
  await page.setViewport({ width: size, height: size });
  await page.setContent(`<body style="margin:0;background:transparent">${sized}`);
  return Buffer.from(await page.screenshot({ omitBackground: true }));
}

/** A Windows icon of PNG images: a directory with an entry for each, then the images. */
async function renderIco(svgFor, sizes) {
  const images = [];
  for (const size of sizes) images.push(await render(svgFor(size), size));
  const directory = Buffer.alloc(6 + 16 * sizes.length);
  directory.writeUInt16LE(1, 2);
  directory.writeUInt16LE(sizes.length, 4);
  let offset = directory.length;
  images.forEach((image, index) => {
    const entry = 6 + 16 * index;
    // 256 is written as 0.
    directory.writeUInt8(sizes[index] % 256, entry);
    directory.writeUInt8(sizes[index] % 256, entry + 1);
    directory.writeUInt16LE(1, entry + 4);
    directory.writeUInt16LE(32, entry + 6);
    directory.writeUInt32LE(image.length, entry + 8);
    directory.writeUInt32LE(offset, entry + 12);
    offset += image.length;
  });
  return Buffer.concat([directory, ...images]);
}

/** The macOS names for the sizes of an icon; those of 32, 64, 256 and 512 stand for half the size on fine screens. */
const icnsTypes = [
  ["ic11", 32],
  ["ic12", 64],
  ["ic07", 128],
  ["ic13", 256],
  ["ic08", 256],
  ["ic14", 512],
  ["ic09", 512],
  ["ic10", 1024],
];

async function renderIcns(svgFor) {
  const parts = [];
  for (const [type, size] of icnsTypes) {
    const image = await render(svgFor(size), size);
    const head = Buffer.from(`${type}\0\0\0\0`);
    head.writeUInt32BE(image.length + head.length, 4);
    parts.push(head, image);
  }
  const head = Buffer.from("icns\0\0\0\0");
  head.writeUInt32BE(
    parts.reduce((sum, part) => sum + part.length, head.length),
    4,
  );
  return Buffer.concat([head, ...parts]);
}

/** A tray icon: on Windows it fills its place, elsewhere it stands free in a bar 22 high. */
async function writeTrayIcon(name, svg) {
  write(`${name}.ico`, await renderIco(() => svg, [16, 20, 24, 32, 48]));
  write(`${name}.png`, await render(svg, 22, 2));
  write(`${name}@2x.png`, await render(svg, 44, 4));
}

write("icon.ico", await renderIco(icon, [16, 20, 24, 32, 48, 64, 128, 256]));
write("icon.icns", await renderIcns(icon));
write("icon.png", await render(icon(512), 512));
write("docs.ico", await renderIco(() => drawing("docs"), [16, 24, 32, 48, 64, 256]));
write("docs.png", await render(drawing("docs"), 64));
await writeTrayIcon("tray", drawing("icon-small"));
for (let step = 0; step < 12; step += 1) await writeTrayIcon(`tray-building-${step + 1}`, trayFrame(step));

await browser.close();
