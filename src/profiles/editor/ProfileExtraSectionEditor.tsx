import type { LucideIcon } from "lucide-react";
import { EntryMark } from "./EntryMark";
import { type EditorSectionProps, EntryTimeline } from "./EntryTimeline";
import type { ProfileExtraSection } from "./sections";

export function ProfileExtraSectionEditor({
  section: { key, label, ...texts },
  ...editor
}: EditorSectionProps & { section: ProfileExtraSection; icon: LucideIcon }) {
  return (
    <EntryTimeline
      {...editor}
      {...texts}
      list={key}
      title={label}
      intro={
        <>
          Optional - leave empty to omit <b className="font-semibold text-text">{label}</b> from generated
          resumes.
        </>
      }
      describe={(_entry, index) => {
        const title = `${label} ${index + 1}`;
        return { title, name: title, mark: <EntryMark>{index + 1}</EntryMark> };
      }}
    />
  );
}
