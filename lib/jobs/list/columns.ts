import { asList, isRecord } from "../../values";
import { COLUMN_FILTERS, type ColumnFilterKey, type ColumnFilters } from "./filterRules";

interface JobColumn {
  label: string;
  /** Pixels, until somebody drags the column's edge. */
  width: number;
  /** What its header sorts by. */
  sortKey?: string;
  /** Known to this device alone, so only the shown page can be sorted by it. */
  sortsPageOnly?: true;
  /** Left out by a narrow window, whatever the layout says. */
  isWideOnly?: true;
}

/** The columns of the job table, in the order in which it starts. */
export const JOB_COLUMNS = {
  rowNumber: { label: "#", width: 48 },
  batch: { label: "Batch", width: 48 },
  createdAt: { label: "Date", width: 108, sortKey: "createdAt" },
  url: { label: "Job link", width: 188, sortKey: "url" },
  posting: { label: "Posting", width: 188, sortKey: "jobTitle" },
  company: { label: "Company", width: 152, sortKey: "companyName" },
  tags: { isWideOnly: true, label: "Tags", width: 164, sortKey: "tags" },
  techStack: { isWideOnly: true, label: "Tech", width: 128, sortKey: "techStack" },
  engineeringSegment: { isWideOnly: true, label: "Segment", width: 132, sortKey: "engineeringSegment" },
  jobRequirements: { isWideOnly: true, label: "Requirements", width: 200, sortKey: "jobRequirements" },
  platform: { isWideOnly: true, label: "Platform", width: 108, sortKey: "jobPlatform" },
  owner: { isWideOnly: true, label: "Published by", width: 148, sortKey: "ownerClientId" },
  salary: { isWideOnly: true, label: "Salary", width: 132, sortKey: "salary" },
  location: { label: "Location", width: 134, sortKey: "jobLocation" },
  exportFormat: {
    isWideOnly: true,
    sortsPageOnly: true,
    label: "Format",
    width: 104,
    sortKey: "exportFormat",
  },
  applied: { label: "Applied", width: 112, sortKey: "applied" },
  exportAts: { label: "Export (ATS)", width: 396, sortKey: "atsScore" },
  actions: { label: "Actions", width: 108 },
} as const satisfies Record<string, JobColumn>;

export type JobColumnKey = keyof typeof JOB_COLUMNS;
type SortedColumn = Extract<(typeof JOB_COLUMNS)[JobColumnKey], { sortKey: string }>;
export type JobSortKey = SortedColumn["sortKey"];
export const JOB_TABLE_COLUMN_KEYS = Object.keys(JOB_COLUMNS) as JobColumnKey[];

/** These stand at the table's two ends and can be neither hidden nor moved. */
const FIRST_COLUMNS: readonly JobColumnKey[] = ["rowNumber", "batch"];
const LAST_COLUMNS: readonly JobColumnKey[] = ["actions"];
export const FIXED_COLUMNS = [...FIRST_COLUMNS, ...LAST_COLUMNS];

export const MOBILE_HIDDEN_JOB_COLUMNS = JOB_TABLE_COLUMN_KEYS.filter(
  (key) => "isWideOnly" in JOB_COLUMNS[key],
);

function isFixed(key: JobColumnKey): boolean {
  return FIXED_COLUMNS.includes(key);
}

// Layout: which columns, in which order

export interface JobColumnLayout {
  /** Every column, the hidden ones too. */
  order: JobColumnKey[];
  hidden: JobColumnKey[];
}

/** The movable columns of a stored list, each once. */
function readMovableColumns(value: unknown): JobColumnKey[] {
  const known = asList(value).filter((key): key is JobColumnKey =>
    (JOB_TABLE_COLUMN_KEYS as unknown[]).includes(key),
  );
  return [...new Set(known)].filter((key) => !isFixed(key));
}

export function normalizeColumnOrder(value: unknown): JobColumnKey[] {
  return [...FIRST_COLUMNS, ...readMovableColumns(value), ...LAST_COLUMNS];
}

/** The "Published by" column takes part only where jobs come from several people. */
export function defaultColumnOrder(showOwner: boolean): JobColumnKey[] {
  return JOB_TABLE_COLUMN_KEYS.filter((key) => showOwner || key !== "owner");
}

export function defaultColumnLayout(showOwner: boolean): JobColumnLayout {
  return { order: defaultColumnOrder(showOwner), hidden: [] };
}

