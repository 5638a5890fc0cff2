/** Which profiles and Google calendars are hidden, as this device remembers it. */
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, distinctTexts } from "#lib/values";

/**
 * Reading and saving share this key. Under a changed key, the choices saved earlier would no
 * longer be found.
 */
const LEGEND_VISIBILITY_KEY = "kestrova.interviews-legend-visibility.v1";

export interface LegendVisibility {
  hiddenProfileKeys: string[];
  hiddenGoogleCalendarKeys: string[];
}

export function readLegendVisibility(storage: KeyValueStorage | null): LegendVisibility {
  // What was stored is not taken as a `LegendVisibility` as it stands: each list is narrowed by
  // itself.
  const stored = asRecord(readStoredJson(LEGEND_VISIBILITY_KEY, storage));
  return {
    hiddenProfileKeys: distinctTexts(stored.hiddenProfileKeys),
    hiddenGoogleCalendarKeys: distinctTexts(stored.hiddenGoogleCalendarKeys),
  };
}

/**
 * Both lists are written as one value, so a caller that changes one has to pass the other along.
 */
export function saveLegendVisibility(visibility: LegendVisibility, storage: KeyValueStorage | null): void {
  writeStoredJson(LEGEND_VISIBILITY_KEY, visibility, storage);
}
