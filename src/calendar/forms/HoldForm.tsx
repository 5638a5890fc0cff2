import { Field, TextInput, useStore } from "#kit";
import { patchStore } from "#lib/store";
import { firstText } from "#lib/values";
import { FormDialog, ProfileField, ScheduleFields, useHasProfile } from "./FormParts";
import type { OpenForm } from "./forms";

export function HoldForm({ form: { draft, edited } }: { form: OpenForm & { kind: "hold" } }) {
  const label = useStore(draft, ({ holdLabel }) => holdLabel);
  const hasProfile = useHasProfile(draft);
  return (
    <FormDialog
      draft={draft}
      kicker={edited ? "Edit hold" : "Reserve time"}
      title={firstText(label, "Calendar hold")}
      note="Block time on the calendar without registering an interview. Holds can be renamed or removed, but they cannot open Co-pilot."
      submitLabel={edited ? "Save hold" : "Reserve"}
      canSubmit={edited !== null || hasProfile}
    >
      <Field label="Label" className="col-span-full">
        <TextInput
          data-autofocus
          value={label}
          placeholder="e.g. Prep block, recruiter screen window"
          onChange={(event) => patchStore(draft, { holdLabel: event.target.value })}
        />
      </Field>
      <ProfileField draft={draft} edited={edited} label="Select profile for calendar hold" />
      <ScheduleFields draft={draft} of="hold" />
    </FormDialog>
  );
}
