import { countryByCode } from "#lib/countries/countries";
import { PROFILE_NAME_TINTED_CLASS, profileAccentStyle } from "#lib/profiles/colors";
import type { ResumeProfile } from "#lib/records/profiles";
import { classNames } from "../classNames";
import { Clipped } from "../text/Clipped";
import { PROFILE_NAME_TEXT_STYLE } from "./tints";

export function ProfileNameChip({
  profile,
  label,
}: {
  profile?: Pick<ResumeProfile, "nationalityCode" | "color"> | null;
  label: string;
}) {
  const flag = countryByCode(profile?.nationalityCode)?.flagSrc;
  return (
    <span className="flex min-w-0 items-center gap-2">
      {flag && <img src={flag} alt="" className="size-4 shrink-0 rounded-[3px] object-contain" />}
      <Clipped
        className={classNames("font-[520]", PROFILE_NAME_TINTED_CLASS)}
        style={profile?.color ? profileAccentStyle(profile.color) : PROFILE_NAME_TEXT_STYLE}
      >
        {label}
      </Clipped>
    </span>
  );
}
