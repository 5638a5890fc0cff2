import type { ColumnWidths } from "#lib/jobs/list/columns";

/** The columns of the Co-pilot's table of saved sessions, in their order, with the pixels that they start with. */
export const DEFAULT_RECORDING_COLUMN_WIDTHS = {
  rowNumber: 48,
  recorded: 168,
  company: 160,
  role: 188,
  round: 72,
  profile: 132,
  duration: 104,
  media: 104,
  actions: 96,
} as const;

export type RecordingColumnKey = keyof typeof DEFAULT_RECORDING_COLUMN_WIDTHS;
export const RECORDING_COLUMNS_WITH_PROFILE = Object.keys(
  DEFAULT_RECORDING_COLUMN_WIDTHS,
) as RecordingColumnKey[];
const RECORDING_COLUMNS = RECORDING_COLUMNS_WITH_PROFILE.filter((key) => key !== "profile");

/** Profiles have a column only where a listed interview names one. */
export function recordingColumnOrder(showProfile: boolean): readonly RecordingColumnKey[] {
  return showProfile ? RECORDING_COLUMNS_WITH_PROFILE : RECORDING_COLUMNS;
}

export function mergeRecordingColumnWidths(stored?: ColumnWidths | null): Record<RecordingColumnKey, number> {
  return { ...DEFAULT_RECORDING_COLUMN_WIDTHS, ...stored };
}
