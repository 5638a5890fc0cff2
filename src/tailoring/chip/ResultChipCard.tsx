/*
 * Draws a chip as one line whose parts depend on its state: a staged chip offers the presets, a
 * building one shows its progress, a saved one opens the review, and a ready one can also be
 * copied from, downloaded, chatted about and dragged out as a file. The card works out no state
 * itself; it reads `chip` and passes clicks on to `actions`, to the stores in `inputs` or to its
 * parent. The badge at its start keeps a state of its own, for a new scoring under way.
 */
import { Copy, Download, FileText, MessageSquareText, X } from "lucide-react";
import { type ComponentProps, type DragEvent, useState } from "react";
import { desktopBridge } from "#client/backend/environment";
import { generationCostMilliUsd, nonNegativeIntegerText } from "#client/resume/runFigures";
import { classNames, ProgressBar } from "#kit";
import { countryByCode } from "#lib/countries/countries";
import { profileAccentStyle } from "#lib/profiles/colors";
import type { ApplicationResult } from "#lib/records/applications";
import { isFiniteNumber } from "#lib/values";
import { AtsScoreRing, FORMAT_TINTS } from "../score/AtsScoreRing";
import type { ChipInputs } from "../tailoringInputs";
import type { ChipActions } from "./chipActions";
import type { ChipView } from "./chipView";
import { generationSummaryTitle } from "./runSummary";
import "./chip.css";

interface ResultChipCardProps {
  chip: ChipView;
  inputs: ChipInputs;
  actions: ChipActions;
  onStagedClick(): void;
  onReview(): void;
  onChat(): void;
}

/** One line in a row of the table: how far the resume is, and what can be done with it. */
export function ResultChipCard({
  chip,
  inputs,
  actions,
  onStagedClick,
  onReview,
  onChat,
}: ResultChipCardProps) {
  const { state, result, filePath, fileName } = chip;
  // The store calls below take the row's id first and the profile's second.
  const ids = [chip.row.id, chip.profile.id] as const;
  // Runs for a ready chip only, as `draggable` is false in the other states.
  const dragOut = (drag: DragEvent) => {
    // The system drags the file, in place of the page.
    drag.preventDefault();
    // Where the bridge has no `startDrag`, nothing is dragged at all, because the page's own drag
    // is already called off.
    desktopBridge().startDrag?.(filePath, chip.cleanFileName);
  };

  // The face of the chip is a button in the staged, ready and saved states. A saved chip puts its
  // `fault` into the tooltip before the usual text. The last button removes the profile from the
  // job, except during a build, when it cancels the run; with a file being written but no
  // `generation` it is disabled.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has "Download generated resume"
    <div
      data-tooltip=""
      data-state={state}
      draggable={state === "ready"}
      onDragStart={dragOut}
      style={profileAccentStyle(chip.profile.color)}
      className="result-chip"
    >
      <ResultFormatBadge chip={chip} onRescore={() => inputs.results.rescoreProfile(...ids)} />
      {state === "building" && <Build chip={chip} />}
      {state === "staged" && (
        <button
          type="button"
          aria-label="Staged - choose a preset resume"
          data-tooltip={chip.profileName || "Pending"}
          onClick={onStagedClick}
          className="result-chip-face"
        >
          Staged
          <ProfileLine chip={chip} fallback="Pending" />
        </button>
      )}
      {state === "ready" && result && <SourceBadge result={result} />}
      {(state === "ready" || state === "saved") && (
        <button
          type="button"
          aria-label={`Review ${fileName}`}
          data-tooltip={
            state === "ready" ? fileName : chip.fault || `${chip.profileName || "Profile"} - saved on server`
          }
          onClick={onReview}
          className="result-chip-face"
        >
          <span className="truncate">{fileName}</span>
          {state === "saved" && <ProfileLine chip={chip} fallback="Profile" />}
        </button>
      )}
      {state === "ready" ? (
        <span className="flex">
          <ChipButton label="Copy cover letter" onClick={actions.copyCoverLetter}>
            <Copy />
          </ChipButton>
          <ChipButton label="Download cover letter" onClick={actions.downloadCoverLetter}>
            <Download />
            CL
          </ChipButton>
          <ChipButton
            label="Download generated resume"
            tooltip="Download resume"
            onClick={actions.downloadResume}
          >
            <Download />
            CV
          </ChipButton>
          <ChipButton
            label="Chat about this job"
            tooltip="Ask about this job and your resume"
            onClick={onChat}
          >
            <MessageSquareText />
          </ChipButton>
        </span>
      ) : (
        <FileText className="text-faint" />
      )}
      {state !== "building" ? (
        <ChipButton
          label="Remove profile from this job"
          onClick={() => inputs.results.dismissRowProfileExport(...ids)}
        >
          <X />
        </ChipButton>
      ) : (
        <ChipButton
          label="Cancel generation"
          tooltip="Cancel and return to Staged"
          // Writing a file takes a moment, and can't be stopped.
          disabled={!chip.generation}
          onClick={() => inputs.generation.cancelChipBuild(...ids)}
        >
          <X />
        </ChipButton>
      )}
    </div>
  );
}

