/** The screen captures that wait for the next reply, and one of them at full size. */
import type { OverlayCapture } from "#bridge";
import { button, byId, div, fill } from "./dom";
import { ask, bridge, requestOverlayInteractive } from "./modes";

const lightbox = byId("lightbox");

const picture = (src: string) =>
  Object.assign(new Image(), { src, alt: "Screenshot preview", draggable: false });

export function closeLightbox(): void {
  lightbox.hidden = true;
  fill(lightbox);
}

function openLightbox(dataUrl: string): void {
  fill(lightbox, picture(dataUrl), button("lightbox-close", { onClick: closeLightbox }, "Close"));
  lightbox.hidden = false;
  requestOverlayInteractive(true);
}

function thumbnailOf({ id, dataUrl }: OverlayCapture): HTMLElement {
  return div(
    "capture",
    button("capture-picture", { onClick: () => openLightbox(dataUrl) }, picture(dataUrl)),
    button(
      "capture-remove",
      { label: "Remove", onClick: () => id && ask(bridge.removeCapture({ id })) },
      "×",
    ),
  );
}

export function renderCaptureDock(captures: OverlayCapture[]): void {
  byId("captures").hidden = captures.length === 0;
  fill(byId("captures"), ...captures.map(thumbnailOf));
}

export function followLightbox(): void {
  lightbox.addEventListener("click", ({ target }) => target === lightbox && closeLightbox());
}
