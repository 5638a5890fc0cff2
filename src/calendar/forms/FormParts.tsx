/** What the interview's form and the hold's have in common. */
import { type ReactNode, useMemo } from "react";
import type { Draft } from "#client/drafts";
import { profileDisplayName } from "#client/interviews/rows";
import {
  Button,
  CalendarDateField,
  Dialog,
  Field,
  SelectMenu,
  TextInput,
  TimeZoneSelect,
  useStore,
} from "#kit";
import { countryByCode } from "#lib/countries/countries";
import { personBeside } from "#lib/profiles/names";
import { patchStore } from "#lib/store";
import { type Entry, nameWithPerson } from "../model/entries";
import { buildTimeOptions, DURATION_OPTIONS } from "../model/times";
import { useCalendar } from "../state/calendar";
import { type FormFields, readStart, type Start, selectedProfile, startText } from "./forms";

interface PartProps {
  draft: Draft<FormFields>;
}

interface FormDialogProps extends PartProps {
  kicker: string;
  title: string;
  note: string;
  submitLabel: string;
  canSubmit: boolean;
  children: ReactNode;
}

export function FormDialog(props: FormDialogProps) {
  const { draft, kicker, title, note, submitLabel, canSubmit, children } = props;
  const { forms, inputs } = useCalendar();
  const saveBusy = useStore(inputs.interviews, ({ saveUnderWay }) => saveUnderWay !== null);
  const hasDate = useStore(draft, ({ start }) => readStart(start).date !== "");
  return (
    <Dialog
      open
      keepsOnPress
      className="schedule-form w-160"
      title={kicker}
      description={
        <>
          <strong className="block truncate font-semibold text-m text-text">{title}</strong>
          {note}
        </>
      }
      onClose={forms.close}
      onSubmit={forms.submit}
      actions={
        <>
          <Button kind="quiet" onClick={forms.cancel}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={saveBusy || !canSubmit || !hasDate}>
            {saveBusy ? "Saving…" : submitLabel}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-2 gap-4 max-[781px]:grid-cols-1">{children}</div>
    </Dialog>
  );
}

/** Whether the form knows for whom it is. */
export function useHasProfile(draft: Draft<FormFields>): boolean {
  return selectedProfile(useStore(useCalendar().forms.availableProfiles), useStore(draft)) !== undefined;
}

/** What is on the calendar stays with its profile. */
export function ProfileField({ draft, edited, label }: PartProps & { edited: Entry | null; label: string }) {
  const { forms } = useCalendar();
  const profiles = useStore(forms.selectableProfiles);
  const selected = selectedProfile(useStore(forms.availableProfiles), useStore(draft));
  const options = profiles.map((profile) => {
    const { flagSrc, abbreviation } = countryByCode(profile.nationalityCode) ?? {};
    return {
      value: profile.id,
      label: profileDisplayName(profile) || profile.id,
      iconSrc: flagSrc,
      abbreviation,
      helper: personBeside(profile),
    };
  });
  return (
    <Field label="Profile" className="col-span-full">
      {edited ? (
        <TextInput readOnly value={nameWithPerson(edited)} className="text-muted!" />
      ) : (
        <SelectMenu
          ariaLabel={label}
          value={profiles.find(({ id }) => id === selected?.id)?.id ?? ""}
          options={options}
          placeholder="Select profile"
          disabled={options.length === 0}
          onChange={forms.chooseProfile}
        />
      )}
    </Field>
  );
}

/** A caption over several controls. */
export function FieldGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="col-span-full min-w-0">
      <legend className="mb-1.5 font-[520] text-muted">{label}</legend>
      {children}
    </fieldset>
  );
}

const SCHEDULE_LABELS = {
  interview: {
    time: "Select interview time",
    zone: "Interview timezone",
    duration: "Select interview duration",
  },
  hold: { time: "Select hold time", zone: "Hold timezone", duration: "Select hold duration" },
};

export function ScheduleFields({ draft, of }: PartProps & { of: keyof typeof SCHEDULE_LABELS }) {
  const { view } = useCalendar();
  const { start, durationMinutes } = useStore(draft);
  const { date, time, timeZone } = readStart(start);
  const changeStart = (changes: Partial<Start>) =>
    patchStore(draft, { start: startText({ date, time, timeZone, ...changes }) });
  const use24HourClock = useStore(view.prefs, (prefs) => prefs.use24HourClock);
  const times = useMemo(() => buildTimeOptions(use24HourClock), [use24HourClock]);
  // A block may have been drawn out to a length that is not on offer.
  const durations = [...new Set([...DURATION_OPTIONS, durationMinutes])].sort((a, b) => a - b);
  const labels = SCHEDULE_LABELS[of];
  return (
    <>
      <FieldGroup label="Scheduled time">
        <div className="grid grid-cols-2 gap-4">
          <CalendarDateField
            value={date}
            placeholder="Pick date"
            triggerClassName={DATE_TRIGGER_CLASS}
            onChange={(day) => changeStart({ date: day })}
          />
          <SelectMenu
            isInOrder
            ariaLabel={labels.time}
            value={time}
            options={times}
            onChange={(value) => changeStart({ time: value })}
          />
        </div>
      </FieldGroup>
      <Field label="Timezone">
        <TimeZoneSelect
          ariaLabel={labels.zone}
          value={timeZone}
          onChange={(zone) => changeStart({ timeZone: zone })}
        />
      </Field>
      <Field label="Duration">
        <SelectMenu
          ariaLabel={labels.duration}
          value={String(durationMinutes)}
          options={durations.map((minutes) => ({ value: String(minutes), label: `${minutes} minutes` }))}
          onChange={(minutes) => patchStore(draft, { durationMinutes: Number(minutes) })}
        />
      </Field>
    </>
  );
}

/** As high as the select beside it. */
const DATE_TRIGGER_CLASS =
  "flex h-control w-full items-center justify-between gap-2 rounded-[12px] border border-edge bg-surface px-3 text-left";
