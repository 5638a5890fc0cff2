/*
 * Lays out the live transcript column: a header, the captions, the latest session log entries and
 * a strip at the bottom. The strip shows either a hint about the next step or one waveform per
 * lane, depending on the page status and on whether a session is being captured. Text comes
 * through store subscriptions that render again on change, while the waveforms read their levels
 * straight from the co-pilot inside a drawing loop that lives as long as the lane is mounted.
 */
import { ArrowLeftRight } from "lucide-react";
import { useEffect, useRef } from "react";
import { Button, classNames, useAppTimeZone, useStore } from "#kit";
import { formatTimeInZone } from "#lib/time/dateTexts";
import type { Copilot } from "../copilot";
import { isCapturingSession } from "../session/sessionState";
import { LaneChip, SpeakerIcon } from "./speakers";
import { type PageStatus, pageStatus } from "./status";
import { Transcript } from "./Transcript";
import { usePageFacts } from "./usePageFacts";
import { drawLaneWaveforms } from "./waveform";

const SHOWN_LOG_ENTRIES = 12;
/**
 * The keys are the levels a log entry can have; a new level needs a colour here.
 */
const LOG_COLORS = { info: "text-muted", warn: "text-warning", error: "text-danger" };

/**
 * Preparing, Connecting and Live have no entry, and for them the strip shows the lanes.
 */
const MODE_HINTS: Partial<Record<PageStatus, string>> = {
  Draft: "Draft mode: Prepare Agent first, then press Start to begin the interview session.",
  Active: "Active mode: Review your details, then press Prepare Agent to unlock Start Session.",
  Ready: "Ready mode: Open Must know, then press Start live and select microphone and system audio.",
};

export function TranscriptColumn({ copilot }: { copilot: Copilot }) {
  // Swapping speakers is offered only during capture, so the button comes and goes with it.
  const isCapturing = useStore(copilot.state.session, isCapturingSession);
  return (
    <section aria-label="Live Transcript" className="flex min-h-0 min-w-0 flex-col rounded-l bg-window">
      <header className="flex h-13 shrink-0 items-center justify-between gap-2 pr-2.5 pl-4">
        <h2 className="truncate font-[620] text-[15px]">Live Transcript</h2>
        {isCapturing && (
          <Button
            size="s"
            kind="quiet"
            icon={<ArrowLeftRight />}
            tooltip="Swap Me and Interviewer labels if diarization reversed them"
            onClick={copilot.captioning.swapSpeakers}
          >
            Swap speakers
          </Button>
        )}
      </header>
      {/* Taken out of the flow, a new word lays out the transcript alone and not the page around it. */}
      <div className="relative min-h-0 flex-1">
        <Transcript copilot={copilot} />
      </div>
      <SessionLog copilot={copilot} />
      <LaneStrip copilot={copilot} />
    </section>
  );
}

/**
 * Shows nothing at all until there is an entry, then the last 12 in a box that scrolls.
 */
function SessionLog({ copilot }: { copilot: Copilot }) {
  const entries = useStore(copilot.state.session, ({ sessionLog }) => sessionLog.slice(-SHOWN_LOG_ENTRIES));
  const { timeZone } = useAppTimeZone();
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // scrollHeight is more than the box can scroll, and the browser stops at the end, so the
    // newest entry is in view.
    if (entries.length > 0) list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [entries]);

  // This has to stay below the hooks, because React needs the same hooks to run on each render,
  // with or without entries.
  if (entries.length === 0) return null;
  return (
    <div className="shrink-0 border-line border-t py-2.5 pl-4 text-xs">
      <h3 className="mb-1 font-[560] text-faint">Session log</h3>
      <div ref={list} role="log" aria-label="Session log" className="max-h-24 overflow-y-auto pr-4">
        {entries.map(({ id, ts, level, message }) => (
          <p key={id} className={classNames("wrap-anywhere", LOG_COLORS[level])}>
            <span className="text-faint tabular-nums">{formatTimeInZone(ts, timeZone)}</span> {message}
          </p>
        ))}
      </div>
    </div>
  );
}

function LaneStrip({ copilot }: { copilot: Copilot }) {
  // pageStatus has no case for "connecting": a prepared page in that state falls through to
  // "Ready", which does have a hint. The capture check on the next line keeps that hint away, and
  // the lanes stay in view.
  const status = pageStatus(usePageFacts(copilot));
  // While a lane reconnects the status reads "Ready", but there is nothing to start.
  const hint = !useStore(copilot.state.session, isCapturingSession) && MODE_HINTS[status];
  return (
    <div className="flex min-h-24 shrink-0 flex-col justify-center gap-2 border-line border-t px-4 py-3">
      {hint ? (
        <p className="flex items-center gap-2 text-muted text-xs">
          <span className="grid size-8 shrink-0 place-items-center rounded-full bg-info/13 text-info">
            <SpeakerIcon speaker="interviewer" />
          </span>
          <span className="mr-1 grid size-8 shrink-0 place-items-center rounded-full bg-warning/13 text-warning">
            <SpeakerIcon speaker="candidate" />
          </span>
          {hint}
        </p>
      ) : (
        (["interviewer", "candidate"] as const).map((speaker) => (
          <Lane key={speaker} copilot={copilot} speaker={speaker} />
        ))
      )}
    </div>
  );
}

/**
 * The canvas is drawn outside React, so a change in loudness does not render the component.
 */
function Lane({ copilot, speaker }: { copilot: Copilot; speaker: "interviewer" | "candidate" }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    if (!canvas.current) return;
    // Reads the store at the moment of the call and not through a hook, so the effect need not
    // restart when capture begins or ends. null makes the drawing loop drop its history, which
    // leaves just the baseline.
    const level = () =>
      isCapturingSession(copilot.state.session.get()) ? copilot.captioning.levels()[speaker] : null;
    // What comes back stops the loop and the size observer; React calls it on unmount and before
    // the effect runs again for another lane.
    return drawLaneWaveforms(canvas.current, speaker, level);
  }, [copilot, speaker]);

  return (
    <div className="flex items-center gap-3">
      <LaneChip copilot={copilot} speaker={speaker} size="md" />
      <canvas ref={canvas} className="h-8 min-w-0 flex-1 text-muted" />
    </div>
  );
}
