import { useState } from "react";
import { Button, Dialog, Field, TextInput } from "#kit";
import { type JobFilterSnapshot, MAX_FEED_NAME_LENGTH } from "#lib/jobs/list/feeds";

interface SaveFeedDialogProps {
  snapshot: JobFilterSnapshot;
  onSave: (name: string, snapshot: JobFilterSnapshot) => void;
  onClose: () => void;
}

export function SaveFeedDialog({ snapshot, onSave, onClose }: SaveFeedDialogProps) {
  const [name, setName] = useState("");
  const given = name.trim();
  const save = () => {
    if (!given) return;
    onSave(given, snapshot);
    onClose();
  };
  return (
    <Dialog
      open
      title="Save as feed"
      description="Save the current search and column filters as a reusable feed."
      onClose={onClose}
      onSubmit={save}
      className="w-136"
      actions={
        <>
          <Button kind="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" kind="primary" disabled={!given}>
            Save feed
          </Button>
        </>
      }
    >
      <Field label="Feed name">
        <TextInput
          data-autofocus
          value={name}
          maxLength={MAX_FEED_NAME_LENGTH}
          placeholder="e.g. Remote React roles"
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
    </Dialog>
  );
}
