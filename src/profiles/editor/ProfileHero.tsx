import { MapPin } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { SelectMenu, TextInput } from "#kit";
import { countryCatalog } from "#lib/countries/catalog";
import { countryByCode } from "#lib/countries/countries";
import { profileInitials } from "#lib/people/displayNames";
import { profileBackgroundStyle, profileTileStyle } from "#lib/profiles/colors";
import type { ResumeProfile } from "#lib/records/profiles";
import { firstText } from "#lib/values";
import { FIELD_GRID_CLASS, ProfileField, widthClass } from "./fields";
import { ProfileColorPicker } from "./ProfileColorPicker";

const HERO_CLASS = "flex items-start gap-5 rounded-l bg-surface p-5 @container";

/** Who the resume is about, to be edited. */
export function ProfileHero({
  profile,
  onUpdate,
}: {
  profile: ResumeProfile;
  onUpdate: (fields: Partial<ResumeProfile>) => void;
}) {
  const { fullName, name, nationalityCode, color } = profile;
  const countries = useMemo(
    () =>
      countryCatalog.map(({ code, label, abbreviation, flagSrc, otherNames }) => ({
        value: code,
        label,
        otherNames,
        iconSrc: flagSrc,
        abbreviation: code ? abbreviation : undefined,
      })),
    [],
  );
  return (
    <div className={HERO_CLASS}>
      <span
        aria-hidden
        style={profileTileStyle(color)}
        className="grid size-16 shrink-0 select-none place-items-center rounded-l font-[650] text-l max-sm:hidden"
      >
        {profileInitials(fullName, name)}
      </span>
      <div className={`${FIELD_GRID_CLASS} flex-1`}>
        <ProfileField label="Full name" className={widthClass("half")}>
          <TextInput
            value={fullName}
            placeholder="Name as it appears on your resume"
            onChange={(event) => onUpdate({ fullName: event.target.value })}
          />
        </ProfileField>
        <ProfileField label="Profile label" className={widthClass("half")}>
          <TextInput
            value={name}
            placeholder="Short label, e.g. Backend 2025"
            onChange={(event) => onUpdate({ name: event.target.value })}
          />
        </ProfileField>
        <ProfileField label="Nationality" className={widthClass("half")}>
          <SelectMenu
            value={nationalityCode}
            options={countries}
            placeholder="Select nationality"
            ariaLabel="Select nationality"
            panelMinWidth={280}
            showAbbreviation={false}
            onChange={(code) => onUpdate({ nationalityCode: code })}
          />
        </ProfileField>
        <div className={widthClass("half")}>
          <p className="mb-1.5 font-medium text-[12px] text-muted">Profile color</p>
          <ProfileColorPicker color={color} onChange={(next) => onUpdate({ color: next })} />
        </div>
      </div>
    </div>
  );
}

/** The same for whoever may not edit the profile. */
export function ProfileIdentity({ profile, children }: { profile: ResumeProfile; children: ReactNode }) {
  const { fullName, name, nationalityCode, color } = profile;
  const country = countryByCode(nationalityCode);
  return (
    <div className={HERO_CLASS}>
      {country?.flagSrc ? (
        <img src={country.flagSrc} alt="" className="mt-1 w-9 rounded-[5px]" />
      ) : (
        <span style={profileBackgroundStyle(color)} className="mt-2 size-3.5 shrink-0 rounded-full" />
      )}
      <div className="min-w-0">
        <h2 className="font-[620] text-l">{firstText(fullName, name) || "Untitled profile"}</h2>
        {fullName.trim() && name.trim() && <p className="text-muted">{name}</p>}
        {country && (
          <p className="mt-1 flex items-center gap-1.5 text-muted">
            <MapPin className="size-3.5!" />
            {country.label}
          </p>
        )}
        <p className="mt-3 text-faint text-xs">{children}</p>
      </div>
    </div>
  );
}
