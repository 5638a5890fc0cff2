import type { Rectangle } from "electron";
import type { RegionSelection } from "#bridge";
import { event, oneWay, type PageBridge } from "#bridge/kinds";
import type { DesktopUnion } from "./desktop";

/** What one picker window knows of the selection; the others show the same. Counted from the union's corner. */
export interface PickerPeerState {
  /** A drag is in progress. */
  down: boolean;
  /** There is a finished selection. */
  hasSel: boolean;
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** What a picker page is built for. */
export interface PickerLayout extends DesktopUnion {
  /** The displays that have a screenshot, which comes when the page has loaded. */
  layers: Rectangle[];
  /** The display that this window covers. The window itself may not have its full size yet. */
  viewport: { ox: number; oy: number; width: number; height: number };
  /** Whether title and hint show here: they do on the primary display. */
  showChrome: boolean;
  /** Whether a double-click takes the whole display. */
  picksDisplays: boolean;
}

/** What a picker page can say to the main process, and hear of the other windows. */
export const regionSelectMembers = {
  confirm: oneWay<[selection: RegionSelection]>("region-select:confirm"),
  cancel: oneWay<[]>("region-select:cancel"),
  publishPickerState: oneWay<[state: PickerPeerState]>("region-picker:publish-state"),
  subscribePickerState: event<PickerPeerState>("region-picker:state"),
} as const;

declare global {
  interface Window {
    __regionSelect: PageBridge<typeof regionSelectMembers>;
    /** Gives a layer its screenshot; the main process calls it. */
    showScreenshot(layer: number, address: string): Promise<void>;
  }
}
