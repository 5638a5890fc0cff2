/*
 * Gives the shape of the device pickers' state and its starting value, in which both lists are
 * empty, nothing is loading and the source picker is closed.
 */
import type { DisplaySource } from "../../../bridge";

export interface MicrophoneOption {
  deviceId: string;
  label: string;
}

export interface DevicesState {
  microphones: readonly MicrophoneOption[];
  selectedMicrophoneId: string;
  isLoadingMicrophones: boolean;
  displaySources: readonly DisplaySource[];
  selectedSystemSourceId: string;
  isLoadingSources: boolean;
  sourcePickerOpen: boolean;
}

export const initialDevices: DevicesState = {
  microphones: [],
  selectedMicrophoneId: "",
  isLoadingMicrophones: false,
  displaySources: [],
  selectedSystemSourceId: "",
  isLoadingSources: false,
  sourcePickerOpen: false,
};
