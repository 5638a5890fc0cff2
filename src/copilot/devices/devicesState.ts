import type { DisplaySource } from "#bridge";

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
  /** Why the system offers none; "" while it does. */
  sourceRefusal: string;
  sourcePickerOpen: boolean;
}

export const initialDevices: DevicesState = {
  microphones: [],
  selectedMicrophoneId: "",
  isLoadingMicrophones: false,
  displaySources: [],
  selectedSystemSourceId: "",
  isLoadingSources: false,
  sourceRefusal: "",
  sourcePickerOpen: false,
};
