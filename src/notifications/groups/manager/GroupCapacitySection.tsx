import { Button, Field, ProgressBar, Section, TextInput } from "#kit";
import type { Group } from "#lib/records/groups";
import { type GroupCapacityForm, saveGroupCapacity } from "./managerActions";
import { useEdits } from "./useEdits";
import type { GroupManagement, GroupTools } from "./useGroupManagement";

interface GroupCapacitySectionProps extends GroupTools {
  group: Group;
  management: GroupManagement;
}

interface Capacity {
  field: keyof GroupCapacityForm;
  label: string;
  title: string;
  used: number;
  of: number;
  figures: string;
}

const percent = (used: number, of: number) => (of > 0 ? Math.min(100, (used / of) * 100) : 0);

export function GroupCapacitySection({ group, management, isBusy, perform }: GroupCapacitySectionProps) {
  const { caps, members } = management;
  const { form, edits, edit, forgetEdits } = useEdits<GroupCapacityForm>({
    maxSlots: String(group.maxSlots),
    maxProfileSlots: String(caps.maxProfileSlots),
    maxDailyCredits: String(caps.maxDailyCredits),
  });
  const capacities: Capacity[] = [
    {
      field: "maxProfileSlots",
      label: "Profile cap",
      title: "Profiles",
      used: caps.allocatedProfiles,
      of: caps.maxProfileSlots,
      figures: `${caps.profileCount} active · ${caps.allocatedProfiles}/${caps.maxProfileSlots} allocated`,
    },
    {
      field: "maxDailyCredits",
      label: "Daily credits",
      title: "Daily credits",
      used: caps.allocatedCredits,
      of: caps.maxDailyCredits,
      figures: `${caps.allocatedCredits}/${caps.maxDailyCredits} allocated`,
    },
    {
      field: "maxSlots",
      label: "Member slots",
      title: "Members",
      used: members.length,
      of: group.maxSlots,
      figures: `${members.length}/${form.maxSlots || group.maxSlots} slots`,
    },
  ];

  return (
    <Section title="Group capacity" description="Org-wide caps divided among members below.">
      <form
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          perform(saveGroupCapacity(group, edits), forgetEdits);
        }}
      >
        <div className="grid gap-6 sm:grid-cols-3">
          {capacities.map(({ field, label, title, used, of, figures }) => (
            <div key={field} className="flex flex-col gap-4">
              <div>
                <p className="font-[520]">{title}</p>
                <p className="mt-0.5 mb-2.5 text-muted text-xs tabular-nums">{figures}</p>
                <ProgressBar value={percent(used, of)} label={`${title} in use`} />
              </div>
              <Field label={label}>
                <TextInput
                  inputMode="numeric"
                  value={form[field]}
                  onChange={(event) => edit({ [field]: event.target.value })}
                />
              </Field>
            </div>
          ))}
        </div>
        <Button type="submit" className="self-start" disabled={isBusy}>
          Save capacity
        </Button>
      </form>
    </Section>
  );
}
