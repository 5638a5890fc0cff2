import { EventEmitter } from "node:events";
import type { Tray as ElectronTray, NativeImage } from "electron";
import type { PartOf } from "../partOf";
import { toImage } from "../pictures/nativeImage";
import type { Menu } from "./menu";

/** The newest icon of the application. */
let shown: Tray | null = null;
export const getShownTray = () => shown;

/**
 * The icon beside the clock, as the application sees it. A browser has no place there: a hidden window comes back from
 * the task bar or with a second start instead.
 */
export class Tray extends EventEmitter implements PartOf<ElectronTray> {
  image: NativeImage;
  toolTip = "";
  title = "";
  menu: Menu | null = null;
  #isDestroyed = false;

  constructor(image: NativeImage | string) {
    super();
    this.image = toImage(image);
    if (this.image.isEmpty()) throw new Error(`Failed to load image from path '${image}'`);
    shown = this;
  }

  setImage(image: NativeImage | string): void {
    this.image = toImage(image);
  }
  setToolTip(toolTip: string): void {
    this.toolTip = toolTip;
  }
  setTitle(title: string): void {
    this.title = title;
  }
  setContextMenu(menu: unknown): void {
    this.menu = menu as Menu | null;
  }
  isDestroyed = () => this.#isDestroyed;
  destroy(): void {
    this.#isDestroyed = true;
    if (shown === this) shown = null;
  }
}
