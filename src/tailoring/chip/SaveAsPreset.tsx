/*
 * A round button that opens a small form for the tag under which a resume is kept as a preset. The
 * typed tag is held here, while the saving, its busy state and any message about the outcome are
 * the caller's. Submitting closes the popover first and then calls `onSave`, without waiting for
 * it.
 */
import { BookmarkPlus } from "lucide-react";
import { type FormEvent, useState } from "react";
import { Button, Field, IconButton, Popover, TextInput } from "#kit";

/** For the buttons that float over a document. */
export const ROUND_BUTTON_CLASS = "rounded-full! shadow-float";

interface SaveAsPresetProps {
  suggestedTag: string;
  isSaving: boolean;
  /** Tells itself what came of it. */
  onSave(tag: string): Promise<void>;
}

/** Keeps a resume that turned out well, for other jobs. */
export function SaveAsPreset({ suggestedTag, isSaving, onSave }: SaveAsPresetProps) {
  // The suggestion only sets the first value here. `onOpenChange` sets it again at each opening,
  // so a tag typed and then cancelled is gone, and a suggestion that changed meanwhile is taken
  // up.
  const [tag, setTag] = useState(suggestedTag);
  const save = (submit: FormEvent, close: () => void) => {
    // Keeps the browser from sending the form and loading the page anew.
    submit.preventDefault();
    // At once: a question about a duplicate may follow, and would lie under the popover.
    close();
    // A tag of blanks alone is saved as `General`, the same word the empty field shows as its
    // placeholder; ` Backend ` is saved as `Backend`.
    void onSave(tag.trim() || "General");
  };

  return (
    <Popover
      label="Save to preset library"
      placement="top-end"
      onOpenChange={(isOpen) => isOpen && setTag(suggestedTag)}
      trigger={
        <IconButton
          kind="plain"
          size="l"
          label="Save resume to preset library"
          tooltip="Save to preset library"
          icon={<BookmarkPlus />}
          busy={isSaving}
          className={ROUND_BUTTON_CLASS}
        />
      }
    >
      {(close) => (
        <form onSubmit={(submit) => save(submit, close)} className="flex flex-col gap-3">
          <div>
            <h3 className="font-semibold">Save to preset library</h3>
            <p className="text-muted text-xs">Adds this resume to the active profile's preset library.</p>
          </div>
          <Field label="Tag">
            <TextInput
              data-autofocus
              value={tag}
              placeholder="General"
              onChange={({ target }) => setTag(target.value)}
            />
          </Field>
          <div className="flex justify-end gap-2">
            <Button kind="quiet" size="s" onClick={close}>
              Cancel
            </Button>
            <Button kind="primary" size="s" type="submit">
              Save preset
            </Button>
          </div>
        </form>
      )}
    </Popover>
  );
}
