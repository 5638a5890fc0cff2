/*
 * Draws the recording settings: the main switch, the folder, the FFmpeg status, the sounds to mix
 * and the screen region. Values come from the recording store, and clicks go to the `recording`
 * methods, whose store patches bring the new values back here. Missing desktop functions disable
 * the folder buttons, while the main switch being off disables the source and region buttons.
 */
import { Circle, Crop, FolderOpen, Mic, MonitorSpeaker, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { Button, Chip, Clipped, Field, TextInput, useStore } from "#kit";
import type { Copilot } from "../copilot";
import type { FfmpegHealth } from "./recordingState";

/**
 * One row of the settings list, with text at the left and its buttons, passed as children, at the
 * right. Title and hint take nodes, not just strings, so a row can put a chip in its title or
 * several paragraphs under it.
 */
function Option({ title, hint, children }: { title: ReactNode; hint: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 flex-1 basis-64">
        <h3 className="flex items-center gap-2 font-[520]">{title}</h3>
        <div className="mt-0.5 text-faint text-xs">{hint}</div>
      </div>
      <div className="flex gap-1.5">{children}</div>
    </div>
  );
}

/**
 * Shows the health record that `refreshFfmpegStatus` writes. `loading` takes precedence over
 * `available` in the chip and the hint, so a result isn't shown as settled while a check runs.
 */
function FfmpegOption({ health, onRefresh }: { health: FfmpegHealth; onRefresh(): void }) {
  const { loading, available, version, message, path } = health;
  // An available FFmpeg without a version text gets the fixed sentence; an unavailable one shows
  // the stored message, such as "FFmpeg not found."
  const found = available ? version || "FFmpeg is available (optional export)." : message;
  return (
    <Option
      title={
        <>
          FFmpeg status (optional)
          <Chip tone={loading ? "accent" : available ? "success" : "warning"}>
            {loading ? "Checking" : available ? "Ready" : "Missing"}
          </Chip>
        </>
      }
      hint={
        <>
          <p>
            MP4 export is temporarily disabled; recordings stay as WebM. FFmpeg may still be used later for
            crop / H.264 conversion when that path is re-enabled.
          </p>
          <Clipped className="mt-1 text-muted">
            {loading ? "Inspecting FFmpeg availability..." : found}
          </Clipped>
          {path && <Clipped className="font-mono">{path}</Clipped>}
          {!loading && !available && (
            <p>
              If MP4 conversion fails, Kestrova will now keep the raw WEBM recording instead of deleting it.
            </p>
          )}
        </>
      }
    >
      <Button size="s" icon={<RotateCw />} busy={loading} onClick={onRefresh}>
        {loading ? "Checking..." : "Refresh"}
      </Button>
    </Option>
  );
}

/**
 * Keeps the look of a toggle and its `aria-pressed` state in step. `as const` keeps `kind` typed
 * as "selected" or "plain"; without it the type would widen to string.
 */
const pressed = (isOn: boolean) => ({ kind: isOn ? "selected" : "plain", "aria-pressed": isOn }) as const;

/**
 * Several `recording` methods are handed over directly as event handlers. They are closures that
 * need no `this` and ignore the event they get. The folder actions catch their own failures, so
 * nothing has to be caught here.
 */
export function RecordingOptions({ copilot: { state, bridge, recording } }: { copilot: Copilot }) {
  const options = useStore(state.recording);
  // `isOn` is the main switch. Turning it off leaves the microphone, system audio and region
  // choices in the store, so they are back when it is turned on again. `recordingsFolderError` is
  // null when there is nothing to report, which is why the field compares it with null for
  // `aria-invalid`.
  const {
    recordInterviewAudio: isOn,
    recordMicAudio,
    recordSystemAudio,
    recordingsFolderError,
    region,
    isSelectingRegion,
  } = options;

  // Typing in the folder field changes the store at each keystroke, but saving and checking the
  // path wait for the blur, so a half-typed path is neither saved nor reported as missing. The
  // region button is also disabled while a selection runs, which keeps a second one from being
  // started from here.
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <p className="flex-1 basis-64 text-muted">
          Captions are saved to the backend during live capture. Video recording is optional and off by
          default.
        </p>
        <Button
          {...pressed(isOn)}
          icon={<Circle className={isOn ? "size-3! fill-current" : "size-3!"} />}
          className={isOn ? "bg-success/13! text-success!" : undefined}
          onClick={() => recording.choose({ recordInterviewAudio: !isOn })}
        >
          {isOn ? "Recording On" : "Recording Off"}
        </Button>
      </div>
      <div className="flex flex-wrap items-start gap-x-1.5">
        <Field
          label="Recording folder"
          hint="Recordings and session files are saved here. Use Browse if the path is missing or on another drive."
          error={recordingsFolderError}
          className="wrap-anywhere flex-1 basis-64"
        >
          <TextInput
            placeholder="Choose a folder to save interview recordings"
            aria-invalid={recordingsFolderError !== null}
            value={options.recordingsFolderPath}
            onChange={(event) => recording.choose({ recordingsFolderPath: event.target.value })}
            onBlur={recording.keepTypedFolder}
          />
        </Field>
        <Button className="mt-6.5" disabled={!bridge.pickDirectory} onClick={recording.pickRecordingsFolder}>
          Browse...
        </Button>
        <Button
          className="mt-6.5"
          icon={<FolderOpen />}
          disabled={!bridge.openPath}
          onClick={recording.openRecordingsFolder}
        >
          Open Folder
        </Button>
      </div>
      <div className="-mb-3 divide-y divide-line border-line border-t">
        <FfmpegOption health={options.ffmpegHealth} onRefresh={recording.refreshFfmpegStatus} />
        <Option
          title="Audio sources to record"
          hint="Choose one or both. Mixed track contains only the selected sources."
        >
          <Button
            size="s"
            {...pressed(recordMicAudio)}
            icon={<Mic />}
            disabled={!isOn}
            className={recordMicAudio ? "bg-success/13! text-success!" : undefined}
            onClick={() => recording.choose({ recordMicAudio: !recordMicAudio })}
          >
            Microphone
          </Button>
          <Button
            size="s"
            {...pressed(recordSystemAudio)}
            icon={<MonitorSpeaker />}
            disabled={!isOn}
            onClick={() => recording.choose({ recordSystemAudio: !recordSystemAudio })}
          >
            System Audio
          </Button>
        </Option>
        <Option
          title="Record selected region"
          hint={
            <>
              <p>You will drag-select region directly on display preview before recording starts.</p>
              <p className="mt-1 text-muted">
                {region
                  ? `Last selected: X ${region.x}, Y ${region.y}, W ${region.width}, H ${region.height}`
                  : "No region selected yet. You can select now or you will be prompted at recording start."}
              </p>
            </>
          }
        >
          <Button
            size="s"
            icon={<Crop />}
            disabled={!isOn || isSelectingRegion}
            onClick={recording.selectRecordingRegion}
          >
            {isSelectingRegion ? "Selecting..." : "Select Recording Region"}
          </Button>
        </Option>
      </div>
    </>
  );
}