/**
 * `label` is the name for screen readers and, unless `tooltip` says otherwise, the tooltip too.
 * Both are taken out of the props so that they don't reach the element as attributes. The rest is
 * spread last, so a `className` from a caller would replace the one here instead of adding to it.
 */
function ChipButton({
  label,
  tooltip = label,
  ...button
}: ComponentProps<"button"> & { label: string; tooltip?: string }) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={tooltip}
      className="result-chip-button"
      {...button}
    />
  );
}

function Build({ chip }: { chip: ChipView }) {
  // A run goes before the writing of a file when both are there. With neither, the bar stands at 0
  // with the general text.
  const { progress = 0, message } = chip.generation ?? chip.exporting ?? {};
  // Rounded and held between 0 and 100: 41.6 shows as 42%, 120 as 100% and -5 as 0%.
  const percent = Math.min(100, Math.max(0, Math.round(progress)));
  const stage = message || "Building...";
  // Compares the exact text of the message, so whoever sets it must keep the wording. While
  // waiting, a percentage would say nothing, so the word takes its place and the stage is left
  // out; the tooltip still has the message.
  const isWaiting = message === "Waiting...";
  return (
    <span data-tooltip={stage} className="flex min-w-0 flex-1 flex-col gap-0.5 pb-0.5">
      <span className="flex gap-2">
        <span className="font-semibold tabular-nums">{isWaiting ? "Waiting" : `${percent}%`}</span>
        {!isWaiting && <span className="truncate text-muted">{stage}</span>}
      </span>
      {/* It jumps: gliding would lay the row out twenty times for each step. */}
      <ProgressBar value={percent} label={stage} className="h-0.75! *:transition-none" />
    </span>
  );
}

/**
 * The review's header uses this line as well. An unknown or missing country gives no flag, and a
 * profile without a name gives `fallback`. The image isn't draggable, so that a drag begun on it
 * is not one of the picture.
 */
export function ProfileLine({ chip, fallback }: { chip: ChipView; fallback: string }) {
  const flagSrc = countryByCode(chip.profile.nationalityCode)?.flagSrc;
  return (
    <span className="flex min-w-4 shrink-4 items-center gap-1.5 font-normal text-faint">
      {flagSrc && <img src={flagSrc} alt="" draggable={false} className="w-4 shrink-0 rounded-[2px]" />}
      <span className="truncate">{chip.profileName || fallback}</span>
    </span>
  );
}

/** The score where there is one, else the kind of file. */
function ResultFormatBadge({ chip, onRescore }: { chip: ChipView; onRescore(): Promise<void> }) {
  // `rescoring` lives here and not in a store, so it lasts only as long as this badge is mounted.
  const { result, format, state } = chip;
  const [rescoring, setRescoring] = useState(false);
  // During a build an earlier score is held back, as it belongs to the resume being replaced. A
  // score of 0 is a finite number and does get its ring. Past this check `result` is known to
  // exist, which the code below relies on.
  if (state === "building" || !isFiniteNumber(result?.atsScore)) {
    return (
      <span
        className={classNames(
          "grid size-7 shrink-0 place-items-center rounded-[8px] font-bold text-[10px]",
          FORMAT_TINTS[format],
        )}
      >
        {format === "pdf" ? "PDF" : "DOC"}
      </span>
    );
  }
  const rescore = () => {
    setRescoring(true);
    // `finally` ends the busy state when the scoring fails too, or the ring would stay busy.
    void onRescore().finally(() => setRescoring(false));
  };
  // A staged chip may have a score to show, but gets no handler to score it again.
  return (
    <AtsScoreRing
      chipKey={chip.key}
      score={result.atsScore}
      format={format}
      breakdown={result.atsScoreBreakdown}
      onRescore={state === "staged" ? undefined : rescore}
      rescoring={rescoring}
    />
  );
}

/**
 * A preset shows a fixed mark and tooltip. Anything else shows what its writing cost, or `GEN`
 * where the cost gives no text.
 */
function SourceBadge({ result }: { result: ApplicationResult }) {
  const isPreset = result.source === "preset";
  const cost = generationCostMilliUsd(result);
  // The cost is in thousandths of a dollar: 12 becomes $0.012. Testing for undefined lets a cost
  // of 0 through as $0.000; without a cost this is false, and the filter below drops it along with
  // an empty summary.
  const price = cost !== undefined && `Writing it cost $${(cost / 1000).toFixed(3)}`;
  const tooltip = [price, generationSummaryTitle(result)].filter(Boolean).join("\n");
  return (
    <span
      data-tooltip={isPreset ? "Preset resume" : tooltip}
      className={classNames("result-chip-source", isPreset && "result-chip-source--preset")}
    >
      {isPreset ? "SUG" : (nonNegativeIntegerText(cost) ?? "GEN")}
    </span>
  );
}
