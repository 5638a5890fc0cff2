import type { BrowserWindow, Display, Rectangle, Screen } from "electron";
import type { AnswerDisplayStatus, AnswerDisplayStyle } from "#bridge";
import { send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, isFiniteNumber, isRecord } from "#lib/values";
import { IS_WAYLAND_SESSION } from "../utils/runtime";
import { pageOf } from "./audience";
import type { CopilotShortcuts } from "./globalShortcuts";
import { createInputMode, type InputMode } from "./mouse";
import { createMover, type Mover } from "./moving";
import { overlayMembers } from "./overlayMembers";
import { type OverlayWindowDependencies, openOverlayWindow, showOnTop } from "./overlayWindow";
import { CLEARED_PAYLOAD, FIRST_PAYLOAD, mergePayload, needsCodingInteraction } from "./payload";
import {
  clampPositionToSpanningDesktop,
  computeWindowHeight,
  computeWindowWidth,
  defaultPlacement,
  styleOfSize,
} from "./placement";
import { DEFAULT_STYLE, mergeStyle } from "./style";

export interface AnswerDisplayDependencies extends OverlayWindowDependencies {
  screen: Screen;
  getMainWindow: () => BrowserWindow | null;
  shortcuts: Pick<CopilotShortcuts, "registerAssistLockShortcut" | "unregisterAssistLockShortcut">;
}

/** The overlay while it is on. */
interface Shown {
  window: BrowserWindow;
  input: InputMode;
  mover: Mover;
  /** Out of the way of a region that is being picked. */
  isSuspended: boolean;
}

