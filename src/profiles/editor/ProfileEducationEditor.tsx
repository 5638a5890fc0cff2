import { GraduationCap } from "lucide-react";
import { formatEducationDates, institutionInitial } from "#client/profiles/editorFields";
import { EntryDetails } from "./EntryDetails";
import { EntryMark } from "./EntryMark";
import { type EditorSectionProps, EntryTimeline } from "./EntryTimeline";
import { educationFields } from "./sections";

export function ProfileEducationEditor(section: EditorSectionProps) {
  return (
    <EntryTimeline
      {...section}
      list="education"
      title="Education"
      icon={GraduationCap}
      fields={educationFields}
      intro="Degrees and programs as they appear on the resume."
      addLabel="Add school"
      emptyTitle="No education yet"
      emptyHint="Add your most recent degree or program."
      describe={({ institution = "", degree = "", start = "", end = "", location = "" }) => {
        const title = institution.trim() || "Institution";
        return {
          title,
          details: (
            <EntryDetails
              subtitle={degree.trim() || "Degree"}
              dates={formatEducationDates(start, end)}
              location={location}
            />
          ),
          name: title,
          mark: <EntryMark>{institutionInitial(institution)}</EntryMark>,
        };
      }}
    />
  );
}
