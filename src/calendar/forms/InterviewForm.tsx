import type { ChangeEvent } from "react";
import { Button, Field, SelectMenu, TextArea, TextInput, useStore } from "#kit";
import { INTERVIEW_LANGUAGES, INTERVIEW_TYPES } from "#lib/interviews/catalog";
import { patchStore } from "#lib/store";
import { firstText } from "#lib/values";
import { ProfileName } from "../EntryParts";
import { type Entry, MEETING_MODE_OPTIONS } from "../model/entries";
import { FieldGroup, FormDialog, ProfileField, ScheduleFields, useHasProfile } from "./FormParts";
import type { InterviewFormMode, OpenForm } from "./forms";

const TYPE_OPTIONS = INTERVIEW_TYPES.map((type) => ({ value: type, label: type }));

function headOf(mode: InterviewFormMode): { kicker: string; title?: string; note: string } {
  switch (mode.kind) {
    case "edit":
      return {
        kicker: "Edit interview",
        title: mode.edited.interview.title,
        note: "Update the schedule, meeting details, and notes for this interview.",
      };
    case "next-round":
      return {
        kicker: "Register next round",
        title: mode.base.interview.title,
        note: "This next-round interview inherits job and resume context from the selected agenda item.",
      };
    case "register":
      return {
        kicker: "Register interview",
        title: mode.seed?.jobTitle,
        note: mode.seed
          ? "Job title and resume were copied from the Live Runs row."
          : "Fill in the details below to register a new interview.",
      };
  }
}

/** The last one stays. */
function toggled(languages: string[], code: string): string[] {
  const others = languages.filter((language) => language !== code);
  if (others.length === languages.length) return [...languages, code];
  return others.length > 0 ? others : languages;
}

export function InterviewForm({ form }: { form: OpenForm & InterviewFormMode }) {
  const { draft } = form;
  const fields = useStore(draft);
  const hasProfile = useHasProfile(draft);
  const { kicker, title, note } = headOf(form);
  const edited = form.kind === "edit" ? form.edited : null;
  const isPlain = form.kind === "register" && !form.seed;
  const text = (field: "jobTitle" | "companyName" | "meetingLink" | "meetingNotes") => ({
    value: fields[field],
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      patchStore(draft, { [field]: event.target.value }),
  });

  return (
    <FormDialog
      draft={draft}
      kicker={kicker}
      title={firstText(title, fields.jobTitle, "Interview")}
      note={note}
      submitLabel={edited ? "Save changes" : "Register"}
      canSubmit={form.kind !== "register" || hasProfile}
    >
      {(edited || isPlain) && (
        <Field label="Job title" className="col-span-full">
          <TextInput data-autofocus placeholder="e.g. Senior Frontend Engineer" {...text("jobTitle")} />
        </Field>
      )}
      {form.kind === "next-round" ? (
        <RoundNote base={form.base} />
      ) : (
        <ProfileField draft={draft} edited={edited} label="Select interview profile" />
      )}
      <ScheduleFields draft={draft} of="interview" />
      <Field label="Meeting type">
        <SelectMenu
          ariaLabel="Meeting type"
          value={fields.meetingType}
          options={TYPE_OPTIONS}
          onChange={(meetingType) => patchStore(draft, { meetingType })}
        />
      </Field>
      <Field label="Meeting mode">
        <SelectMenu
          ariaLabel="Select meeting mode"
          value={fields.meetingMode}
          options={MEETING_MODE_OPTIONS}
          onChange={(meetingMode) => patchStore(draft, { meetingMode })}
        />
      </Field>
      <FieldGroup label="Interview languages">
        <div className="grid grid-cols-4 gap-2 max-[781px]:grid-cols-2">
          {INTERVIEW_LANGUAGES.map(({ value, label, flagUrl }) => {
            const isChosen = fields.meetingLanguages.includes(value);
            return (
              <Button
                key={value}
                size="s"
                kind={isChosen ? "selected" : "plain"}
                aria-label={label}
                aria-pressed={isChosen}
                icon={<img src={flagUrl} alt={`${label} flag`} className="w-4 rounded-[2px]" />}
                className="justify-start!"
                onClick={() =>
                  patchStore(draft, { meetingLanguages: toggled(fields.meetingLanguages, value) })
                }
              >
                {label}
              </Button>
            );
          })}
        </div>
      </FieldGroup>
      <Field label="Company name">
        <TextInput placeholder="e.g. Lumen Pay" {...text("companyName")} />
      </Field>
      <Field label="Meeting link">
        <TextInput type="url" placeholder="https://meet.example.com/abc-defg-hij" {...text("meetingLink")} />
      </Field>
      <Field label="Notes" className="col-span-full">
        <TextArea
          rows={3}
          className="max-h-60"
          placeholder="Interviewer names, round details, preparation notes..."
          {...text("meetingNotes")}
        />
      </Field>
    </FormDialog>
  );
}

function RoundNote({ base }: { base: Entry }) {
  const round = base.interview.roundNumber ?? 1;
  return (
    <p className="col-span-full rounded-m bg-surface px-3.5 py-2.5 text-muted">
      Linked to round R{round}. Next meeting will be saved as R{round + 1} for profile{" "}
      <ProfileName entry={base} />.
    </p>
  );
}
