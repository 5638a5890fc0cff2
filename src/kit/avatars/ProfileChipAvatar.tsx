/*
 * Draws a profile as a coloured tile with a badge in its corner. The middle shows the logo of the
 * first company experience, or the person's initials if no company is named. The badge is the flag
 * of the nationality, else the company's initial, else nothing. All of it is hidden from screen
 * readers, so the name beside it has to say who is meant.
 */
import { countryByCode } from "#lib/countries/countries";
import { companyInitial } from "#lib/jobs/companyDomains";
import { profileInitials } from "#lib/people/displayNames";
import { profileTileStyle } from "#lib/profiles/colors";
import { firstCompanyExperience } from "#lib/profiles/record";
import type { ResumeProfile } from "#lib/records/profiles";
import { trimmedText } from "#lib/values";
import { classNames } from "../classNames";
import { CompanyLogo } from "../company/CompanyLogo";

/** A logo fills the tile but for a frame in the profile's colour. */
const FORMS = {
  card: {
    tile: "size-11 rounded-[13px] text-[15px]",
    logo: "size-10! rounded-[11px]! text-[17px]!",
    logoSize: "sm",
    badge: "-right-1 -bottom-1 size-4.5 text-[11px]",
  },
  compact: {
    tile: "size-6 rounded-[7px] text-[11px]",
    logo: "size-5! rounded-[5px]! text-[11px]!",
    logoSize: "xs",
    badge: "-right-1 -bottom-0.5 size-3 text-[8px]",
  },
} as const;

interface ProfileChipAvatarProps {
  profile: ResumeProfile;
  serverUrl: string;
  form?: keyof typeof FORMS;
}

/** Stands for a profile beside its name: where the person works, or their initials, and the flag. */
export function ProfileChipAvatar({ profile, serverUrl, form = "card" }: ProfileChipAvatarProps) {
  const experience = firstCompanyExperience(profile);
  // Decides two things: an empty name puts the initials in the middle and also rules out a letter
  // in the corner.
  const company = trimmedText(experience?.company);
  // Undefined when no country is found for the code, which leaves the corner to the company's
  // initial.
  const flag = countryByCode(profile.nationalityCode)?.flagSrc;
  // The sizes of one form belong together. On Tailwind's default scale the card's logo is 2.5rem
  // in a tile of 2.75rem, which leaves 0.125rem of colour on each side; the compact form, 1.25rem
  // in 1.5rem, leaves the same.
  const { tile, logo, logoSize, badge } = FORMS[form];
  // Shared by flag and letter, so both sit in the same corner. The flag adds `h-auto!` to keep its
  // own proportions at the badge's width.
  const badgeClass = classNames("absolute rounded-[4px] ring-2 ring-surface", badge);
  return (
    <span
      aria-hidden
      style={profileTileStyle(profile.color)}
      className={classNames("relative grid shrink-0 select-none place-items-center font-[650]", tile)}
    >
      {company ? (
        <CompanyLogo
          company={company}
          domain={experience?.companyDomain}
          serverUrl={serverUrl}
          size={logoSize}
          className={logo}
        />
      ) : (
        profileInitials(profile.fullName, profile.name)
      )}
      {flag ? (
        <img src={flag} alt="" className={classNames("h-auto!", badgeClass)} />
      ) : (
        company && (
          <span
            data-tooltip={company}
            className={classNames("grid place-items-center bg-hover font-bold text-muted", badgeClass)}
          >
            {companyInitial(company)}
          </span>
        )
      )}
    </span>
  );
}