/** The window that floats over the call. What it shows, its look and its place outlive it. */
export function createAnswerDisplayController(dependencies: AnswerDisplayDependencies) {
  const { screen, getMainWindow, shortcuts } = dependencies;
  let shown: Shown | null = null;
  let answerDraggable = false;
  let codingInteractionPinned = false;
  let lastWindowBounds: Rectangle | null = null;
  let lastPayload = FIRST_PAYLOAD;
  let answerStyle: AnswerDisplayStyle = DEFAULT_STYLE;

  const page = pageOf(() => shown?.window);
  const workspace = pageOf(getMainWindow);

  const sizeIn = (area: Rectangle) => ({
    width: computeWindowWidth(answerStyle, area),
    height: computeWindowHeight(answerStyle, Boolean(lastPayload.captures?.length)),
  });

  /** The one that the workspace is on. */
  function getPreferredDisplay(): Display {
    const bounds = getMainWindow()?.getBounds();
    return bounds ? screen.getDisplayMatching(bounds) : screen.getPrimaryDisplay();
  }

  function tellCodingInteraction(): void {
    send(
      page,
      overlayMembers.onCodingInteractive,
      needsCodingInteraction(lastPayload) || codingInteractionPinned,
    );
  }

  function syncWindowInputMode(): void {
    tellCodingInteraction();
    shown?.input.syncWindowInputMode();
  }

  function deliverBoundsChanged(bounds: Rectangle): void {
    lastWindowBounds = bounds;
    send(workspace, bridgeMembers.onCopilotAnswerDisplayBoundsChanged, bounds);
  }

  /** Ends all that belongs to the window, and hands it over to be closed. */
  function release(): BrowserWindow | undefined {
    const released = shown;
    shown = null;
    answerDraggable = false;
    codingInteractionPinned = false;
    released?.input.stop();
    released?.mover.stop();
    shortcuts.unregisterAssistLockShortcut();
    return released?.window;
  }

  function setEnabledOff(): void {
    if (shown && !shown.window.isDestroyed()) shown.mover.comeToRest();
    send(workspace, bridgeMembers.onCopilotAnswerDisplayUserClosed);
    dispose();
    send(workspace, bridgeMembers.onCopilotAnswerDisplayDraggableChanged, false);
  }

  function dispose(): void {
    const window = release();
    if (window && !window.isDestroyed()) window.destroy();
  }

  function ensureWindow(): Shown {
    if (shown) return shown;
    const area = getPreferredDisplay().workArea;
    const size = sizeIn(area);
    const window = openOverlayWindow(
      lastWindowBounds
        ? clampPositionToSpanningDesktop({ ...lastWindowBounds, ...size }, [area])
        : defaultPlacement(size, area),
      dependencies,
    );
    window.webContents.on("did-finish-load", () => {
      send(page, overlayMembers.onStyle, answerStyle);
      send(page, overlayMembers.onUpdate, lastPayload);
      syncWindowInputMode();
    });
    // Closed by the system, or with the application: the settings stay as they are.
    window.once("closed", () => shown?.window === window && release());
    return {
      window,
      input: createInputMode(window, screen, () => answerDraggable),
      mover: createMover(window, screen, deliverBoundsChanged),
      isSuspended: false,
    };
  }

  function setDraggable(wanted: boolean): boolean {
    answerDraggable = wanted;
    // The drag's handle is gone with the lock, and nothing else would end it.
    if (!wanted && shown?.mover.isDragging()) shown.mover.comeToRest();
    syncWindowInputMode();
    send(workspace, bridgeMembers.onCopilotAnswerDisplayDraggableChanged, wanted);
    return wanted;
  }

  function toggleDraggable(wanted = !answerDraggable): boolean {
    setDraggable(wanted);
    if (wanted) shown?.window.focus();
    return wanted;
  }

  return {
    dispose,
    toggleDraggable,

    setEnabled(enabled: boolean) {
      if (!enabled) {
        setEnabledOff();
        return { enabled };
      }
      shown = ensureWindow();
      showOnTop(shown.window);
      shortcuts.registerAssistLockShortcut(() => toggleDraggable());
      // Wayland may not say that the pointer is over the rail, and a locked overlay would then stay locked for good.
      return { enabled, draggable: setDraggable(IS_WAYLAND_SESSION) };
    },

    update(payload: Record<string, unknown>): void {
      const before = lastPayload;
      lastPayload = mergePayload(before, payload);
      if (!shown) return;
      if (!shown.window.isVisible() && !shown.isSuspended) showOnTop(shown.window);
      // The page keeps its pictures, which would otherwise travel with every word.
      const { captures, ...withoutCaptures } = lastPayload;
      send(page, overlayMembers.onUpdate, captures === before.captures ? withoutCaptures : lastPayload);
      tellCodingInteraction();
    },

    clear(): void {
      lastPayload = CLEARED_PAYLOAD;
      send(page, overlayMembers.onClear);
    },

    updateStyle(patch: Partial<AnswerDisplayStyle>): AnswerDisplayStyle {
      if (shown?.mover.isDragging()) return answerStyle;
      answerStyle = mergeStyle(answerStyle, patch);
      if (!shown) return answerStyle;
      send(page, overlayMembers.onStyle, answerStyle);
      send(workspace, bridgeMembers.onCopilotAnswerDisplayStyleChanged, answerStyle);
      if ("width" in patch || "minHeight" in patch) shown.mover.reflow(sizeIn);
      return answerStyle;
    },

    getStatus: (): AnswerDisplayStatus => ({
      enabled: shown !== null,
      draggable: answerDraggable,
      style: answerStyle,
      bounds: shown?.window.getBounds() ?? null,
    }),

    setBounds(request: Record<string, unknown>): boolean {
      const size = shown?.mover.setBounds(request);
      if (size && [request.width, request.height].some(isFiniteNumber)) {
        answerStyle = { ...answerStyle, ...styleOfSize(size) };
        send(page, overlayMembers.onStyle, answerStyle);
      }
      return shown !== null;
    },

    resetPosition(): boolean {
      const area = getPreferredDisplay().workArea;
      shown?.mover.place(defaultPlacement(sizeIn(area), area));
      return shown !== null;
    },

    setDragActive(request: unknown): void {
      const { active, startX, startY } = isRecord(request) ? request : asRecord({ active: request });
      if (active) shown?.mover.drag(startX, startY);
      else shown?.mover.comeToRest();
    },

    requestResize(hints: Record<string, unknown>): void {
      if ("codeCollapsed" in hints)
        lastPayload = { ...lastPayload, codeCollapsed: Boolean(hints.codeCollapsed) };
    },

    setInteractive: (isWanted: boolean) => shown?.input.setInteractive(isWanted),
    engageToolbar: () => shown?.input.engageToolbar(),

    setCodingInteractive(isPinned: boolean): void {
      codingInteractionPinned = isPinned;
      tellCodingInteraction();
    },

    /** Hides the overlay; what it returns shows it again. */
    suspendForRegionPick(): () => void {
      const hidden = shown?.window.isVisible() ? shown : null;
      if (!hidden) return () => {};
      hidden.isSuspended = true;
      hidden.window.hide();
      return () => {
        if (shown !== hidden) return;
        hidden.isSuspended = false;
        showOnTop(hidden.window);
        syncWindowInputMode();
      };
    },
  };
}
