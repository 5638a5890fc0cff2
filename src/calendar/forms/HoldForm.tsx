import { Field, TextInput, useStore } from "../../kit";
import { firstText } from "../../lib/values";
import type { Entry } from "../model/entries";
import { useCalendar } from "../state/calendar";
import { FormDialog, ProfileField, ScheduleFields } from "./FormParts";

export function HoldForm({ edited }: { edited: Entry | null }) {
  const { forms } = useCalendar();
  const label = useStore(forms.fields, ({ holdLabel }) => holdLabel);
  const hasProfile = useStore(forms.selectedProfile, Boolean);
  return (
    <FormDialog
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
          onChange={(event) => forms.change({ holdLabel: event.target.value })}
        />
      </Field>
      <ProfileField edited={edited} label="Select profile for calendar hold" />
      <ScheduleFields of="hold" />
    </FormDialog>
  );
}
