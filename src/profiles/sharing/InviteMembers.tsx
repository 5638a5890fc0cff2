/*
 * Searches the organization for people with whom a profile can be shared, and offers a Share
 * button for each. The search text drives a request through useAnswer; from its answer the people
 * who have access already are taken out before drawing. Sharing itself is left to the parent,
 * whose updated entries then make the person drop out of this list.
 */
import { useState } from "react";
import { Button, Clipped, LinkButton, SearchField, UserAvatar } from "#kit";
import { memberDisplayName } from "#lib/people/displayNames";
import { memberRoleLabel } from "#lib/people/groupRoles";
import type { ProfileShareEntry, ShareableMember } from "#lib/records/profiles";
import { useAnswer } from "../../kit/useAnswer";
import { useProfiles } from "../context";
import { fetchProfileShareableUsers, type SharedProfile } from "./sharingRequests";

/**
 * How long typing has to rest before a search is sent, so that not each letter costs a request.
 */
const TYPING_PAUSE_MS = 250;

interface InviteMembersProps extends SharedProfile {
  /** Who has access already. */
  entries: readonly ProfileShareEntry[];
  /**
   * Is passed on to memberRoleLabel, together with the member's own id, to word the role.
   */
  managerClientId?: string;
  disabled: boolean;
  onShare: (member: ShareableMember) => void;
}

export function InviteMembers({
  serverUrl,
  clientId,
  profileId,
  entries,
  managerClientId,
  disabled,
  onShare,
}: InviteMembersProps) {
  const { onReturn } = useProfiles();
  const [search, setSearch] = useState("");
  // Spaces alone count as no search, and " ana " asks for the same as "ana".
  const wanted = search.trim();
  const { value, error, isLoading, askAgain } = useAnswer({
    about: `${profileId} ${wanted}`,
    // An empty search leaves q out instead of sending an empty one, and goes without the typing
    // pause, so the first list does not wait.
    ask: () => fetchProfileShareableUsers({ serverUrl, clientId, profileId }, { q: wanted || undefined }),
    failure: "Failed to load users.",
    waitMs: wanted ? TYPING_PAUSE_MS : 0,
    onReturn,
  });
  // The answer may still hold people who were given access after it came, so it is filtered on
  // each render against the current entries.
  const sharedWith = new Set(entries.map((entry) => entry.collaboratorClientId));
  const members = (value ?? []).filter((member) => !sharedWith.has(member.clientId));

  // Shown when no member is left to list. Loading goes before an error, and an error before the
  // two empty cases: a search without a match, and no search with nobody left to invite.
  const note = isLoading
    ? "Loading members…"
    : (error ?? (wanted ? "No matching members." : "Everyone eligible already has access."));
  return (
    <div className="flex flex-col gap-2">
      <SearchField
        label="Search organization"
        placeholder="Search by name or email…"
        value={search}
        onChange={setSearch}
        disabled={disabled}
      />
      {members.length === 0 ? (
        <p role={error ? "alert" : "status"} className={`px-1 py-3 ${error ? "text-danger" : "text-muted"}`}>
          {note} {error && <LinkButton onClick={askAgain}>Retry</LinkButton>}
        </p>
      ) : (
        <ul className="-mx-2 max-h-72 overflow-y-auto">
          {members.map((member) => (
            <li
              key={member.clientId}
              className="flex items-center gap-3 rounded-m px-2 py-2 hover:bg-surface"
            >
              <UserAvatar {...member} serverUrl={serverUrl} size="sm" shape="rounded" />
              <span className="min-w-0 flex-1">
                <Clipped className="font-[560]">{memberDisplayName(member)}</Clipped>
                <Clipped className="text-faint text-xs">{describeMember(member, managerClientId)}</Clipped>
              </span>
              <Button
                size="s"
                disabled={disabled}
                aria-label={`Share with ${memberDisplayName(member)}`}
                onClick={() => onShare(member)}
              >
                Share
              </Button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

/**
 * Joins what is known, as in "Member · ana@…" or the email alone, and falls back to the client id
 * so that the line is not blank.
 */
function describeMember({ orgRole, clientId, email }: ShareableMember, managerClientId?: string): string {
  const role = orgRole && memberRoleLabel(orgRole, clientId, managerClientId);
  return [role, email].filter(Boolean).join(" · ") || clientId;
}
