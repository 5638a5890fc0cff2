import type { ReactNode } from "react";
import { classNames } from "#kit";
import { PROFILE_NAME_TINTED_CLASS } from "#lib/profiles/colors";

/** A letter or a number on the rail, in the profile's colour. */
export function EntryMark({ children }: { children: ReactNode }) {
  return (
    <span
      aria-hidden
      className={classNames(
        "grid size-12 shrink-0 place-items-center rounded-[13px] bg-surface font-bold text-l",
        PROFILE_NAME_TINTED_CLASS,
      )}
    >
      {children}
    </span>
  );
}
