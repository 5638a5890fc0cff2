/** The microphones and screens to choose from, and the answer to the main process when it asks for a screen. */
import type { DisplaySource } from "#bridge";
import { patchStore } from "#lib/store";
import type { CopilotContext } from "../context";
import { shownFailure } from "../session/reporter";
import { initialDevices } from "./devicesState";
import { listMicrophones, listSystemAudioSources } from "./media";

export type Devices = ReturnType<typeof createDevices>;

/** What was chosen stays while it is there; else the suggestion, a screen, or anything. */
function chooseSource(sources: readonly DisplaySource[], chosenId: string, suggestedId: string): string {
  const byId = (wanted: string) => sources.find(({ id }) => id === wanted);
  const source =
    byId(chosenId) ??
    byId(suggestedId.trim() || (sources[0]?.id ?? "")) ??
    sources.find(({ isScreen }) => isScreen);
  return (source ?? sources[0])?.id ?? "";
}

export function createDevices({ bridge, state, showError, interviewSignal }: CopilotContext<"devices">) {
  const { devices } = state;

  async function loadMicrophones(): Promise<void> {
    const signal = interviewSignal();
    patchStore(devices, { isLoadingMicrophones: true });
    try {
      const microphones = await listMicrophones();
      if (signal.aborted) return;
      const chosen = microphones.find(({ deviceId }) => deviceId === devices.get().selectedMicrophoneId);
      patchStore(devices, { microphones, selectedMicrophoneId: (chosen ?? microphones[0])?.deviceId ?? "" });
    } finally {
      patchStore(devices, { isLoadingMicrophones: false });
    }
  }

  async function loadDisplaySources(): Promise<void> {
    const signal = interviewSignal();
    patchStore(devices, { isLoadingSources: true });
    try {
      const { sources, suggestedSourceId, refusal = "" } = await listSystemAudioSources(bridge);
      if (signal.aborted) return;
      patchStore(devices, {
        displaySources: sources,
        sourceRefusal: refusal,
        selectedSystemSourceId: chooseSource(
          sources,
          devices.get().selectedSystemSourceId,
          suggestedSourceId,
        ),
      });
    } finally {
      patchStore(devices, { isLoadingSources: false });
    }
  }

  const closePicker = () => patchStore(devices, { sourcePickerOpen: false, displaySources: [] });

  /** The capture that waits for a source fails by this, and the start with it. */
  function cancelDisplaySource(): void {
    closePicker();
    bridge.displayMediaCancel?.().catch(() => {});
  }

  async function openSourcePicker(): Promise<void> {
    patchStore(devices, { sourcePickerOpen: true });
    try {
      await loadDisplaySources();
    } catch (error) {
      showError(`Failed to get display sources: ${shownFailure(error)}`);
      cancelDisplaySource();
    }
  }

  async function selectDisplaySource(id: string): Promise<void> {
    try {
      if (await bridge.displayMediaSelectSource?.(id)) closePicker();
      else showError("Failed to select display source.");
    } catch (error) {
      showError(`Source selection error: ${shownFailure(error)}`);
    }
  }

  const unsubscribe = bridge.onDisplayMediaRequest?.(openSourcePicker);
  return {
    loadDevices: () =>
      Promise.all([loadMicrophones(), loadDisplaySources()]).catch((error) => showError(error)),
    chooseMicrophone: (selectedMicrophoneId: string) => patchStore(devices, { selectedMicrophoneId }),
    chooseSystemSource: (selectedSystemSourceId: string) => patchStore(devices, { selectedSystemSourceId }),
    selectDisplaySource,
    cancelDisplaySource,
    reset: () => devices.set(initialDevices),
    stop: () => unsubscribe?.(),
  };
}
