import { desktopBridge } from "#client/backend/environment";
import { together } from "#lib/store";
import { createAssistant } from "./assist/assistant";
import { type Captioning, createCaptioning } from "./captions/captioning";
import { createCaptures } from "./captures/captures";
import { type CopilotContext, createContext } from "./context";
import type { CopilotInputs } from "./copilotInputs";
import { createDevices } from "./devices/devices";
import { createForm } from "./form/form";
import { followOverlay } from "./overlay/overlay";
import { createRecording } from "./recording/recording";
import { createReview } from "./review/review";
import { createDesktop } from "./session/desktop";
import { createSession, type Session } from "./session/session";
import { createShortcuts } from "./shortcuts/shortcuts";

/** What the page is drawn from: all state to read, and what can be done. */
export type Copilot = ReturnType<typeof createCopilot>;

/** Made once for a workspace, and stopped with it. */
export function createCopilot(inputs: CopilotInputs, bridge = desktopBridge()) {
  const { abortInterview, ...context } = createContext(inputs, bridge);
  const shortcuts = createShortcuts(context);
  const devices = createDevices(context);
  const captures = createCaptures(context);
  const recording = createRecording(context, () => captioning.recordingFileLinker());
  const captioning: Captioning = createCaptioning(context, {
    pauseLiveSession: (reason) => session.pauseLiveSession(reason),
    recordingsRoot: recording.recordingsRoot,
  });
  const assistant = createAssistant(context, {
    validateRecordingsFolder: recording.validateRecordingsFolder,
    onPrepared: () => session.setMustKnowOpen(true),
    captures,
  });
  const form = createForm(context, assistant.takeInterview);
  const session: Session = createSession(context, {
    captioning,
    recording,
    assistant,
    devices,
    captures,
    form,
    abortInterview,
  });
  const desktop = createDesktop(context, session.settle);
  const review = createReview(context);
  void assistant.refreshAssistantSnapshot();

  return {
    ...(context as CopilotContext),
    session: { ...session, toggleStealth: desktop.toggleStealth },
    shortcuts,
    devices,
    captures,
    recording,
    captioning,
    assistant,
    form,
    review,
    stop: together(
      ...[shortcuts, devices, captures, assistant, form, desktop, review].map(({ stop }) => stop),
      followOverlay(context),
      // The captions outlast the rest by the time it takes to store the last of them.
      () => void session.stop().finally(captioning.stop),
    ),
  };
}
