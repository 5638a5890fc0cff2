import { BriefcaseBusiness } from "lucide-react";
import { formatExperienceDates } from "#client/profiles/editorFields";
import { CompanyAutocomplete, CompanyLogo } from "#kit";
import { EntryDetails } from "./EntryDetails";
import { type EditorSectionProps, EntryTimeline } from "./EntryTimeline";
import { changeEntry } from "./entries";
import { ProfileField, widthClass } from "./fields";
import { experienceFields } from "./sections";

export function ProfileExperienceEditor({
  serverUrl,
  ...section
}: EditorSectionProps & { serverUrl: string }) {
  return (
    <EntryTimeline
      {...section}
      list="experience"
      title="Experience"
      icon={BriefcaseBusiness}
      fields={experienceFields}
      intro="Work history as it appears on the resume - most recent role first."
      addLabel="Add role"
      emptyTitle="No experience yet"
      emptyHint="Add your most recent role to start the timeline."
      describe={({ role = "", company = "", companyDomain, start = "", end = "", location = "" }) => {
        const title = role.trim() || "Role / title";
        const employer = company.trim() || "Company";
        return {
          title,
          details: (
            <EntryDetails subtitle={employer} dates={formatExperienceDates(start, end)} location={location} />
          ),
          name: `${title} at ${employer}`,
          mark: <CompanyLogo company={company} domain={companyDomain} serverUrl={serverUrl} />,
        };
      }}
      drawField={(field, { id, company = "", companyDomain }) =>
        field.key === "company" ? (
          <ProfileField key={field.key} label={field.label} className={widthClass(field.width)}>
            <CompanyAutocomplete
              value={company}
              domain={companyDomain}
              serverUrl={serverUrl}
              ariaLabel={field.label}
              placeholder={field.placeholder}
              onChange={(name, domain = "") =>
                section.onUpdate(changeEntry("experience", id, { company: name, companyDomain: domain }))
              }
            />
          </ProfileField>
        ) : undefined
      }
    />
  );
}
