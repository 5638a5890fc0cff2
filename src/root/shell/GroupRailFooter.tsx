import { Moon, Sun } from "lucide-react";
import { useRef } from "react";
import { Badge, classNames, IconButton, useOwnAvatar, useStore } from "#kit";
import { getAvatarInitials } from "#lib/people/displayNames";
import type { AuthSession } from "#lib/records/session";
import { firstText } from "#lib/values";
import { resolvedThemeMode } from "../navigation/appearance";
import { accountDrawer, openAccountDrawer } from "../navigation/drawer";
import { toggleThemeMode } from "../navigation/switchView";
import { session } from "../session/session";
import { profileBadgeCount } from "../settings/appUpdater";

/** At the foot of the rail: the person, whose settings are behind the picture, and the theme. */
export function GroupRailFooter({ busy }: { busy: boolean }) {
  const person = useStore(session);
  const isDark = useStore(resolvedThemeMode) === "dark";
  const themeButton = useRef<HTMLButtonElement>(null);
  return (
    <div className="flex flex-col items-center gap-2 pt-2">
      {person && <RailAvatarButton person={person} />}
      <IconButton
        ref={themeButton}
        label={isDark ? "Switch to light mode" : "Switch to dark mode"}
        tooltip={isDark ? "Light mode" : "Dark mode"}
        icon={isDark ? <Sun /> : <Moon />}
        disabled={busy}
        onClick={() => toggleThemeMode(themeButton.current)}
      />
    </div>
  );
}

function RailAvatarButton({ person }: { person: AuthSession }) {
  const { fullName, email, username } = person;
  const { avatarUrl } = useOwnAvatar(person);
  const profileActive = useStore(accountDrawer, (drawer) => drawer.isOpen);
  const badgeCount = useStore(profileBadgeCount);
  const name = firstText(fullName, email, username);
  return (
    <button
      type="button"
      aria-label={`Open profile for ${name}`}
      aria-expanded={profileActive}
      data-tooltip={name}
      onClick={openAccountDrawer}
      className={classNames(
        "relative grid size-8 place-items-center rounded-m bg-person font-[650] text-[12px] text-on-tile",
        profileActive && "ring-2 ring-accent",
      )}
    >
      {avatarUrl ? (
        <img src={avatarUrl} alt="" className="absolute inset-0 size-full rounded-m object-cover" />
      ) : (
        getAvatarInitials(fullName, email, username)
      )}
      <Badge
        count={badgeCount}
        label="update available"
        className="absolute -top-1.5 -right-2 ring-2 ring-window"
      />
    </button>
  );
}
