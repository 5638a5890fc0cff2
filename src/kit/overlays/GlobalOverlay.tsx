import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from "react";
import { Button } from "../actions/Button";
import { classNames } from "../classNames";
import { Field } from "../forms/Field";
import { TextInput } from "../forms/TextInput";
import { ProgressBar } from "../status/ProgressBar";
import { Spinner } from "../status/Spinner";
import { takeCoveredFocus } from "./focus";
import { LAYER, useLayer } from "./layers";
import {
  type OverlayConnection,
  type OverlayEntries,
  type OverlayEntry,
  overlaySignature,
  progressPercent,
  topOverlay,
  withOverlay,
} from "./overlayEntries";
import { TooltipLayer } from "./TooltipLayer";

interface GlobalOverlay {
  /** Shows an entry under the id; null clears it. */
  setOverlay(id: string, entry: OverlayEntry | null): void;
  clearOverlay(id: string): void;
}

export const GlobalOverlayContext = createContext<GlobalOverlay | null>(null);

/** Around the whole window: blocks it while the workspace cannot be used. */
export function GlobalOverlayProvider({ children }: { children: ReactNode }) {
  const [entries, setEntries] = useState<OverlayEntries>(new Map());
  const operations = useMemo<GlobalOverlay>(
    () => ({
      setOverlay: (id, entry) => setEntries((held) => withOverlay(held, id, entry)),
      clearOverlay: (id) => setEntries((held) => withOverlay(held, id, null)),
    }),
    [],
  );
  const shown = topOverlay(entries);

  return (
    <GlobalOverlayContext value={operations}>
      <Blockable blocked={shown !== undefined}>{children}</Blockable>
      {shown && <OverlayPanel {...shown} />}
      {/* The panel is busy, and what is busy is not read out. Nor is what a region brings along when it appears. */}
      <p role="status" className="sr-only">
        {shown && [shown.title, shown.detail, shown.reason].filter(Boolean).join(" ")}
      </p>
      <TooltipLayer />
    </GlobalOverlayContext>
  );
}

/** While blocked, the keyboard reaches the content as little as the pointer; the focus then returns to its place. */
function Blockable({ blocked, children }: { blocked: boolean; children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!blocked || !content.current) return;
    const focused = document.activeElement;
    // Dialogs are drawn outside of the content, and are covered too.
    const covered = [content.current, ...document.querySelectorAll<HTMLElement>("[aria-modal=true]")];
    const setInert = (inert: boolean) => {
      for (const element of covered) element.inert = inert;
    };
    setInert(true);
    return () => {
      setInert(false);
      // A dialog that has closed meanwhile has left the focus to what opened it.
      const left = takeCoveredFocus();
      const isStillThere = covered.some((element) => element.isConnected && element.contains(focused));
      // A question that has opened meanwhile keeps the focus.
      if (document.activeElement !== document.body) return;
      (left ?? (isStillThere ? (focused as HTMLElement) : null))?.focus({ preventScroll: true });
    };
  }, [blocked]);
  return (
    <div ref={content} className="contents">
      {children}
    </div>
  );
}

export function useGlobalOverlay(): GlobalOverlay {
  const overlay = useContext(GlobalOverlayContext);
  if (!overlay) throw new Error("useGlobalOverlay must be used inside GlobalOverlayProvider.");
  return overlay;
}

/** Shows an entry for as long as the component gives one. */
export function useGlobalOverlayEntry(id: string, entry: OverlayEntry | null): void {
  const { setOverlay, clearOverlay } = useGlobalOverlay();
  const signature = overlaySignature(entry);
  const show = useEffectEvent(() => setOverlay(id, entry));

  // biome-ignore lint/correctness/useExhaustiveDependencies: shown again when anything visible changes
  useEffect(() => show(), [id, signature]);
  useEffect(() => () => clearOverlay(id), [id, clearOverlay]);
}

function OverlayPanel({ title, detail, reason, kind = "loading", progress, connection }: OverlayEntry) {
  // Escape must not close a dialog that nobody sees.
  useLayer(true);
  return (
    <div
      role="status"
      aria-busy="true"
      aria-live="polite"
      className={classNames(
        "fixed inset-0 top-(--title-bar) grid animate-appear place-items-center bg-scrim p-6",
        LAYER.blocking,
      )}
    >
      <div
        className={classNames(
          "flex w-105 max-w-full animate-rise flex-col items-center rounded-l bg-panel p-8 text-center shadow-float",
          kind === "connection" && "is-connection",
        )}
      >
        {kind === "connection" ? <ConnectionPulse /> : <Spinner className="size-9! text-accent" />}
        <h2 className="mt-5 font-semibold font-title text-[18px]">{title}</h2>
        {detail && <p className="mt-1.5 text-muted">{detail}</p>}
        {reason && (
          <p className="mt-4 w-full break-words rounded-m bg-surface px-3.5 py-2.5 text-muted text-xs">
            {reason}
          </p>
        )}
        {connection && <BackendConnectionPanel {...connection} />}
        {progress && progress.total !== 0 && (
          <div className="mt-5 w-full">
            <p className="mb-2 flex justify-between text-muted text-xs">
              <span>{progress.label ?? "Progress"}</span>
              <span className="tabular-nums">
                {progress.completed}/{progress.total}
              </span>
            </p>
            <ProgressBar value={progressPercent(progress)} label={progress.label ?? "Progress"} />
          </div>
        )}
      </div>
    </div>
  );
}

/** Two rings, one half a beat behind the other. */
function ConnectionPulse() {
  const ring = "absolute inset-0 animate-ripple rounded-full border-2 border-accent";
  return (
    <span aria-hidden className="relative grid size-16 place-items-center">
      <span className={ring} />
      <span className={ring} style={{ animationDelay: "0.9s" }} />
      <span className="size-3.5 rounded-full bg-accent" />
    </span>
  );
}

function BackendConnectionPanel({ serverUrl, retryBusy, onApplyAndRetry }: OverlayConnection) {
  const [typed, setTyped] = useState({ url: serverUrl, from: serverUrl });
  // The field follows the server's address when that changes, and otherwise keeps what was typed.
  if (typed.from !== serverUrl) setTyped({ url: serverUrl, from: serverUrl });
  // An address that swallows all questions must not keep anybody from another one.
  const isBusy = retryBusy && typed.url === serverUrl;

  return (
    <form
      // The address goes on as it was typed; the root makes it one.
      noValidate
      className="mt-5 flex w-full flex-col gap-3 text-left"
      onSubmit={(event) => {
        event.preventDefault();
        onApplyAndRetry(typed.url);
      }}
    >
      <Field label="Backend URL">
        <TextInput
          type="url"
          value={typed.url}
          placeholder="http://127.0.0.1:8787"
          onChange={(event) => setTyped({ url: event.target.value, from: serverUrl })}
        />
      </Field>
      <Button type="submit" kind="primary" disabled={isBusy}>
        {isBusy ? "Retrying…" : "Save URL & retry now"}
      </Button>
    </form>
  );
}
