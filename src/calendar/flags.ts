import { useEffect } from "react";
import { useStore } from "#kit";
import { createStore, patchStore } from "#lib/store";

/** Three times the size at which it is shown, for dense screens. */
const SIZE = { width: 42, height: 32 };

/** By the address of the drawing. */
const pictures = createStore<Record<string, string>>({});
const asked = new Set<string>();

async function paintFlag(src: string): Promise<void> {
  asked.add(src);
  const drawing = Object.assign(new Image(), { src });
  await drawing.decode();
  const canvas = Object.assign(document.createElement("canvas"), SIZE);
  canvas.getContext("2d")?.drawImage(drawing, 0, 0, SIZE.width, SIZE.height);
  patchStore(pictures, { [src]: canvas.toDataURL() });
}

/** A flag is a drawing, which the browser draws anew for every name that carries it. A full week takes a picture of it. */
export function useFlagPicture(src: string | undefined): string | undefined {
  useEffect(() => {
    // Where no picture can be made, the drawing stays.
    if (src && !asked.has(src)) paintFlag(src).catch(() => {});
  }, [src]);
  return useStore(pictures, (known) => src && (known[src] ?? src));
}
