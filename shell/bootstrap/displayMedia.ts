import type { BrowserWindow, DesktopCapturerSource, Streams } from "electron";
import type { DisplaySource, DisplaySourceList } from "#bridge";
import { handle, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { IS_WAYLAND_SESSION } from "../utils/runtime";
import { refusalOfSystem } from "../utils/screenPermission";
import {
  type DisplayPlace,
  displayIdOf,
  displayOrdinalLabel,
  isScreenSource,
  resolveSavedDesktopVideoSource,
  sortScreensByGeometry,
  suggestedScreenSourceId,
} from "./captureSources";
import { readPersistedDisplayCaptureHint, writePersistedDisplayCaptureHint } from "./rememberedSource";

export type DisplayMediaDependencies = Pick<
  typeof import("electron"),
  "app" | "desktopCapturer" | "ipcMain" | "screen" | "systemPreferences"
>;

/** Ends one capture request: with what to capture, or with null to refuse it. */
type CaptureAnswer = (streams: Streams | null) => void;

function describeSource(source: DesktopCapturerSource, displays: readonly DisplayPlace[]): DisplaySource {
  return {
    id: source.id,
    name: source.name,
    thumbnail: source.thumbnail.toDataURL(),
    appIcon: source.appIcon && !source.appIcon.isEmpty() ? source.appIcon.toDataURL() : null,
    isScreen: isScreenSource(source),
    displayId: displayIdOf(source),
    displayOrdinalLabel: displayOrdinalLabel(source, displays),
  };
}

/** Answers the page's screen captures with the screen or window that the user chose, last time or now. */
export function installDisplayMedia(dependencies: DisplayMediaDependencies, window: BrowserWindow): void {
  const { app, desktopCapturer, ipcMain, screen } = dependencies;
  let remembered = readPersistedDisplayCaptureHint(app);
  /** The request that waits for the user's choice. */
  let pending: CaptureAnswer | null = null;

  /**
   * What was last listed. Under Wayland each list asks the person in a dialog of the system's own, and names what they
   * chose anew, so whatever is found here is not listed again. Elsewhere it may have closed since.
   */
  let listed: DesktopCapturerSource[] = [];

  // The same options every time: the ids of two lists agree only then.
  async function enumerateDesktopSharingSources(): Promise<DesktopCapturerSource[]> {
    listed = await desktopCapturer.getSources({
      types: ["screen", "window"],
      thumbnailSize: { width: 384, height: 216 },
      fetchWindowIcons: true,
    });
    return listed;
  }

  /** The source that `find` picks from what there is to capture. */
  async function findListed(
    find: (sources: DesktopCapturerSource[]) => DesktopCapturerSource | undefined,
  ): Promise<DesktopCapturerSource | undefined> {
    return (IS_WAYLAND_SESSION && find(listed)) || find(await enumerateDesktopSharingSources());
  }

  function remember(source: DesktopCapturerSource): void {
    remembered = { sourceId: source.id.trim(), displayId: displayIdOf(source) };
    writePersistedDisplayCaptureHint(app, remembered);
  }

  function answerPending(streams: Streams | null): void {
    const answer = pending;
    pending = null;
    answer?.(streams);
  }

  const grant = (source: DesktopCapturerSource): Streams => ({ video: source, audio: "loopback" });

  /** The display that shows the middle of the window. */
  function targetDisplay() {
    if (window.isDestroyed()) return screen.getPrimaryDisplay();
    const { x, y, width, height } = window.getBounds();
    return screen.getDisplayNearestPoint({ x: Math.round(x + width / 2), y: Math.round(y + height / 2) });
  }

  function suggestSource(sources: DesktopCapturerSource[], displays: DisplayPlace[]): string {
    try {
      return suggestedScreenSourceId(sources, displays, targetDisplay(), remembered);
    } catch {
      return "";
    }
  }

  async function listSources(): Promise<DisplaySourceList> {
    try {
      const sources = await enumerateDesktopSharingSources();
      const displays = screen.getAllDisplays();
      const windows = sources.filter((source) => !isScreenSource(source));
      return {
        sources: [...sortScreensByGeometry(sources, displays), ...windows].map((source) =>
          describeSource(source, displays),
        ),
        suggestedSourceId: suggestSource(sources, displays),
      };
    } catch {
      return {
        sources: [],
        suggestedSourceId: "",
        refusal: refusalOfSystem("the sound of the call", dependencies),
      };
    }
  }

  async function findSource(sourceId: unknown): Promise<DesktopCapturerSource | undefined> {
    try {
      return await findListed((sources) => sources.find(({ id }) => id === sourceId));
    } catch {
      return undefined;
    }
  }

  async function selectSource(sourceId: unknown): Promise<boolean> {
    if (!pending) return false;
    const source = await findSource(sourceId);
    // The user may have cancelled while the sources were listed.
    if (!pending) return false;
    if (source) remember(source);
    answerPending(source ? grant(source) : null);
    return Boolean(source);
  }

  async function rememberSource(sourceId: unknown): Promise<boolean> {
    const source = await findSource(sourceId);
    if (source) remember(source);
    return Boolean(source);
  }

  async function answerCapture(answer: CaptureAnswer): Promise<void> {
    let saved: DesktopCapturerSource | undefined;
    try {
      saved = await findListed((sources) => resolveSavedDesktopVideoSource(sources, remembered));
    } catch {
      answer(null);
      return;
    }
    if (saved) {
      answer(grant(saved));
      return;
    }
    // A newer request takes the place of one that still waits.
    answerPending(null);
    pending = answer;
    send(window.webContents, bridgeMembers.onDisplayMediaRequest);
  }

  window.webContents.session.setDisplayMediaRequestHandler((_request, answer) => void answerCapture(answer));
  handle(ipcMain, bridgeMembers.displayMediaListSources, listSources);
  handle(ipcMain, bridgeMembers.displayMediaSelectSource, (_event, sourceId) => selectSource(sourceId));
  handle(ipcMain, bridgeMembers.displayMediaRememberSource, (_event, sourceId) => rememberSource(sourceId));
  handle(ipcMain, bridgeMembers.displayMediaCancel, () => answerPending(null));
}
