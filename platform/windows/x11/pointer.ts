import type { Point } from "electron";
import { connectDisplay, words } from "./connection";

const QUERY_POINTER = 38;

/** Over whichever window it is. The browser counts `desktopWidth` of its own pixels where the display counts its. */
export async function queryPointer(desktopWidth: number): Promise<Point | null> {
  const display = await connectDisplay();
  const reply = await display?.ask(QUERY_POINTER, words(display.root));
  if (!display || !reply) return null;
  const [x, y] = [16, 18].map((at) => Math.round((reply.readInt16LE(at) * desktopWidth) / display.width));
  return { x, y };
}
