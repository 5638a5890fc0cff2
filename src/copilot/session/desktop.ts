/** What a session asks of the window around it: stealth, no throttling, no quitting, and its mark in the navigation. */
import { deviceStorage, readStoredText, writeStoredText } from "#lib/storage";
import { derive, onChange, patchStore, type Readable, together } from "#lib/store";
import type { CopilotContext } from "../context";
import {
  isCapturingSession,
  type SessionState,
  STEALTH_PARTIAL_TEXT,
  STEALTH_UNSUPPORTED_TEXT,
  workspaceOpen,
} from "./sessionState";

/**
 * The choice is looked up under this exact key; under a changed one, an earlier choice would not
 * be found and stealth would start switched off.
 */
const STEALTH_PREF_KEY = "kestrova.copilot-stealth-enabled.v1";

/** Tells of the flag now and at each change, and of its end. */
function keepTold(flag: Readable<boolean>, tell: (isOn: boolean) => unknown): () => void {
  // The session goes on whether or not the desktop follows.
  const told = (isOn: boolean) => void Promise.resolve(tell(isOn)).catch(() => {});
  // onChange reports later changes, so the present value has to be told separately.
  told(flag.get());
  // Stopping also tells false, so the desktop does not go on holding a state for a session that is
  // gone.
  return together(onChange(flag, told), () => told(false));
}

/**
 * Ties session flags to calls on the window. Most bridge methods are called as optional, so a
 * desktop without them is simply not told.
 */
export function createDesktop(context: CopilotContext<"session">, settle: () => unknown) {
  const { inputs, bridge, state } = context;
  const { session } = state;
  const flag = (isOn: (state: SessionState) => boolean) => derive([session], isOn);

  function toggleStealth(): void {
    if (!session.get().stealthSupported) {
      context.setStatus(STEALTH_UNSUPPORTED_TEXT);
      return;
    }
    const stealthEnabled = !session.get().stealthEnabled;
    // The warning about partial support is shown when switching on, not when switching off.
    if (stealthEnabled && session.get().stealthPartial) context.setStatus(STEALTH_PARTIAL_TEXT);
    // The desktop is not called here; it follows context.stealthArmed through keepTold.
    patchStore(session, { stealthEnabled });
    writeStoredText(STEALTH_PREF_KEY, stealthEnabled ? "1" : "0", deviceStorage());
  }

  async function readStealth(): Promise<void> {
    // A missing method and a failed call both end up as not supported.
    const status = await bridge.stealthGetStatus?.().catch(() => null);
    const stealthSupported = status?.supported === true;
    const isWanted = readStoredText(STEALTH_PREF_KEY, deviceStorage()) === "1";
    // A stored wish takes effect only where stealth is supported. It is not overwritten here, so
    // it still counts at a later start that finds support.
    patchStore(session, {
      stealthSupported,
      stealthPartial: status?.partial === true,
      stealthEnabled: stealthSupported && isWanted,
    });
  }

  /** The overlay would lie over the start dialog. */
  function hideOverlayWhileStarting(): () => void {
    // Remembers whether the overlay was on when the dialog opened. On closing it comes back only
    // in that case; one that was off stays off.
    let wasOn = false;
    return onChange(
      flag(({ startDialogOpen }) => startDialogOpen),
      (isOpen) => {
        if (isOpen) wasOn = inputs.answerOverlay.get().enabled;
        if (wasOn) inputs.answerOverlay.setAnswerOverlayEnabled(!isOpen);
      },
    );
  }

  void readStealth();
  // Throttling is told the opposite of capturing: off while the session captures, on again
  // afterwards and when this is stopped.
  return {
    toggleStealth,
    stop: together(
      keepTold(context.stealthArmed, (enabled) => bridge.stealthSetEnabled?.({ enabled })),
      keepTold(flag(workspaceOpen), inputs.interviews.setLiveSessionActive),
      keepTold(flag(isCapturingSession), (isOn) => bridge.setWindowBackgroundThrottling?.(!isOn)),
      keepTold(context.hasWorkInHand, (isHeld) => bridge.holdQuitting?.(isHeld)),
      bridge.onQuitWaiting?.(settle),
      bridge.onCopilotStealthToggle?.(toggleStealth),
      hideOverlayWhileStarting(),
    ),
  };
}
