import { type LucideIcon, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { Button, EmptyState } from "#kit";
import type { EntryList, ProfilePatch } from "#lib/profiles/record";
import type { ResumeProfile } from "#lib/records/profiles";
import { type EntryHead, EntryItem, type EntryItemProps } from "./EntryItem";
import { appendEntry, changeEntry, type Entry, entriesOf, removeEntry } from "./entries";
import { ProfileSection } from "./ProfileSection";
import { useEntryFocus } from "./useEntryFocus";

/** What every section of the editor is given. */
export interface EditorSectionProps {
  profile: ResumeProfile;
  onUpdate: (patch: ProfilePatch) => void;
}

interface EntryTimelineProps extends EditorSectionProps, Pick<EntryItemProps, "fields" | "drawField"> {
  list: EntryList;
  title: string;
  icon: LucideIcon;
  intro: ReactNode;
  addLabel: string;
  emptyTitle: string;
  emptyHint: string;
  describe: (entry: Entry, index: number) => EntryHead;
}

/** The entries of one list in the order in which the resume has them, joined by a rail. */
export function EntryTimeline({
  profile,
  onUpdate,
  list,
  title,
  icon: Icon,
  intro,
  addLabel,
  emptyTitle,
  emptyHint,
  describe,
  ...item
}: EntryTimelineProps) {
  const entries = entriesOf(profile, list);
  const { container, focusEntry } = useEntryFocus();
  const add = () => {
    onUpdate(appendEntry(list));
    focusEntry(entries.length);
  };
  const remove = (index: number) => {
    onUpdate(removeEntry(list, entries[index]!.id));
    focusEntry(index);
  };
  const addButton = (
    <Button icon={<Plus />} onClick={add}>
      {addLabel}
    </Button>
  );

  return (
    <ProfileSection title={title} icon={Icon} description={intro} aside={entries.length > 0 && addButton}>
      <div ref={container} className="@container">
        {entries.length === 0 ? (
          <EmptyState icon={<Icon />} title={emptyTitle} action={addButton}>
            {emptyHint}
          </EmptyState>
        ) : (
          <ol className="flex flex-col">
            {entries.map((entry, index) => (
              <EntryItem
                key={entry.id}
                entry={entry}
                head={describe(entry, index)}
                isLast={index === entries.length - 1}
                onChange={(fields) => onUpdate(changeEntry(list, entry.id, fields))}
                onRemove={() => remove(index)}
                {...item}
              />
            ))}
          </ol>
        )}
      </div>
    </ProfileSection>
  );
}
