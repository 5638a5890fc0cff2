/*
 * Shows one saved session, with its recording beside its captions. The panel holds the playing
 * position that ties the two together: the player reports it, the turn at that moment is
 * highlighted and scrolled into view, and a click on a turn sends the player to that turn's
 * offset. Captions can be exported from their header, which keeps its own progress and outcome.
 * The panel is keyed by the session, so position and export status start afresh when another
 * session is opened.
 */
import { Download, RotateCw, VideoOff, X } from "lucide-react";
import { type MouseEvent, memo, useCallback, useEffect, useId, useMemo, useRef, useState } from "react";
import {
  Button,
  Clipped,
  classNames,
  EmptyState,
  IconButton,
  ModalDialog,
  Spinner,
  useAppTimeZone,
  wantsLessMotion,
} from "#kit";
import { failureText } from "#lib/backend/errors";
import { sortSessionArtifacts } from "#lib/interviews/sessionArtifacts";
import type { TranscriptLine } from "#lib/records/captions";
import { formatDateTimeInZone } from "#lib/time/dateTexts";
import { firstText } from "#lib/values";
import { groupCaptionTurns, turnAtOffset } from "../assist/turns";
import type { Copilot } from "../copilot";
import { SpeakerBadge } from "../page/speakers";
import { captionSpeakerLabel } from "../page/status";
import { exportCaptions, formatOffsetClock } from "../storage/exportCaptions";
import { type RecordingControls, RecordingPlayer } from "./RecordingPlayer";
import type { ReviewTarget } from "./reviewState";
import { noCaptionsText, useSavedSession } from "./useSavedSession";

/**
 * `as const` keeps each format a literal type, which `runExport` takes over through `(typeof
 * EXPORTS)[number]`.
 */
const EXPORTS = [
  { format: "txt", tooltip: "Export captions as plain text", doneText: "Captions exported as plain text." },
  { format: "jsonl", tooltip: "Export raw caption log (JSONL)", doneText: "Caption log exported." },
] as const;

interface ReviewProps {
  copilot: Copilot;
  target: ReviewTarget;
}

export function SessionReviewModal({ copilot, target }: ReviewProps) {
  const titleId = useId();
  const { timeZone } = useAppTimeZone();
  const { interview, session } = target;
  // Each pause ends one. The calendar leads to the newest alone.
  const sessions = sortSessionArtifacts(interview.id, interview.sessionArtifacts);
  // Counts from the end of the sorted list: of three sessions, the one at index 0 is "Session 3 of
  // 3" and the one at index 2 is "Session 1 of 3".
  const place = sessions.length - sessions.findIndex(({ id }) => id === session.id);
  // Facts that are missing come out falsy and are filtered before joining, so no stray separator
  // appears. The session count is left out when there is just one.
  const facts = [
    firstText(interview.companyName, "Interview"),
    firstText(interview.title),
    `Round ${interview.roundNumber ?? 1}`,
    session.startedAt && formatDateTimeInZone(session.startedAt, timeZone),
    sessions.length > 1 && `Session ${place} of ${sessions.length} (all are in Copilot Saved Recordings)`,
  ];
  return (
    <ModalDialog
      open
      onClose={copilot.review.closeReview}
      ariaLabelledBy={titleId}
      className="flex h-[min(88vh,920px)] w-[min(96vw,1120px)] flex-col"
    >
      <header className="flex items-start gap-3 px-6 pt-5 pb-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold font-title text-[18px] leading-tight">
            Saved session review
          </h2>
          <Clipped className="mt-1.5 text-muted">{facts.filter(Boolean).join(" · ")}</Clipped>
        </div>
        <IconButton
          label="Close session review"
          icon={<X />}
          size="s"
          onClick={copilot.review.closeReview}
          className="-mt-1 -mr-2"
        />
      </header>
      <SessionReviewPanel key={session.id} copilot={copilot} target={target} />
    </ModalDialog>
  );
}

const Waiting = ({ children }: { children: string }) => (
  <p role="status" className="m-auto flex items-center gap-2 text-muted">
    <Spinner />
    {children}
  </p>
);

/**
 * The two halves wait separately: the recording for `saved`, the captions for `isLoading`. A video
 * can therefore be played while the transcript is still loading.
 */
