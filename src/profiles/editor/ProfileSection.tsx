import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { Section } from "#kit";
import { PROFILE_NAME_TINTED_CLASS } from "#lib/profiles/colors";

/** A titled block of the editor, its icon in the profile's colour. */
export function ProfileSection({
  icon: Icon,
  ...section
}: Omit<ComponentProps<typeof Section>, "icon"> & { icon: LucideIcon }) {
  return <Section {...section} icon={<Icon className={PROFILE_NAME_TINTED_CLASS} />} />;
}
