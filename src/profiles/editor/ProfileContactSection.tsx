import { ContactRound, Link, Plus, Trash2 } from "lucide-react";
import { Button, IconButton, TextInput } from "#kit";
import { emptyProfileContact } from "#lib/profiles/record";
import type { ProfileContact, ProfileLink } from "#lib/records/profiles";
import type { EditorSectionProps } from "./EntryTimeline";
import { FIELD_GRID_CLASS, type FieldWidth, ProfileField, ProfileTextArea, widthClass } from "./fields";
import { ProfileSection } from "./ProfileSection";
import { useEntryFocus } from "./useEntryFocus";

const fields = [
  { key: "phone", label: "Phone", type: "tel", width: "half" },
  { key: "email", label: "Email", type: "email", width: "half" },
  { key: "address", label: "Address", width: "full" },
  { key: "linkedin", label: "LinkedIn", placeholder: "https://linkedin.com/in/you", width: "half" },
  { key: "github", label: "GitHub", placeholder: "https://github.com/you", width: "half" },
] as const satisfies readonly {
  key: keyof ProfileContact;
  label: string;
  type?: string;
  placeholder?: string;
  width: FieldWidth;
}[];

export function ProfileContactSection({ profile, onUpdate }: EditorSectionProps) {
  const contact = { ...emptyProfileContact(), ...profile.contact };
  const updateContact = (change: (contact: ProfileContact) => Partial<ProfileContact>) =>
    onUpdate((current) => {
      const known = { ...emptyProfileContact(), ...current.contact };
      return { contact: { ...known, ...change(known) } };
    });
  return (
    <>
      <div className="flex flex-col gap-1.5">
        <ProfileField label="Bio">
          <ProfileTextArea
            rows={4}
            value={profile.bio ?? ""}
            placeholder="Personal background, communication style, and interview talking points. Used as the default personal note when registering interviews."
            onChange={(event) => onUpdate({ bio: event.target.value })}
          />
        </ProfileField>
        <p className="text-faint text-xs">
          Fed into Co-pilot as the baseline personal note unless overridden per interview.
        </p>
      </div>
      <ProfileSection title="Contact" icon={ContactRound} className="@container">
        <div className={FIELD_GRID_CLASS}>
          {fields.map(({ key, label, width, ...input }) => (
            <ProfileField key={key} label={label} className={widthClass(width)}>
              <TextInput
                {...input}
                value={contact[key]}
                onChange={(event) => updateContact(() => ({ [key]: event.target.value }))}
              />
            </ProfileField>
          ))}
        </div>
      </ProfileSection>
      <OtherLinks
        links={contact.otherLinks}
        onChange={(change) => updateContact(({ otherLinks }) => ({ otherLinks: change(otherLinks) }))}
      />
    </>
  );
}

function OtherLinks({
  links,
  onChange,
}: {
  links: readonly ProfileLink[];
  onChange: (change: (links: ProfileLink[]) => ProfileLink[]) => void;
}) {
  const { container, focusEntry } = useEntryFocus();
  const edit = (position: number, fields: Partial<ProfileLink>) =>
    onChange((current) => current.map((link, index) => (index === position ? { ...link, ...fields } : link)));
  return (
    <ProfileSection
      title="Other links"
      icon={Link}
      aside={
        <Button
          icon={<Plus />}
          onClick={() => {
            onChange((current) => [...current, { label: "", url: "" }]);
            focusEntry(links.length);
          }}
        >
          Add link
        </Button>
      }
    >
      {links.length === 0 && <p className="text-muted">No extra links.</p>}
      <div ref={container} className="flex flex-col gap-2.5">
        {links.map((link, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: links have nothing else to tell them by
          <div key={position} data-entry className="flex gap-2.5">
            <TextInput
              value={link.label}
              placeholder="Label"
              aria-label="Label"
              onChange={(event) => edit(position, { label: event.target.value })}
              className="max-w-45"
            />
            <TextInput
              value={link.url}
              placeholder="https://"
              aria-label="URL"
              onChange={(event) => edit(position, { url: event.target.value })}
            />
            <IconButton
              label="Remove link"
              icon={<Trash2 />}
              removesRow
              onClick={() => {
                onChange((current) => current.filter((_, index) => index !== position));
                focusEntry(position);
              }}
            />
          </div>
        ))}
      </div>
    </ProfileSection>
  );
}
