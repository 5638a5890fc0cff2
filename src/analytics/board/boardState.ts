/** The arrangement and the filters, as the device remembers them. */
import { useMemo } from "react";
import { knownRegionCodes } from "#client/jobs/posting/regions";
import { useStore } from "#kit";
import type { JobRegionCode } from "#lib/records/jobs";
import { deviceStorage, type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { createStore } from "#lib/store";
import { type AnalyticsPeriod, analyticsPeriodOptions } from "#lib/time/analyticsPeriods";
import { asText, isRecord, trimmedText } from "#lib/values";
import {
  type BoardLayout,
  defaultBoardLayout,
  migrateBoardLayout,
  parseBoardLayout,
  withWidget,
} from "./boardLayout";

/** What the figures are asked for. */
export interface BoardScope {
  period: AnalyticsPeriod;
  /** Day keys, or empty. */
  customFrom: string;
  customTo: string;
  /** Empty for all profiles. */
  profileId: string;
  /** Empty for all regions. */
  locations: readonly JobRegionCode[];
}

export interface AnalyticsBoardState extends BoardScope {
  layout: BoardLayout;
}

export interface BoardOwner {
  orgId: string;
  clientId: string;
}

const VERSION = 3;
const BOARD_KEY = "kestrova.analytics-board.v3";
const LEGACY_KEY = "kestrova.analytics-layout.v2";
const ANALYTICS_PERIOD_KEYS: readonly AnalyticsPeriod[] = [
  ...analyticsPeriodOptions.map(({ key }) => key),
  "custom",
];

function defaultBoardState(): AnalyticsBoardState {
  const layout = defaultBoardLayout();
  return { layout, period: "1mo", customFrom: "", customTo: "", profileId: "", locations: [] };
}

/** A group without a board of its own begins with the person's last one, else with the device's. */
function boardStorageKeys({ orgId, clientId }: BoardOwner): string[] {
  const holders = [orgId && `org:${orgId}`, clientId && `client:${clientId}`, "local"];
  return holders.filter(Boolean).map((holder) => `${BOARD_KEY}:${holder}`);
}

const legacyLayoutStorageKeys = ({ orgId }: BoardOwner) => [`${LEGACY_KEY}:${orgId || "local"}`];

function storedDay(value: unknown): string {
  const text = trimmedText(value);
  return /^\d{4}-\d{2}-\d{2}$/.test(text) ? text : "";
}

function parseStoredBoard(stored: unknown): AnalyticsBoardState | null {
  if (!isRecord(stored) || stored.version !== VERSION) {
    // The earlier format alone gains widgets. What a newer board lacks, somebody has hidden.
    const layout = parseBoardLayout(stored);
    return layout && { ...defaultBoardState(), layout: migrateBoardLayout(layout) };
  }
  const layout = parseBoardLayout(stored.layout);
  return (
    layout && {
      layout,
      period: ANALYTICS_PERIOD_KEYS.find((key) => key === stored.period) ?? "1mo",
      customFrom: storedDay(stored.customFrom),
      customTo: storedDay(stored.customTo),
      profileId: asText(stored.profileId),
      locations: knownRegionCodes(stored.locations),
    }
  );
}

function finalizeLoadedBoard(board: AnalyticsBoardState): AnalyticsBoardState {
  const lacksDays = board.period === "custom" && !(board.customFrom && board.customTo);
  return lacksDays ? { ...board, period: "1mo" } : board;
}

function loadBoardState(owner: BoardOwner, storage: KeyValueStorage | null): AnalyticsBoardState {
  const firstUnder = (keys: string[]) => {
    const board = keys.map((key) => parseStoredBoard(readStoredJson(key, storage))).find(Boolean);
    return board && finalizeLoadedBoard(board);
  };
  const current = firstUnder(boardStorageKeys(owner));
  if (current) return current;
  const earlier = firstUnder(legacyLayoutStorageKeys(owner));
  if (earlier) saveBoardState(earlier, owner, storage);
  return earlier ?? defaultBoardState();
}

function saveBoardState(
  board: AnalyticsBoardState,
  owner: BoardOwner,
  storage: KeyValueStorage | null,
): void {
  for (const key of boardStorageKeys(owner)) {
    if (!writeStoredJson(key, { version: VERSION, ...board }, storage)) return;
  }
}

export type Board = ReturnType<typeof createBoard>;

/** Every change is stored at once. */
export function createBoard(owner: BoardOwner, storage: KeyValueStorage | null) {
  const { get, set, subscribe } = createStore(loadBoardState(owner, storage));
  const change = (patch: Partial<AnalyticsBoardState>) => {
    const next = { ...get(), ...patch };
    if (next.layout.length === 0) next.layout = defaultBoardLayout();
    saveBoardState(next, owner, storage);
    set(next);
  };
  return {
    get,
    subscribe,
    persistLayout: (layout: BoardLayout) => change({ layout }),
    setPeriod: (period: AnalyticsPeriod) => change({ period }),
    setCustomRange: (customFrom: string, customTo: string) =>
      change({ period: "custom", customFrom, customTo }),
    setProfileId: (profileId: string) => change({ profileId }),
    setLocations: (locations: readonly JobRegionCode[]) => change({ locations }),
    resetLayout: () => change(defaultBoardState()),
    toggleWidget: (id: string, isOn: boolean) => change({ layout: withWidget(get().layout, id, isOn) }),
  };
}

/** Another person or group has another board. */
export function useAnalyticsBoardState({ orgId, clientId }: BoardOwner): [AnalyticsBoardState, Board] {
  const board = useMemo(() => createBoard({ orgId, clientId }, deviceStorage()), [orgId, clientId]);
  return [useStore(board), board];
}
