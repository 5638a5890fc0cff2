/*
 * Shows one resume and its cover letter as a form of plain text fields and hands the changes to
 * its caller to save. Content is turned into text when the draft is made, typing patches the
 * draft, and saving turns the draft's starting text and its present text back into two resumes for
 * `onSave`. The draft ends and the dialog closes only after `onSave` answers true; on false both
 * stay, so what was typed is still there to be tried again.
 */
import { useState } from "react";
import { Alert, Button, classNames, DraftDialog, Field, TextArea, TextInput, useDraft } from "#kit";
import type { Edits } from "#lib/mergeEdits";
import type { ResumeContent } from "#lib/records/resume";
import { patchStore } from "#lib/store";
import { type ChipEditForm, editFormToResume, resumeToEditForm } from "./editForm";

interface EditField {
  field: keyof ChipEditForm;
  label: string;
  /** Without, it is a single line. */
  rows?: number;
  /** How a list with parts is written. Such a text stands in a fixed-width font. */
  form?: string;
}

/**
 * The form shows its fields in this order. An entry with `rows` becomes a text area across both
 * columns, one without a single line in half the width. The `form` texts are what the user reads
 * as a hint, so they have to agree with what `editFormToResume` accepts.
 */
const EDIT_FIELDS: readonly EditField[] = [
  { field: "name", label: "Name" },
  { field: "headline", label: "Headline" },
  { field: "phone", label: "Phone" },
  { field: "email", label: "Email" },
  { field: "linkedin", label: "LinkedIn" },
  { field: "github", label: "GitHub" },
  { field: "portfolio", label: "Portfolio" },
  { field: "address", label: "Address" },
  { field: "summary", label: "Summary", rows: 4 },
  {
    field: "experience",
    label: "Experience",
    rows: 10,
    form: "Title | Company | Location | Work mode | Dates, then one bullet a line. An empty line begins the next role.",
  },
  { field: "skills", label: "Skills", rows: 5, form: "Category: skill, skill" },
  { field: "education", label: "Education", rows: 5, form: "Institution | Degree | Start | End | Location" },
  { field: "certifications", label: "Certifications", rows: 5, form: "Name | Detail" },
  { field: "coverLetter", label: "Cover letter", rows: 7 },
];

interface ChipEditDialogProps {
  /** Tells this resume from every other. */
  name: string;
  content: ResumeContent;
  /** Somebody has removed the resume meanwhile. */
  isGone: boolean;
  /** Answers whether the edits were saved. */
  onSave(edits: Edits<ResumeContent>): Promise<boolean>;
  onClose(): void;
}

export function ChipEditDialog({ name, content, isGone, onSave, onClose }: ChipEditDialogProps) {
  // The draft goes by `name`, so two resumes must never come with the same one, or the text of one
  // could appear in the form of the other.
  const draft = useDraft(name, () => resumeToEditForm(content));
  const { fields } = draft;
  const [isSaving, setSaving] = useState(false);
  const save = async () => {
    setSaving(true);
    // Both sides are read back against the same `content`, so a field nobody touched comes out
    // equal in `base` and `edited`, and the difference between them is what the user changed.
    const isSaved = await onSave({
      base: editFormToResume(content, draft.base()),
      edited: editFormToResume(content, fields),
    });
    setSaving(false);
    if (!isSaved) return;
    draft.end(fields);
    onClose();
  };

  return (
    <DraftDialog
      draft={draft}
      isSaving={isSaving}
      title="Edit chip"
      description="Changes save back to this resume and cover letter."
      onClose={onClose}
      onSubmit={save}
      className="w-240"
      actions={
        <Button kind="primary" type="submit" busy={isSaving} disabled={isGone}>
          Save edits
        </Button>
      }
    >
      {isGone && (
        <Alert className="mb-4">
          This resume, its job or its profile was removed, or is no longer shared with you. What you typed
          can't be saved any more; copy what you still need.
        </Alert>
      )}
      <div className="grid gap-4 sm:grid-cols-2">
        {EDIT_FIELDS.map(({ field, label, rows, form }) => {
          // One set of props serves both kinds of input. The computed key patches just this field
          // and leaves the other texts of the draft alone.
          const control = {
            value: fields[field],
            onChange: ({ target }: { target: { value: string } }) =>
              patchStore(draft, { [field]: target.value }),
          };
          return (
            <Field
              key={field}
              label={label}
              hint={form}
              className={classNames(Boolean(rows) && "col-span-full")}
            >
              {rows ? (
                <TextArea
                  {...control}
                  rows={rows}
                  className={classNames(Boolean(form) && "font-mono! text-xs!")}
                />
              ) : (
                <TextInput {...control} />
              )}
            </Field>
          );
        })}
      </div>
    </DraftDialog>
  );
}
