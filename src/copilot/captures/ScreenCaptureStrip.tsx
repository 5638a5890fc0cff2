import { Camera, Crop, ScanLine, X } from "lucide-react";
import { Button, Clipped, useAppTimeZone, useStore } from "#kit";
import { formatTimeInZone } from "#lib/time/dateTexts";
import type { CopilotContext } from "../context";
import { formatAcceleratorLabel } from "../shortcuts/accelerators";
import { type Captures, captureRegionLabel } from "./captures";
import { maxInterviewCaptures } from "./capturesState";

/** Fills the cell that it is put in; the cell brings the background. */
export function ScreenCaptureStrip({ copilot }: { copilot: CopilotContext & { captures: Captures } }) {
  const { state, bridge, captures } = copilot;
  const { interviewCaptures, codingCaptureRegion, displays, codingCaptureBusy } = useStore(state.captures);
  const captureShortcutLabel = useStore(state.shortcuts, ({ settings }) =>
    formatAcceleratorLabel(settings.captureScreen),
  );
  const captureDisabled = useStore(copilot.assistantBusy) || codingCaptureBusy || !bridge.captureScreenRegion;
  const regionHint = captureRegionLabel(codingCaptureRegion, displays);
  const { timeZone } = useAppTimeZone();

  return (
    <section aria-label="Screen capture" className="@container flex min-h-0 min-w-0 flex-1 flex-col gap-2">
      {/* One row at any width: a second would leave the pictures no room. */}
      <header className="flex items-center gap-x-1.5 @max-sm:gap-x-0.5 @max-sm:*:[button]:gap-1 @max-sm:*:[button]:px-1.5">
        <ScanLine className="mr-0.5 text-muted @max-sm:hidden" />
        <div className="min-w-0 flex-1 text-xs leading-tight">
          <Clipped className="font-semibold">Screen capture</Clipped>
          <Clipped className="text-faint">{regionHint}</Clipped>
        </div>
        <Button
          size="s"
          kind="quiet"
          icon={<Camera />}
          disabled={captureDisabled}
          onClick={captures.takeScreenCapture}
        >
          {codingCaptureBusy ? "…" : "Capture"}
        </Button>
        <Button
          size="s"
          kind="quiet"
          icon={<Crop />}
          disabled={captureDisabled}
          onClick={captures.selectCaptureRegion}
        >
          Region
        </Button>
        <span className="text-faint text-xs tabular-nums">
          {interviewCaptures.length}/{maxInterviewCaptures}
        </span>
      </header>
      {interviewCaptures.length === 0 ? (
        <p className="text-faint text-xs">
          {codingCaptureRegion
            ? `Capture adds images for reply · ${captureShortcutLabel}`
            : "Use Region: drag a rectangle or double-click a monitor for the full display."}
        </p>
      ) : (
        <ul className="flex min-h-22 flex-1 gap-2 overflow-x-auto">
          {interviewCaptures.map(({ id, image, capturedAt }) => {
            const name = `Screen capture · ${formatTimeInZone(capturedAt, timeZone, { seconds: true })}`;
            return (
              <li key={id} data-tooltip={name} className="relative max-h-32 w-20 shrink-0 animate-appear">
                <img
                  src={image.dataUrl}
                  alt={name}
                  className="absolute size-full rounded-s border border-edge object-cover"
                />
                <button
                  type="button"
                  aria-label="Remove capture"
                  onClick={() => captures.removeStagedCapture(id)}
                  className="absolute top-1 right-1 grid size-5.5 place-items-center rounded-full bg-panel text-muted hover:text-danger"
                >
                  <X className="size-3.5!" />
                </button>
              </li>
            );
          })}
        </ul>
      )}
    </section>
  );
}