/** Columns that the stored order does not know yet join it at its end. */
function mergeColumnOrder(stored: unknown, available: readonly JobColumnKey[]): JobColumnKey[] {
  return normalizeColumnOrder([...asList(stored), ...available]).filter((key) => available.includes(key));
}

export function normalizeColumnLayout(value: unknown, showOwner: boolean): JobColumnLayout {
  if (!isRecord(value)) return defaultColumnLayout(showOwner);
  return {
    order: mergeColumnOrder(value.order, defaultColumnOrder(showOwner)),
    hidden: readMovableColumns(value.hidden),
  };
}

export function visibleColumns(
  { order, hidden }: JobColumnLayout,
  { mobileHidden = [] }: { mobileHidden?: readonly JobColumnKey[] } = {},
): JobColumnKey[] {
  return order.filter((key) => !hidden.includes(key) && (isFixed(key) || !mobileHidden.includes(key)));
}

export function toggleColumnHidden(layout: JobColumnLayout, key: JobColumnKey): JobColumnLayout {
  if (isFixed(key)) return layout;
  const others = layout.hidden.filter((hiddenKey) => hiddenKey !== key);
  return { ...layout, hidden: others.length < layout.hidden.length ? others : [...others, key] };
}

export function canMoveColumn({ order }: JobColumnLayout, key: JobColumnKey, step: 1 | -1): boolean {
  const index = order.indexOf(key);
  const neighbour = order[index + step];
  return index >= 0 && !isFixed(key) && neighbour !== undefined && !isFixed(neighbour);
}

export function moveColumn(layout: JobColumnLayout, key: JobColumnKey, step: 1 | -1): JobColumnLayout {
  if (!canMoveColumn(layout, key, step)) return layout;
  const index = layout.order.indexOf(key);
  return { ...layout, order: layout.order.toSpliced(index, 1).toSpliced(index + step, 0, key) };
}

export function hiddenColumnSet({ hidden }: JobColumnLayout, showOwner: boolean): Set<JobColumnKey> {
  return new Set(showOwner ? hidden : [...hidden, "owner"]);
}

/** A filter nobody can see must not hide rows. Null when no hidden column has one. */
export function clearHiddenColumnFilters(
  filters: ColumnFilters,
  layout: JobColumnLayout,
  showOwner: boolean,
): ColumnFilters | null {
  const hidden = hiddenColumnSet(layout, showOwner);
  const keys = Object.keys(filters) as ColumnFilterKey[];
  const unseen = keys.filter((key) => filters[key] && hidden.has(COLUMN_FILTERS[key].column));
  return unseen.length > 0 ? { ...filters, ...Object.fromEntries(unseen.map((key) => [key, ""])) } : null;
}

// Widths, in whole pixels

export type ColumnWidths = Record<string, number>;

export const DEFAULT_JOB_COLUMN_WIDTHS: Readonly<Record<JobColumnKey, number>> = Object.fromEntries(
  JOB_TABLE_COLUMN_KEYS.map((key) => [key, JOB_COLUMNS[key].width]),
) as Record<JobColumnKey, number>;

const MIN_JOB_COLUMN_WIDTH = 16;

/** In a narrow window the wide columns give way, and the actions keep room for their buttons. */
const MOBILE_WIDTH_LIMITS: Partial<Record<JobColumnKey, { min?: number; max?: number }>> = {
  url: { max: 128 },
  posting: { max: 148 },
  company: { max: 120 },
  location: { max: 108 },
  exportAts: { max: 280 },
  actions: { min: 88 },
};

export function clampColumnWidth(width: number, minimum = 48): number {
  return Math.max(minimum, Math.round(width));
}

/** Columns of the job table may be dragged narrower than those of other tables. */
export function clampJobColumnWidth(width: number): number {
  return clampColumnWidth(width, MIN_JOB_COLUMN_WIDTH);
}

export function mergeJobColumnWidths(stored?: ColumnWidths | null): Record<JobColumnKey, number> {
  return { ...DEFAULT_JOB_COLUMN_WIDTHS, ...stored };
}

/** The widths as the table draws them. */
export function drawnJobColumnWidths(
  stored: ColumnWidths | null | undefined,
  { isMobile = false } = {},
): Record<JobColumnKey, number> {
  const widths = mergeJobColumnWidths(stored);
  for (const key of JOB_TABLE_COLUMN_KEYS) {
    const { min = 0, max = Number.POSITIVE_INFINITY } = (isMobile && MOBILE_WIDTH_LIMITS[key]) || {};
    widths[key] = Math.max(min, Math.min(max, clampJobColumnWidth(widths[key])));
  }
  return widths;
}
