import { ArrowRight, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { Chip, Clipped, classNames, ProfileChipAvatar } from "#kit";
import { counted } from "#lib/counted";
import { countryByCode } from "#lib/countries/countries";
import { profileAccentStyle } from "#lib/profiles/colors";
import type { ResumeProfile } from "#lib/records/profiles";
import { firstText } from "#lib/values";

const CARD_CLASS =
  "group flex min-h-33 flex-col rounded-l p-4.5 text-left transition-colors duration-150 outline-offset-0";

interface ProfileCardProps {
  profile: ResumeProfile;
  serverUrl: string;
  presetCount: number;
  badges?: ReactNode;
  onOpen: () => void;
}

export function ProfileCard({ profile, serverUrl, presetCount, badges, onOpen }: ProfileCardProps) {
  const { fullName, name, experience, techStackFocus } = profile;
  const secondLine = fullName.trim()
    ? name.trim()
    : firstText(countryByCode(profile.nationalityCode)?.label, "Resume profile");
  const counts = [
    counted(experience.length, "role"),
    counted(techStackFocus.length, "skill"),
    presetCount > 0 && counted(presetCount, "preset"),
  ];
  return (
    <button
      type="button"
      data-profile={profile.id}
      onClick={onOpen}
      style={profileAccentStyle(profile.color)}
      className={classNames(CARD_CLASS, "bg-surface hover:bg-hover")}
    >
      <span className="flex w-full items-start gap-3.5">
        <ProfileChipAvatar profile={profile} serverUrl={serverUrl} />
        <span className="min-w-0 flex-1">
          <Clipped className="font-[620] text-[15px]">
            {firstText(fullName, name) || "Untitled profile"}
          </Clipped>
          <Clipped className="text-muted text-xs">{secondLine}</Clipped>
        </span>
        {badges}
      </span>
      <span className="mt-auto flex w-full items-center gap-2 pt-4 text-faint text-xs tabular-nums">
        {counts.filter(Boolean).join(" · ")}
        <ArrowRight className="ml-auto size-4! transition-transform duration-200 group-hover:translate-x-1 group-hover:text-text" />
      </span>
    </button>
  );
}

export function NewProfileCard({
  disabled,
  reason,
  onCreate,
}: {
  disabled: boolean;
  /** Why it is disabled. */
  reason?: string;
  onCreate: () => void;
}) {
  const isLimited = disabled && reason !== undefined;
  return (
    <button
      type="button"
      // It stays in reach of the keyboard, which reads the reason out.
      aria-disabled={disabled}
      data-tooltip={disabled ? reason : undefined}
      onClick={disabled ? undefined : onCreate}
      className={classNames(
        CARD_CLASS,
        "border border-edge border-dashed",
        disabled ? "cursor-not-allowed text-muted" : "hover:border-accent hover:bg-surface",
      )}
    >
      <span
        className={classNames(
          "grid size-11 place-items-center rounded-[13px]",
          disabled ? "bg-surface text-faint" : "bg-accent-soft text-accent-strong",
        )}
      >
        <Plus />
      </span>
      <span className="mt-auto pt-4">
        <span className="block font-[620] text-[15px]">{isLimited ? "Limit reached" : "New profile"}</span>
        <span className="block text-muted text-xs">
          {isLimited ? reason : "Add a resume identity for Kestrova"}
        </span>
      </span>
    </button>
  );
}

export const SharedBadge = () => <Chip tone="info">Shared</Chip>;
export const UnsavedBadge = () => <Chip tone="warning">Unsaved</Chip>;
