/** Pictures of a part of the screen, staged until they go out with the next reply. */
import type { CaptureRegion, ScreenDisplayInfo } from "#bridge";
import { failureText } from "#lib/backend/errors";
import { randomSuffix } from "#lib/ids";
import { patchStore } from "#lib/store";
import { trimmedText } from "#lib/values";
import type { CopilotContext } from "../context";
import { type CaptureImage, maxInterviewCaptures, type ScreenCapture } from "./capturesState";
import { prepareCaptureImage } from "./images";

export type Captures = ReturnType<typeof createCaptures>;

const REGION_FIELDS = ["x", "y", "width", "height", "anchorMinX", "anchorMinY"] as const;

function normalizeCaptureRegion(region: CaptureRegion): Required<CaptureRegion> {
  return {
    x: Math.round(region.x),
    y: Math.round(region.y),
    width: Math.round(region.width),
    height: Math.round(region.height),
    anchorMinX: Number(region.anchorMinX) || 0,
    anchorMinY: Number(region.anchorMinY) || 0,
  };
}

function findDisplayPreset(region: CaptureRegion, displays: readonly ScreenDisplayInfo[]) {
  return displays.find((preset) => REGION_FIELDS.every((field) => preset[field] === (region[field] ?? 0)));
}

export function captureRegionLabel(
  region: CaptureRegion | null,
  displays: readonly ScreenDisplayInfo[],
): string {
  if (!region) return "No region";
  return `${findDisplayPreset(region, displays)?.label ?? "Custom"} · ${region.width}×${region.height}`;
}

function createCaptureRecord(image: CaptureImage): ScreenCapture {
  const capturedAt = Date.now();
  return { id: `cap-${capturedAt}-${randomSuffix(7)}`, capturedAt, source: "manual", image };
}

const ADDED_TEXT = "Screen capture added for the next reply.";

export function createCaptures({ bridge, state, tellInCall, interviewSignal }: CopilotContext<"captures">) {
  const { captures } = state;
  const staged = () => captures.get().interviewCaptures;
  let taking: Promise<unknown> = Promise.resolve();
  const setCaptureRegion = (region: CaptureRegion) =>
    patchStore(captures, { codingCaptureRegion: normalizeCaptureRegion(region) });

  async function takePrimaryDisplay(): Promise<void> {
    const displays = (await bridge.listScreenDisplays?.()) ?? [];
    patchStore(captures, { displays });
    const primary = displays.find(({ isPrimary }) => isPrimary) ?? displays[0];
    if (primary && !captures.get().codingCaptureRegion) setCaptureRegion(primary);
  }

  async function selectCaptureRegion(): Promise<boolean> {
    try {
      if (!bridge.pickScreenRegion)
        throw new Error("Screen region selection is available only in the desktop application.");
      const region = await bridge.pickScreenRegion({ mode: "capture" });
      if (!region) throw new Error("Screen region selection cancelled.");
      setCaptureRegion(region);
      tellInCall(
        `Capture region set (${region.width}×${region.height}). Drag for custom area or double-click a monitor for full display.`,
      );
      return true;
    } catch (error) {
      tellInCall(failureText(error, "Could not select screen region."));
      return false;
    }
  }

  function stage(image: CaptureImage): void {
    if (staged().length >= maxInterviewCaptures) {
      tellInCall(`Maximum ${maxInterviewCaptures} captures reached. Remove one to add more.`);
      return;
    }
    patchStore(captures, { interviewCaptures: [createCaptureRecord(image), ...staged()] });
    tellInCall(ADDED_TEXT);
  }

  async function captureCurrentRegion(
    capture: (region: CaptureRegion) => Promise<{ dataUrl: string }>,
    signal: AbortSignal,
  ): Promise<void> {
    const region = captures.get().codingCaptureRegion;
    if (!region) return tellInCall("Pick a region first (drag a rectangle or double-click a monitor).");

    patchStore(captures, { codingCaptureBusy: true });
    try {
      const { dataUrl } = await capture(region);
      const image = await prepareCaptureImage(dataUrl, "screen-capture");
      if (!signal.aborted) stage(image);
    } catch (error) {
      tellInCall(failureText(error, "Could not capture the selected screen region."));
    } finally {
      patchStore(captures, { codingCaptureBusy: false });
    }
  }

  async function takeScreenCapture(): Promise<void> {
    const { captureScreenRegion } = bridge;
    if (state.assist.get().isGeneratingReply)
      return tellInCall("Wait for the current reply to finish before capturing.");
    if (!captureScreenRegion)
      return tellInCall("Screen capture is available only in the desktop application.");
    const signal = interviewSignal();
    if (!captures.get().codingCaptureRegion && !(await selectCaptureRegion())) return;
    const taken = captureCurrentRegion(captureScreenRegion, signal);
    taking = taking.then(() => taken);
    await taken;
  }

  function removeStagedCapture(id: string): void {
    const rest = staged().filter((capture) => capture.id !== id);
    if (rest.length < staged().length) patchStore(captures, { interviewCaptures: rest });
  }

  /** Hands them over for good: a capture is sent once. */
  function takeStagedCaptures(): readonly ScreenCapture[] {
    const taken = staged();
    if (taken.length > 0) patchStore(captures, { interviewCaptures: [] });
    // A reply that waited for them takes them at once, and they are for no other.
    if (state.session.get().notice === ADDED_TEXT) tellInCall("");
    return taken;
  }

  // Without the list of displays the first capture asks for a region.
  takePrimaryDisplay().catch(() => {});
  const unsubscribe = bridge.onCopilotInterviewCaptureRemove?.((capture) =>
    removeStagedCapture(trimmedText(capture?.id)),
  );

  return {
    takeScreenCapture,
    selectCaptureRegion,
    removeStagedCapture,
    takeStagedCaptures,
    /** Settles when each capture that is being taken now is staged, or has failed. */
    capturesTaken: () => taking,
    clearCaptures: () =>
      tellInCall(
        takeStagedCaptures().length > 0
          ? "Pending screen captures cleared."
          : "No pending screen captures to remove.",
      ),
    forgetRegion: () => patchStore(captures, { codingCaptureRegion: null }),
    stop: () => unsubscribe?.(),
  };
}