function SessionReviewPanel({ copilot, target }: ReviewProps) {
  const { saved, isLoading, retry } = useSavedSession(copilot, target);
  // Milliseconds from the start of the session, not of the current file: 5 seconds into a video
  // with an offset of 60000 is 65000.
  const [positionMs, setPositionMs] = useState(0);
  const player = useRef<RecordingControls>(null);
  // Position reports render this panel again and again. The memo keeps the turns the same objects
  // meanwhile, which `TurnCard`'s memo depends on to skip unchanged cards.
  const turns = useMemo(() => groupCaptionTurns(saved?.lines ?? []), [saved]);
  const videos = saved?.videos ?? [];
  const hasVideo = videos.length > 0;
  // Without a video nothing plays, so no turn is marked, not even the one at position 0.
  const active = hasVideo ? turnAtOffset(turns, positionMs) : null;
  // Decides whether a retry is offered after a load error, and goes into the text that explains
  // why captions are absent.
  const isConnected = copilot.syncTarget() !== null;

  // Must keep its identity between renders, or each position report would render all cards again.
  // Does nothing while no player is mounted.
  const seek = useCallback((offsetMs: number) => player.current?.seek(offsetMs), []);

  return (
    <div className="grid min-h-0 flex-1 grid-rows-[2fr_3fr] gap-5 px-6 pb-6 lg:grid-cols-[5fr_4fr] lg:grid-rows-1">
      <section aria-label="Recording" className="flex min-h-0 min-w-0 flex-col">
        <header className="mb-2 flex h-8 shrink-0 items-center gap-2">
          <h3 className="font-semibold">Recording</h3>
          {videos.length > 1 && (
            <span className="text-faint text-xs tabular-nums">
              File {videos.filter(({ offsetMs }) => offsetMs <= positionMs).length || 1} of {videos.length}
            </span>
          )}
        </header>
        <div className="flex min-h-0 flex-1 overflow-hidden rounded-m bg-window lg:aspect-[16/10] lg:flex-none">
          {!saved ? (
            <Waiting>Loading session…</Waiting>
          ) : hasVideo ? (
            <RecordingPlayer ref={player} videos={videos} onPosition={setPositionMs} />
          ) : (
            <EmptyState
              icon={<VideoOff />}
              title="No local recording on this device."
              className="m-auto py-4!"
            >
              Video is hidden when the file is missing locally or the session was saved on another machine.
              Captions may still be available.
            </EmptyState>
          )}
        </div>
      </section>

      <section aria-label="Captions" className="flex min-h-0 min-w-0 flex-col">
        <CaptionsHeader
          target={target}
          lines={isLoading ? [] : (saved?.lines ?? [])}
          positionMs={positionMs}
        />
        {isLoading ? (
          <Waiting>Loading transcript…</Waiting>
        ) : turns.length === 0 ? (
          <div className="m-auto flex max-w-100 flex-col items-center gap-4 text-center text-muted">
            <p>{saved?.loadError ?? noCaptionsText(target.session, isConnected)}</p>
            {saved?.loadError && isConnected && (
              <Button icon={<RotateCw />} onClick={retry}>
                Retry loading captions
              </Button>
            )}
          </div>
        ) : (
          <ol
            tabIndex={hasVideo ? undefined : 0}
            className="-mr-3 min-h-0 flex-1 space-y-2 overflow-y-auto pr-3"
          >
            {turns.map((turn) => (
              <TurnCard
                key={turn.id}
                turn={turn}
                candidateName={firstText(target.interview.profileName, "Candidate")}
                isActive={turn === active}
                onSeek={hasVideo ? seek : undefined}
              />
            ))}
          </ol>
        )}
      </section>
    </div>
  );
}

/**
 * Gets the single caption lines, not the grouped turns, so exports don't depend on how the panel
 * groups them. The list is empty during loading, which disables the buttons.
 */
