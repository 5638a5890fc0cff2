import { useEffect, useEffectEvent, useId } from "react";

/**
 * What floats above what. Everything here is drawn at the end of the document's body, so that no scrolling container
 * cuts it off.
 */
export const LAYER = {
  tooltip: "z-[1300]",
  options: "z-[1200]",
  timeZones: "z-[400]",
  popup: "z-[240]",
  notice: "z-[200]",
  blocking: "z-[140]",
  /** Above every dialog: it may be about one. */
  question: "z-[135]",
  dialog: "z-[120]",
  /** Over the view, and under all that asks for an answer. */
  corner: "z-[100]",
} as const;

interface OpenLayer {
  id: string;
  escape(): void;
}

/** The newest last: Escape closes that one alone. */
const openLayers: OpenLayer[] = [];

function escapeTopLayer(event: KeyboardEvent): void {
  if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return;
  event.preventDefault();
  openLayers.at(-1)?.escape();
}

/** Without `onEscape` the layer stays, and so does all that lies below it. Returns whether it is the top one. */
export function useLayer(open: boolean, onEscape?: () => void): () => boolean {
  const id = useId();
  const close = useEffectEvent(() => onEscape?.());

  useEffect(() => {
    if (!open) return;
    if (openLayers.length === 0) window.addEventListener("keydown", escapeTopLayer);
    const layer = { id, escape: () => close() };
    openLayers.push(layer);
    return () => {
      openLayers.splice(openLayers.indexOf(layer), 1);
      if (openLayers.length === 0) window.removeEventListener("keydown", escapeTopLayer);
    };
  }, [open, id]);

  return () => openLayers.at(-1)?.id === id;
}
