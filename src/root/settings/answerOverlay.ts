/**
 * The Co-pilot's answers lie over all other windows in a window of their own, which the main process owns and the
 * person moves, locks and closes. This keeps it and the settings in step, without sending back what it has just told.
 */
import { takeTurns } from "#client/takeTurns";
import { failureText } from "#lib/backend/errors";
import type { AnswerDisplaySettings } from "#lib/records/settings";
import { onChange, patchStore, together } from "#lib/store";
import {
  nextAnswerOverlayOpacity,
  normalizeWindowBounds,
  windowBoundsKey,
  windowBoundsNearlyEqual,
} from "#lib/ui/answerOverlayStyle";
import { isFiniteNumber } from "#lib/values";
import { shownView } from "../navigation/navigation";
import { outside } from "../outside";
import { session } from "../session/session";
import { windowStore } from "../stores";
import { showToast } from "../toast";
import { appDataHydrated } from "../workspace/phase";
import { DEFAULT_ANSWER_DISPLAY } from "./userSettings";

export const answerOverlay = windowStore<AnswerDisplaySettings>(() => ({
  ...DEFAULT_ANSWER_DISPLAY,
  opacity: 0.6,
}));

const within = (min: number, max: number) => (value: number) => Math.min(max, Math.max(min, value));
const clampOpacity = within(0.05, 1);
const clampWidth = within(480, 1800);
const clampMinHeight = within(180, 700);

export function setAnswerOverlayEnabled(enabled: boolean): void {
  patchStore(answerOverlay, { enabled });
}

export function setAnswerOverlayOpacity(opacity: number): void {
  patchStore(answerOverlay, { opacity: clampOpacity(opacity) });
}

export function cycleAnswerOverlayOpacity(): void {
  setAnswerOverlayOpacity(nextAnswerOverlayOpacity(answerOverlay.get().opacity));
}

export async function toggleAnswerOverlayDraggable(): Promise<void> {
  await setDraggable(!answerOverlay.get().draggable).catch(ignoreFailure);
}

async function setDraggable(draggable: boolean): Promise<void> {
  const toggle = outside.bridge.copilotAnswerDisplayToggleDraggable;
  if (!toggle) return;
  await toggle({ draggable });
  patchStore(answerOverlay, { draggable });
}

/** The settings stay as they were set; the next event of the overlay brings both back in line. */
const ignoreFailure = () => {};

// Telling the overlay

type Told = Partial<Omit<AnswerDisplaySettings, "draggable" | "bounds">> & { boundsKey?: string };

/** What the overlay is known to show. */
let told: Told = { enabled: false };
const inTurn = takeTurns();

/** Each step has the newest settings, and none is made before the account's were loaded. */
const afterOthers = (step: () => Promise<void>): Promise<void> =>
  inTurn(async () => {
    if (appDataHydrated.get()) await step().catch(ignoreFailure);
  });

const tellOverlay = () => afterOthers(tellChanges);
/** What the overlay has not been told yet must not come back as its answer. */
const refreshAnswerOverlay = () => afterOthers(() => tellChanges().then(readStatus));

async function tellChanges(): Promise<void> {
  const { bridge } = outside;
  const { enabled, opacity, width, minHeight, bounds } = answerOverlay.get();
  const wasEnabled = told.enabled;
  if (!enabled) {
    if (wasEnabled) await turnOff();
    return;
  }
  if (!wasEnabled) {
    told = { enabled };
    await bridge.copilotAnswerDisplaySetEnabled?.({ enabled });
    await setDraggable(false);
  }
  if (opacity !== told.opacity) {
    told.opacity = opacity;
    await bridge.copilotAnswerDisplayUpdateStyle?.({ opacity });
  }
  if (width !== told.width || minHeight !== told.minHeight) {
    Object.assign(told, { width, minHeight });
    await bridge.copilotAnswerDisplayUpdateStyle?.({ width, minHeight });
  }
  const boundsKey = bounds ? windowBoundsKey(bounds) : told.boundsKey;
  if (bounds && boundsKey !== told.boundsKey && (await bridge.copilotAnswerDisplaySetBounds?.(bounds))) {
    told.boundsKey = boundsKey;
  }
  if (!wasEnabled) await readStatus();
}

