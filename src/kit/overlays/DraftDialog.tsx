/*
 * Wraps `Dialog` around a draft and guards the ways out. "Cancel" ends the draft at once, while
 * closing in any other way goes through `leave`, which may open the question first. Both "Cancel"
 * and a confirmed question end in `giveUp`. While saving, neither way is open.
 */
import { type ComponentProps, useState } from "react";
import type { Draft } from "#client/drafts";
import { isSame } from "#lib/values";
import { Button } from "../actions/Button";
import { ConfirmDialog, Dialog } from "./Dialog";

interface DraftDialogProps extends Omit<ComponentProps<typeof Dialog>, "open" | "keepsOnPress"> {
  draft: Draft<object>;
  isSaving: boolean;
  onClose: () => void;
}

/** A form whose draft is given up with "Cancel". Escape is soon pressed once too often, so that asks first. */
export function DraftDialog({ draft, isSaving, onClose, actions, children, ...dialog }: DraftDialogProps) {
  const [isLeaving, setLeaving] = useState(false);
  const giveUp = () => {
    draft.end();
    onClose();
  };
  // An unchanged draft closes without a question and without `draft.end()`; only `giveUp` ends it.
  const leave = () => (isSame(draft.get(), draft.base()) ? onClose() : setLeaving(true));

  return (
    <Dialog
      {...dialog}
      open
      keepsOnPress
      onClose={isSaving ? undefined : leave}
      actions={
        <>
          <Button kind="quiet" disabled={isSaving} onClick={giveUp}>
            Cancel
          </Button>
          {actions}
        </>
      }
    >
      <ConfirmDialog
        open={isLeaving}
        title="Close without saving?"
        confirmLabel="Discard changes"
        cancelLabel="Keep editing"
        danger
        onConfirm={giveUp}
        onCancel={() => setLeaving(false)}
      >
        What you have changed here will be lost.
      </ConfirmDialog>
      {children}
    </Dialog>
  );
}
