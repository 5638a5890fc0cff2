import { Mic, MonitorSpeaker, RotateCw } from "lucide-react";
import type { DisplaySource } from "#bridge";
import { Button, Clipped, Dialog, Field, SelectMenu, type SelectOption, Spinner, useStore } from "#kit";
import type { Copilot } from "../copilot";
import { captureTransitioning } from "../session/sessionState";

function sourceOption({ id, name, isScreen, displayOrdinalLabel: display }: DisplaySource): SelectOption {
  const screen = display ? `Screen · ${display}` : "Screen";
  return { value: id, label: display ? `${name} (${display})` : name, helper: isScreen ? screen : "Window" };
}

function sourceKind({ isScreen, displayOrdinalLabel: display }: DisplaySource): string {
  if (!isScreen) return "Window";
  return display ? `Screen (${display})` : "Screen";
}

export function StartDialog({ copilot: { state, session, devices } }: { copilot: Copilot }) {
  const isOpen = useStore(state.session, ({ startDialogOpen }) => startDialogOpen);
  const isTransitioning = useStore(state.session, captureTransitioning);
  const {
    microphones,
    selectedMicrophoneId,
    isLoadingMicrophones,
    displaySources,
    selectedSystemSourceId,
    isLoadingSources,
    sourceRefusal,
  } = useStore(state.devices);
  const isLoading = isLoadingMicrophones || isLoadingSources;
  const hasChoices = microphones.length > 0 && displaySources.length > 0;
  const canStart =
    !isTransitioning && !isLoading && hasChoices && selectedMicrophoneId && selectedSystemSourceId;

  return (
    <Dialog
      open={isOpen}
      title="Start Live Co-pilot Session"
      description="Select both the microphone and the system audio source here, then start the session."
      onClose={isTransitioning ? undefined : session.closeStartDialog}
      onSubmit={session.confirmStartSession}
      className="w-140"
      actions={
        <>
          <Button
            kind="quiet"
            icon={<RotateCw />}
            busy={isLoading}
            onClick={devices.loadDevices}
            className="mr-auto -ml-3"
          >
            {isLoading ? "Refreshing devices..." : "Refresh Devices"}
          </Button>
          <Button kind="quiet" onClick={session.closeStartDialog}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={!canStart}>
            Start Session
          </Button>
        </>
      }
    >
      <Field
        label="Microphone"
        icon={<Mic />}
        error={!isLoadingMicrophones && microphones.length === 0 ? "No microphone found." : null}
      >
        <SelectMenu
          value={selectedMicrophoneId}
          options={microphones.map(({ deviceId, label }) => ({ value: deviceId, label }))}
          onChange={devices.chooseMicrophone}
          disabled={isLoadingMicrophones || isTransitioning || microphones.length === 0}
        />
      </Field>
      <Field
        label="System audio source"
        icon={<MonitorSpeaker />}
        hint="Choose the monitor or browser window where the meeting audio plays. Duplicate “Entire screen” entries include a Display label (left → right, top → bottom)."
        error={
          !isLoadingSources && displaySources.length === 0
            ? sourceRefusal || "No system audio sources found."
            : null
        }
        className="mt-4"
      >
        <SelectMenu
          value={selectedSystemSourceId}
          options={displaySources.map(sourceOption)}
          onChange={devices.chooseSystemSource}
          disabled={isLoadingSources || isTransitioning || displaySources.length === 0}
        />
      </Field>
    </Dialog>
  );
}

/** Asks for the screen when the one that was chosen before is gone. */
export function SourcePicker({ copilot: { state, devices } }: { copilot: Copilot }) {
  const { sourcePickerOpen, displaySources, isLoadingSources, sourceRefusal } = useStore(state.devices);
  return (
    <Dialog
      open={sourcePickerOpen}
      title="Select system audio source"
      description="Choose the screen or window that carries the interviewer audio."
      onClose={devices.cancelDisplaySource}
      className="w-140"
      actions={<Button onClick={devices.cancelDisplaySource}>Cancel</Button>}
    >
      {isLoadingSources || displaySources.length === 0 ? (
        <p role="status" className="flex items-center justify-center gap-2 py-10 text-muted">
          {isLoadingSources && <Spinner />}
          {isLoadingSources ? "Loading sources..." : sourceRefusal || "No display sources found."}
        </p>
      ) : (
        <div className="max-h-96 space-y-2 overflow-y-auto">
          {displaySources.map((source) => (
            <button
              key={source.id}
              type="button"
              onClick={() => devices.selectDisplaySource(source.id)}
              className="flex w-full items-center gap-3 rounded-m bg-surface p-2 text-left -outline-offset-2 hover:bg-hover"
            >
              <img
                src={source.thumbnail}
                alt=""
                className="aspect-video w-32 rounded-s bg-window object-contain"
              />
              {source.appIcon && <img src={source.appIcon} alt="" className="size-5" />}
              <span className="min-w-0">
                <Clipped className="font-[560]">{source.name}</Clipped>
                <span className="text-muted text-xs">{sourceKind(source)}</span>
              </span>
            </button>
          ))}
        </div>
      )}
    </Dialog>
  );
}