/** Where it was is where it comes back. */
async function turnOff(): Promise<void> {
  const { bridge } = outside;
  told = { enabled: false };
  const bounds = normalizeWindowBounds(await bridge.copilotAnswerDisplayGetBounds?.().catch(ignoreFailure));
  if (bounds) patchStore(answerOverlay, { bounds });
  await bridge.copilotAnswerDisplaySetEnabled?.({ enabled: false });
}

/** Nothing of an interview stays on the screen, or waits there for whoever signs in next. */
function closeAtSignOut(): void {
  if (session.get()) return;
  const { bridge } = outside;
  told = { enabled: false };
  // Both at once, and behind no other step: the page loads anew in a moment.
  bridge.copilotAnswerDisplayClear?.().catch(ignoreFailure);
  bridge.copilotAnswerDisplaySetEnabled?.({ enabled: false }).catch(ignoreFailure);
}

// Hearing of it

async function readStatus(): Promise<void> {
  const status = await outside.bridge.copilotAnswerDisplayGetStatus?.();
  if (!status) return;
  const { enabled, draggable, style, bounds } = status;
  takeReported({ enabled, draggable });
  // One that is off has the size that every overlay starts with.
  if (!enabled) return;
  if (isFiniteNumber(style?.width)) takeReported({ width: clampWidth(Math.round(style.width)) });
  if (isFiniteNumber(style?.minHeight)) {
    takeReported({ minHeight: clampMinHeight(Math.round(style.minHeight)) });
  }
  takeReportedBounds(bounds);
}

function takeReported(settings: Partial<AnswerDisplaySettings>): void {
  const { draggable: _, bounds: _bounds, ...reported } = settings;
  Object.assign(told, reported);
  patchStore(answerOverlay, settings);
}

function takeReportedBounds(value: unknown): void {
  const reported = normalizeWindowBounds(value);
  if (!reported) return;
  const { bounds } = answerOverlay.get();
  const kept = bounds && windowBoundsNearlyEqual(bounds, reported) ? bounds : reported;
  told.boundsKey = windowBoundsKey(kept);
  patchStore(answerOverlay, { bounds: kept });
}

export function followAnswerOverlay(): () => void {
  const { bridge } = outside;
  told = { enabled: false };
  return together(
    onChange(answerOverlay, tellOverlay),
    onChange(appDataHydrated, tellOverlay),
    onChange(session, closeAtSignOut),
    onChange(shownView, refreshAnswerOverlay),
    bridge.onCopilotAnswerDisplayBoundsChanged?.(takeReportedBounds),
    bridge.onCopilotAnswerDisplayUserClosed?.(() => takeReported({ enabled: false })),
    bridge.onCopilotAnswerDisplayDraggableChanged?.((draggable) => takeReported({ draggable })),
    bridge.onCopilotAnswerDisplayStyleChanged?.(({ opacity }) => {
      if (isFiniteNumber(opacity)) takeReported({ opacity: clampOpacity(opacity) });
    }),
  );
}

// Choosing its place

export async function pickAnswerOverlayRegion(): Promise<void> {
  const { pickScreenRegion, copilotAnswerDisplaySetBounds } = outside.bridge;
  if (!pickScreenRegion) {
    showToast("Screen region picking is available in the desktop app only.", "error");
    return;
  }
  try {
    const region = await pickScreenRegion({ mode: "assistant" });
    if (!region) return;
    const { x, y, width, height, anchorMinX, anchorMinY } = region;
    const bounds = { x: x + (anchorMinX || 0), y: y + (anchorMinY || 0), width, height };
    setAnswerOverlayEnabled(true);
    await tellOverlay();
    if (!(await copilotAnswerDisplaySetBounds?.(bounds))) return;
    await setDraggable(false);
    await refreshAnswerOverlay();
    showToast("Assistant overlay region updated.", "success");
  } catch (error) {
    showToast(failureText(error, "Could not select an overlay region."), "error");
  }
}
