import { Check, Lock, Save, Star, Trash2 } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import type { Draft } from "#client/drafts";
import { segmentChipStyle } from "#client/jobs/colors";
import { Button, ConfirmDialog, classNames, IconButton, TEXT_INPUT_CLASS, TextInput, useStore } from "#kit";
import { ENGINEERING_SEGMENTS } from "#lib/jobs/posting/catalogue";
import { segmentsTakenByOtherPrompts, togglePromptSegment } from "#lib/profiles/prompts";
import type { PromptPreset } from "#lib/records/prompts";
import { promptTitle } from "./PromptList";
import type { PromptLibrary } from "./promptsInputs";

interface PromptEditorProps {
  library: PromptLibrary;
  profileId: string;
  /** All prompts of the profile. */
  draft: Draft<PromptPreset[]>;
  prompt: PromptPreset;
  isStarred: boolean;
  /** Else there is only the star to set. */
  mayEdit: boolean;
  isUnlocked: boolean;
  lockButtons: ReactNode;
  onRemove(): void;
}

export function PromptEditor({
  library,
  profileId,
  draft,
  prompt,
  isStarred,
  mayEdit,
  isUnlocked,
  lockButtons,
  onRemove,
}: PromptEditorProps) {
  const canEdit = mayEdit && isUnlocked;
  const all = useStore(draft);
  const [isSaving, setSaving] = useState(false);
  const [isRemoving, setRemoving] = useState(false);
  const hasText = prompt.textLoaded !== false;

  useEffect(() => {
    // Without its text the prompt stays closed, and is asked for again when it is next selected or changed.
    if (prompt.textLoaded === false) library.loadPromptPresetBody(prompt.id).catch(() => {});
  }, [library, prompt]);

  const change = (fields: Partial<PromptPreset>) =>
    draft.set(all.map((other) => (other === prompt ? { ...prompt, ...fields } : other)));
  const star = () => library.starPrompt(profileId, prompt);
  const save = () => {
    setSaving(true);
    void library
      // Whoever may only read still saves their star.
      .savePromptAppState(mayEdit ? all : draft.base(), profileId)
      .finally(() => setSaving(false));
  };

  return (
    <div className="flex min-w-0 flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center gap-1.5">
        <TextInput
          aria-label="Prompt name"
          placeholder="Prompt name"
          value={prompt.title}
          readOnly={!mayEdit}
          disabled={!isUnlocked}
          onChange={({ target }) => change({ title: target.value })}
          className="mr-1.5 flex-1 basis-48 font-[550]"
        />
        {lockButtons}
        <IconButton
          label="Use for single job runs"
          aria-pressed={isStarred}
          icon={<Star className={classNames(isStarred && "fill-current text-star")} />}
          disabled={!isUnlocked || !hasText}
          onClick={star}
        />
        {canEdit && !prompt.isCatchAll && (
          <IconButton label="Remove prompt" icon={<Trash2 />} onClick={() => setRemoving(true)} />
        )}
        <Button
          kind="primary"
          icon={<Save />}
          tooltip={mayEdit ? "Save prompts" : "Save the star"}
          disabled={!isUnlocked}
          busy={isSaving}
          onClick={save}
        >
          {isSaving ? "Saving" : "Save"}
        </Button>
      </div>
      {prompt.isCatchAll ? (
        <p className="text-muted text-xs">
          Default prompt — used when a job does not match any segment below.
        </p>
      ) : (
        <SegmentButtons
          claimed={prompt.segments}
          taken={segmentsTakenByOtherPrompts(all, profileId, prompt.id)}
          disabled={!canEdit}
          onToggle={(segment) => draft.set(togglePromptSegment(all, prompt.id, segment))}
        />
      )}
      {!canEdit && (
        <p className="flex items-center gap-1.5 text-warning text-xs">
          <Lock className="size-3.5!" />
          {mayEdit ? "Unlock prompts to edit." : "You may read these prompts, and star the one you use."}
        </p>
      )}
      <textarea
        // Undo must not bring back the text of another prompt.
        key={prompt.id}
        aria-label="Instructions"
        placeholder={hasText ? "Instructions for the AI…" : "Loading prompt..."}
        spellCheck={false}
        value={prompt.text}
        readOnly={!mayEdit}
        disabled={!isUnlocked || !hasText}
        onChange={({ target }) => change({ text: target.value })}
        onBlur={() => isStarred && star()}
        className={classNames(
          TEXT_INPUT_CLASS,
          "min-h-48 flex-1 resize-none p-4! font-mono! text-xs! leading-relaxed!",
        )}
      />
      <ConfirmDialog
        danger
        open={isRemoving}
        title={`Remove "${promptTitle(prompt)}"?`}
        confirmLabel="Remove"
        onCancel={() => setRemoving(false)}
        onConfirm={() => {
          setRemoving(false);
          onRemove();
        }}
      />
    </div>
  );
}

interface SegmentButtonsProps {
  claimed: readonly string[];
  /** By the profile's other prompts. */
  taken: ReadonlySet<string>;
  disabled: boolean;
  onToggle(segment: string): void;
}

function SegmentButtons({ claimed, taken, disabled, onToggle }: SegmentButtonsProps) {
  return (
    <fieldset disabled={disabled} className="flex flex-wrap gap-1.5">
      <legend className="mb-1.5 font-[520] text-muted">Segments</legend>
      {ENGINEERING_SEGMENTS.map((segment) => {
        const isOn = claimed.includes(segment);
        const isUsed = taken.has(segment);
        const isOff = isUsed && !isOn;
        const colors = segmentChipStyle(segment);
        return (
          <button
            key={segment}
            type="button"
            aria-pressed={isOn}
            // It stays in reach of the keyboard, which reads the reason out.
            aria-disabled={isOff}
            aria-description={isUsed ? "Used by another prompt" : undefined}
            data-tooltip={isUsed ? "Used by another prompt" : segment}
            onClick={() => !isOff && onToggle(segment)}
            style={isOn ? colors : { color: colors.color }}
            className="flex h-7 items-center gap-1 rounded-[8px] border border-line px-2.5 font-[520] text-xs disabled:opacity-40 usable:hover:bg-surface aria-disabled:opacity-40"
          >
            {isOn && <Check className="size-3.5!" />}
            {segment}
          </button>
        );
      })}
    </fieldset>
  );
}
