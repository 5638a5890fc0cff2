import { Award, Plus, Trash2 } from "lucide-react";
import { Button, IconButton, TextInput } from "#kit";
import type { EditorSectionProps } from "./EntryTimeline";
import { appendEntry, changeEntry, entriesOf, removeEntry } from "./entries";
import { ProfileSection } from "./ProfileSection";
import { useEntryFocus } from "./useEntryFocus";

const fields = [
  { key: "name", placeholder: "Certification name" },
  { key: "detail", placeholder: "Issuer, year, ID (optional)" },
];

export function ProfileCertifications({ profile, onUpdate }: EditorSectionProps) {
  const list = "certifications";
  const certifications = entriesOf(profile, list);
  const { container, focusEntry } = useEntryFocus();
  const add = () => {
    onUpdate(appendEntry(list));
    focusEntry(certifications.length);
  };
  return (
    <ProfileSection
      title="Licenses & certifications"
      icon={Award}
      aside={
        <Button icon={<Plus />} onClick={add}>
          Add
        </Button>
      }
    >
      <div ref={container} className="flex flex-col gap-2.5">
        {certifications.length === 0 && <p className="text-muted">No certifications yet.</p>}
        {certifications.map((entry, index) => (
          <div key={entry.id} data-entry className="flex flex-wrap items-center gap-2.5">
            {fields.map(({ key, placeholder }) => (
              <TextInput
                key={key}
                value={entry[key] ?? ""}
                placeholder={placeholder}
                aria-label={placeholder}
                onChange={(event) => onUpdate(changeEntry(list, entry.id, { [key]: event.target.value }))}
                className="min-w-50 flex-1"
              />
            ))}
            <IconButton
              label="Remove certification"
              icon={<Trash2 />}
              removesRow
              onClick={() => {
                onUpdate(removeEntry(list, entry.id));
                focusEntry(index);
              }}
            />
          </div>
        ))}
      </div>
    </ProfileSection>
  );
}
