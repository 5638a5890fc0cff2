/** What the blocking overlay can show, and which of several requests wins. */
interface OverlayProgress {
  completed: number;
  total: number;
  label?: string;
}

export interface OverlayConnection {
  serverUrl: string;
  /** That address is being tried. */
  retryBusy: boolean;
  onApplyAndRetry: (serverUrl: string) => void;
}

export interface OverlayEntry {
  title: string;
  detail?: string;
  reason?: string;
  kind?: "loading" | "connection";
  priority?: number;
  progress?: OverlayProgress;
  connection?: OverlayConnection;
}

export type OverlayEntries = ReadonlyMap<string, OverlayEntry>;

/** All that can be seen of an entry. The retry action is left out: it is new with every drawing. */
export function overlaySignature(entry: OverlayEntry | null | undefined): string {
  if (!entry) return "";
  const { title, detail = "", reason = "", kind = "loading", priority = 0, progress, connection } = entry;
  return JSON.stringify({
    title,
    detail,
    reason,
    kind,
    priority,
    progressCompleted: progress?.completed ?? null,
    progressTotal: progress?.total ?? null,
    progressLabel: progress?.label ?? "",
    connectionServerUrl: connection?.serverUrl ?? "",
    connectionRetryBusy: connection?.retryBusy ?? false,
  });
}

export function sameOverlaySignature(
  a: OverlayEntry | null | undefined,
  b: OverlayEntry | null | undefined,
): boolean {
  return overlaySignature(a) === overlaySignature(b);
}

/** The same map again when nothing changes. */
export function withOverlay(entries: OverlayEntries, id: string, entry: OverlayEntry | null): OverlayEntries {
  if (sameOverlaySignature(entries.get(id), entry)) return entries;
  const next = new Map(entries);
  if (entry) next.set(id, entry);
  else next.delete(id);
  return next;
}

/** The highest priority; among equals the id that comes first. */
export function topOverlay(entries: OverlayEntries): OverlayEntry | undefined {
  const [top] = [...entries].sort(
    ([idA, a], [idB, b]) => (b.priority ?? 0) - (a.priority ?? 0) || (idA < idB ? -1 : 1),
  );
  return top?.[1];
}

/** Whole per cent, within 0 to 100. */
export function progressPercent({ completed, total }: OverlayProgress): number {
  return Math.min(100, Math.max(0, Math.round((completed / total) * 100)));
}
