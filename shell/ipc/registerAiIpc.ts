/** The Co-pilot's channels: the captions, what is asked of the overlay, and what that passes on to the workspace. */
import type { IpcResult } from "#bridge";
import { data, type RequestMember } from "#bridge/kinds";
import { failureText, handle, handleResult, on, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, trimmedText } from "#lib/values";
import { type AnswerDisplayDependencies, createAnswerDisplayController } from "../overlay/answerDisplay";
import { pageOf, pagesOf } from "../overlay/audience";
import { type CopilotShortcutsDependencies, createCopilotShortcuts } from "../overlay/globalShortcuts";
import { overlayMembers } from "../overlay/overlayMembers";
import { type CaptionDependencies, registerCaptionIpcHandlers } from "../services/registerCaptionIpc";

export interface AiIpcDependencies
  extends Omit<AnswerDisplayDependencies, "shortcuts">,
    Pick<CopilotShortcutsDependencies, "globalShortcut">,
    CaptionDependencies {}

const DONE = { ok: true };

/** Offered by no page's bridge at present. */
const requestResize = data<[hints: object], typeof DONE>("copilot:answer-display:request-resize");
const triggerShortcut = data<[shortcut: { key: string }], { key: string }>("copilot:trigger-shortcut");

function requireText(value: unknown, refusal: string): string {
  const text = trimmedText(value);
  if (!text) throw new Error(refusal);
  return text;
}

/** Makes the overlay's controller and the global shortcuts, and answers the channels. Called once. */
export function registerAiIpcHandlers(dependencies: AiIpcDependencies) {
  const { BrowserWindow, getMainWindow, ipcMain } = dependencies;
  const workspace = pageOf(getMainWindow);
  const everyPage = pagesOf(() => BrowserWindow.getAllWindows());
  const pressed = (key: string) => send(everyPage, bridgeMembers.onCopilotGlobalShortcut, { key });
  const shortcuts = createCopilotShortcuts({ ...dependencies, pressed });
  const answerDisplayController = createAnswerDisplayController({ ...dependencies, shortcuts });

  function answer<Args extends unknown[], Data>(
    member: RequestMember<Args, Args, IpcResult<Data>, Data>,
    work: (sent: unknown) => NoInfer<Data>,
  ): void {
    handleResult(ipcMain, member, "Unknown error", (...sent) => work(sent[0]));
  }
  /** For work that has nothing to tell but that it is done. */
  function obey<Args extends unknown[]>(
    member: RequestMember<Args, Args, IpcResult<typeof DONE>, typeof DONE>,
    work: (sent: unknown) => void,
  ): void {
    answer(member, (sent) => {
      work(sent);
      return DONE;
    });
  }

  registerCaptionIpcHandlers(dependencies);

  // The overlay's window
  answer(overlayMembers.setEnabled, (sent) =>
    answerDisplayController.setEnabled(Boolean(asRecord(sent).enabled)),
  );
  obey(bridgeMembers.copilotAnswerDisplayUpdate, (payload) =>
    answerDisplayController.update(asRecord(payload)),
  );
  obey(bridgeMembers.copilotAnswerDisplayClear, answerDisplayController.clear);
  answer(bridgeMembers.copilotAnswerDisplayGetStatus, answerDisplayController.getStatus);
  answer(bridgeMembers.copilotAnswerDisplayGetBounds, () => answerDisplayController.getStatus().bounds);
  answer(bridgeMembers.copilotAnswerDisplayResetPosition, answerDisplayController.resetPosition);
  answer(overlayMembers.setBounds, (bounds) => answerDisplayController.setBounds(asRecord(bounds)));
  answer(overlayMembers.updateStyle, (patch) => answerDisplayController.updateStyle(asRecord(patch)));
  answer(overlayMembers.toggleDraggable, (sent) => {
    const { draggable } = asRecord(sent);
    return answerDisplayController.toggleDraggable(draggable === undefined ? undefined : Boolean(draggable));
  });
  answer(overlayMembers.setInteractive, (isWanted) => {
    answerDisplayController.setInteractive(Boolean(isWanted));
    return true;
  });
  obey(overlayMembers.setCodingInteractive, (isShown) =>
    answerDisplayController.setCodingInteractive(Boolean(isShown)),
  );
  obey(overlayMembers.setDragActive, answerDisplayController.setDragActive);
  obey(requestResize, (hints) => answerDisplayController.requestResize(asRecord(hints)));
  on(ipcMain, overlayMembers.engageToolbar, answerDisplayController.engageToolbar);

  // Passed on to the live session
  obey(overlayMembers.removeCapture, (sent) => {
    const id = requireText(asRecord(sent).id, "Missing capture id.");
    send(workspace, bridgeMembers.onCopilotInterviewCaptureRemove, { id });
  });
  obey(overlayMembers.setCodingActivePath, (sent) => {
    const path = trimmedText(asRecord(sent).path) || null;
    send(workspace, bridgeMembers.onCopilotAnswerDisplaySetCodingActivePath, { path });
  });
  answer(overlayMembers.toggleAutoPref, (sent) => {
    const key = trimmedText(asRecord(sent).key);
    if (key !== "auto-notes" && key !== "auto-reply") throw new Error("Unknown auto pref key.");
    send(workspace, bridgeMembers.onCopilotAutoPrefToggle, { key });
    return { key };
  });
  obey(overlayMembers.toggleStealth, () => send(workspace, bridgeMembers.onCopilotStealthToggle));
  answer(overlayMembers.openShortcuts, () => {
    send(workspace, bridgeMembers.onCopilotOpenShortcuts);
    return true;
  });
  answer(overlayMembers.requestNoteTake, () => {
    send(everyPage, bridgeMembers.onCopilotRequestNoteTake);
    return true;
  });
  // The conversation lives on the server; nothing of it is kept here.
  obey(bridgeMembers.copilotResetContextConversation, () => {});

  // The shortcuts
  answer(triggerShortcut, (sent) => {
    const key = requireText(asRecord(sent).key, "Shortcut key is required.");
    pressed(key);
    return { key };
  });
  handle(ipcMain, bridgeMembers.updateCopilotGlobalShortcuts, (_event, bindings) => {
    try {
      if (!getMainWindow()) throw new Error("Main window is not ready.");
      return shortcuts.registerCopilotGlobalShortcuts(bindings);
    } catch (failure) {
      return { ok: false, error: failureText(failure, "Failed to update copilot shortcuts") };
    }
  });

  return {
    dispose: answerDisplayController.dispose,
    suspendForRegionPick: answerDisplayController.suspendForRegionPick,
    /** Until the workspace sends its own. Nobody is there yet to be told of a refusal. */
    registerStoredShortcuts: () => void shortcuts.registerCopilotGlobalShortcuts(),
  };
}