function CaptionsHeader({
  target,
  lines,
  positionMs,
}: {
  target: ReviewTarget;
  lines: readonly TranscriptLine[];
  positionMs: number;
}) {
  // Progress and outcome sit in one state, so a finished export frees the buttons and shows its
  // message in the same render.
  const [{ isExporting, status }, setExport] = useState({ isExporting: false, status: "" });
  const { interview, session } = target;

  async function runExport({ format, doneText }: (typeof EXPORTS)[number]): Promise<void> {
    // Clears the last outcome, so that an old message isn't taken for the result of this export.
    // Both buttons are disabled until it ends.
    setExport({ isExporting: true, status: "" });
    // `||` also replaces empty strings: with neither company nor title the label is
    // "interview-session".
    const interviewLabel = `${interview.companyName || "interview"}-${interview.title || "session"}`;
    // Turns a result and a rejection alike into text, so the buttons are enabled again after a
    // failure too. Cancelling is checked first and leaves no message, since it is neither success
    // nor error.
    const outcome = await exportCaptions(session, { interviewLabel, format, lines }).then(
      ({ ok, cancelled, error }) => (cancelled ? "" : ok ? doneText : error || "Could not export captions."),
      (error) => failureText(error, "Could not export captions."),
    );
    setExport({ isExporting: false, status: outcome });
  }

  return (
    <header className="mb-2">
      <div className="flex h-8 items-center gap-2">
        <h3 className="font-semibold">Captions</h3>
        <span className="mr-auto text-faint text-xs tabular-nums">{formatOffsetClock(positionMs)}</span>
        {EXPORTS.map((kind) => (
          <Button
            key={kind.format}
            size="s"
            icon={<Download />}
            tooltip={kind.tooltip}
            disabled={isExporting || lines.length === 0}
            onClick={() => runExport(kind)}
          >
            Export .{kind.format}
          </Button>
        ))}
      </div>
      <p role="status" className="mt-1 text-right text-muted text-xs empty:sr-only">
        {status}
      </p>
    </header>
  );
}

interface TurnCardProps {
  turn: TranscriptLine;
  candidateName: string;
  isActive: boolean;
  /** Without a video there is nowhere to go. */
  onSeek?: (offsetMs: number) => void;
}

/**
 * Memoized, because the panel renders with each position report: when playback moves on to the
 * next turn, just the card that loses the mark and the one that gains it need to change.
 */
const TurnCard = memo(function TurnCard({ turn, candidateName, isActive, onSeek }: TurnCardProps) {
  const item = useRef<HTMLLIElement>(null);
  // Runs when `isActive` changes, not with each position, so a reader who scrolls away is left
  // alone until another turn begins. "nearest" doesn't move the list if the card is already in
  // full view.
  useEffect(() => {
    const behavior = wantsLessMotion() ? "auto" : "smooth";
    if (isActive) item.current?.scrollIntoView({ block: "nearest", behavior });
  }, [isActive]);

  /** Who has marked words with the pointer wants to copy them. */
  function follow({ detail }: MouseEvent): void {
    // A `detail` of 0 means the click came from the keyboard, which seeks whatever is selected. A
    // pointer click seeks unless text is selected; if there is no selection object, `undefined !==
    // false` lets it seek as well.
    if (detail === 0 || getSelection()?.isCollapsed !== false) onSeek?.(turn.offsetMs);
  }

  // A plain `div` can't take the focus, so without a video the list around the cards gets a
  // `tabIndex` and can still be scrolled from the keyboard.
  const Card = onSeek ? "button" : "div";
  return (
    <li ref={item} aria-current={isActive || undefined}>
      <Card
        {...(onSeek && { type: "button", onClick: follow })}
        className={classNames(
          "block w-full select-text rounded-m border px-3.5 py-3 text-left -outline-offset-2",
          turn.speaker === "candidate" ? "bg-accent/7" : "bg-surface",
          isActive ? "border-accent" : "border-transparent",
          onSeek && !isActive && "hover:border-edge",
        )}
      >
        <span className="mb-1.5 flex items-center justify-between gap-3">
          <SpeakerBadge voice={turn} label={captionSpeakerLabel(turn, candidateName, "Interviewer")} />
          <span className="text-muted text-xs tabular-nums">{formatOffsetClock(turn.offsetMs)}</span>
        </span>
        <span className="wrap-anywhere block whitespace-pre-wrap text-[15px] leading-relaxed">
          {turn.text}
        </span>
      </Card>
    </li>
  );
});
