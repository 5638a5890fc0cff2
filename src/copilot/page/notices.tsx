/*
 * Holds two messages that are driven wholly by store state: a dialog for the current co-pilot
 * error and a corner card for the progress of saving a recording. Neither keeps state of its own,
 * so they appear and vanish when the stores change, and the dialog's buttons act through the
 * session.
 */
import { HardDriveDownload } from "lucide-react";
import { createPortal } from "react-dom";
import { Button, classNames, Dialog, LAYER, ProgressBar, useStore } from "#kit";
import type { Copilot } from "../copilot";

export function ErrorDialog({ copilot: { state, session } }: { copilot: Copilot }) {
  const error = useStore(state.session, ({ copilotError }) => copilotError);
  // Other devices are offered only if a start has failed and the phase is back at "ready"; the
  // failure alone is not enough.
  const canChoose = useStore(
    state.session,
    ({ hasStartFailed, phase }) => hasStartFailed && phase === "ready",
  );
  // Exactly one button carries data-autofocus: the device choice if it is there, otherwise
  // Dismiss. The "|| undefined" matters because React would write a false data attribute out as
  // "false", and the attribute would still be present.
  return (
    <Dialog
      open={error !== null}
      title="Co-pilot error"
      closeLabel="Dismiss error"
      onClose={session.dismissError}
      zIndexClass="z-[130]"
      actions={
        <>
          <Button
            kind={canChoose ? "quiet" : "primary"}
            data-autofocus={!canChoose || undefined}
            onClick={session.dismissError}
          >
            Dismiss
          </Button>
          {canChoose && (
            <Button kind="primary" data-autofocus onClick={session.openStartDialog}>
              Choose other devices
            </Button>
          )}
        </>
      }
    >
      <p role="alert" className="wrap-anywhere whitespace-pre-wrap text-muted">
        {error}
      </p>
    </Dialog>
  );
}

/** Shown over every view: whoever is about to quit should see it. */
export function RecordingNotice({ copilot }: { copilot: Copilot }) {
  const progress = useStore(copilot.state.recording, ({ saveProgress }) => saveProgress);
  // Tests the progress object and not its percent, so the card is already there at 0%.
  if (!progress) return null;
  // Rendered into the body, so no ancestor's containment, clipping or hidden view affects the
  // fixed position.
  return createPortal(
    <div
      role="status"
      className={classNames(
        "fixed right-5 bottom-22 w-88 animate-rise rounded-l bg-raised p-4 shadow-float",
        LAYER.corner,
      )}
    >
      <p className="flex items-center gap-2 font-semibold">
        <HardDriveDownload className="text-accent" />
        Saving recording
        <span className="ml-auto text-muted tabular-nums">{progress.percent}%</span>
      </p>
      <p className="mt-1.5 line-clamp-2 text-muted">{progress.message}</p>
      <p className="truncate font-mono text-faint text-xs">{progress.detail}</p>
      <ProgressBar value={progress.percent} label="Saving recording" className="mt-3" />
    </div>,
    document.body,
  );
}
