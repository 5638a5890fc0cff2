/*
 * Shows who may use a profile and lets the user add people, change their rights, remove them or
 * hand the profile to another owner. The outer component fetches the shares and puts them into the
 * profile editor instead of keeping them itself, and draws whatever share draft the edited profile
 * then carries. The inner component turns each click into an edit of that draft, so nothing about
 * shares is sent from here. The transfer form reports when it is busy, and the invite form and the
 * table are told so.
 */
import { ArrowRightLeft, UserPlus, UsersRound } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { getCurrentSessionGroup } from "#client/backend/session";
import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import { ErrorState, Section, SkeletonRows, useStore } from "#kit";
import { memberDisplayName } from "#lib/people/displayNames";
import {
  blankSharePermissionsForRole,
  buildProfileShareDraft,
  normalizeShareDraft,
} from "#lib/profiles/shares";
import type { ProfileShareEntry, ShareableMember, SharePermissions } from "#lib/records/profiles";
import { useAnswer } from "../../kit/useAnswer";
import { useProfiles } from "../context";
import { type EditedProfile, editShares, takeLoadedShares } from "../editing";
import { InviteMembers } from "./InviteMembers";
import { ProfileAccessTable } from "./ProfileAccessTable";
import { ProfileSharingGuide } from "./ProfileSharingGuide";
import { fetchProfileShares, type SharedProfile } from "./sharingRequests";
import { TransferProfile } from "./TransferProfile";

/** Who may use the profile. Edits wait for the next save; only a change of owner happens at once. */
export function ProfileSharingPanel({ edited }: { edited: EditedProfile }) {
  const inputs = useProfiles();
  const { serverUrl, clientId } = useStore(inputs.workspace);
  const { id: profileId, name } = edited.profile;
  // A name of nothing but spaces counts as no name: "  " gives "this profile", while " Ann " gives
  // "Ann".
  const profileName = name.trim() || "this profile";

  const { error, isLoading, askAgain } = useAnswer({
    about: profileId,
    ask: async () => {
      // Read before the request goes out, because the editor can change while the answer is
      // awaited. It is undefined when the editor holds no shares for this profile yet.
      const known = inputs.editor.get().shares[profileId]?.base;
      // A profile that the server answers with 404 comes back as an empty list, so it ends in an
      // empty draft and not in the error state.
      const shares = await fetchProfileShares({ serverUrl, clientId, profileId });
      // In the order that edits keep, so that no row moves away from under the pointer.
      const loaded = normalizeShareDraft(buildProfileShareDraft(profileId, shares));
      // The callback returns nothing: the loaded list reaches the screen through the editor, as
      // `edited.shareDraft`. What was known before the request goes along, so that the editor can
      // compare it with what has arrived.
      takeLoadedShares(inputs, loaded, known);
    },
    failure: "Failed to load shares.",
    onReturn: inputs.onReturn,
  });
  // With another role somebody has other rights. The window hears of the group's people with its channels.
  const readAgain = useEffectEvent(askAgain);
  // Subscribes once, for as long as the panel is mounted; what the call returns serves as the
  // effect's cleanup. The effect event lets this one subscription reach the `askAgain` of the
  // latest render. Other operations are ignored.
  useEffect(() => subscribeWorkspaceSync(({ op }) => op === "chat.channels.changed" && readAgain()), []);
  // Edits from before stay in sight while the list is read again.
  const entries = error ? null : edited.shareDraft?.shares;

  // An error replaces the list and offers a retry. The skeleton shows only while there are no
  // entries at all, so reading again doesn't make a list that is already there flicker.
  return (
    <div className="grid items-start gap-9 2xl:grid-cols-[minmax(0,1fr)_20rem]">
      <div className="flex min-w-0 flex-col gap-9">
        <div>
          <h2 className="font-[620] text-[16px]">Sharing & access</h2>
          <p className="mt-0.5 max-w-200 text-muted">
            Share “{profileName}” with Profile Managers or Job Application Support inside your organization.
            Changes apply when you save the profile.
          </p>
        </div>
        {error && <ErrorState title={error} onRetry={askAgain} />}
        {!error && !entries && isLoading && <SkeletonRows rows={3} label="Loading collaborators…" />}
        {entries && (
          <Sharing
            edited={edited}
            entries={entries}
            profileName={profileName}
            shared={{ serverUrl, clientId, profileId }}
          />
        )}
      </div>
      <ProfileSharingGuide />
    </div>
  );
}

interface SharingProps {
  edited: EditedProfile;
  /**
   * Passed beside `edited` because the panel has already checked that a list exists; it may be
   * empty, but not missing.
   */
  entries: readonly ProfileShareEntry[];
  profileName: string;
  shared: SharedProfile;
}

function Sharing({ edited, entries, profileName, shared }: SharingProps) {
  const inputs = useProfiles();
  const { serverUrl, profileId } = shared;
  // Undefined when the session has no current group, and handed on like that to the invite form
  // and the table.
  const managerClientId = getCurrentSessionGroup()?.managerClientId;
  // Lives here and not in the transfer form, because the invite form and the table must also stop
  // taking changes while a transfer runs.
  const [isTransferring, setTransferring] = useState(false);
  // Shown only while the shares differ from what is saved, so a save hides it without clearing it.
  const [notice, setNotice] = useState("");

  // Puts the member at the end of the draft with the blank permissions of their role. It doesn't
  // look whether the member is listed already, so the invite form gets `entries` to know who is.
  const share = (member: ShareableMember) => {
    const entry: ProfileShareEntry = {
      collaboratorClientId: member.clientId,
      permissions: blankSharePermissionsForRole(member.orgRole),
      collaborator: member,
      collaboratorRole: member.orgRole,
    };
    editShares(inputs, profileId, (shares) => [...shares, entry]);
    setNotice(`Added ${memberDisplayName(member)}. Save profile to apply.`);
  };
  // Replaces the whole permission set of one person and leaves the other entries as they are.
  // `areSharesChanged` still has its value from before this edit. If "Added Ann" was followed by a
  // save, it is false here, and the old notice is cleared before this edit would bring it back
  // into sight.
  const updatePermissions = (memberId: string, permissions: SharePermissions) => {
    editShares(inputs, profileId, (shares) =>
      shares.map((entry) => (entry.collaboratorClientId === memberId ? { ...entry, permissions } : entry)),
    );
    // What was said before the last save is over.
    if (!edited.areSharesChanged) setNotice("");
  };
  const revoke = (memberId: string) => {
    // Filters by id into a new array; an id that isn't listed leaves the same people.
    editShares(inputs, profileId, (shares) =>
      shares.filter(({ collaboratorClientId }) => collaboratorClientId !== memberId),
    );
    setNotice("Access removed from draft. Save profile to apply.");
  };

  // The disabled fieldset switches off the form controls inside it when the lock is "role". The
  // transfer section stands outside and isn't covered by it.
  return (
    <>
      <fieldset disabled={edited.lock === "role"} className="contents">
        <Section title="Invite a team member" icon={<UserPlus />}>
          <InviteMembers
            {...shared}
            entries={entries}
            managerClientId={managerClientId}
            disabled={isTransferring}
            onShare={share}
          />
        </Section>
        <Section
          title="People with access"
          icon={<UsersRound />}
          // Here nothing moves away from under the pointer when it appears.
          aside={
            <p role="status" className="text-success text-xs">
              {edited.areSharesChanged && notice}
            </p>
          }
        >
          {entries.length === 0 ? (
            <p className="text-muted">
              Not shared with anyone yet. Invite Profile Managers or Job Application Support above.
            </p>
          ) : (
            <ProfileAccessTable
              entries={entries}
              serverUrl={serverUrl}
              managerClientId={managerClientId}
              busy={isTransferring}
              onUpdatePermissions={updatePermissions}
              onRevoke={revoke}
            />
          )}
        </Section>
      </fieldset>
      <Section
        title="Transfer ownership"
        icon={<ArrowRightLeft />}
        description="Move this profile to another Profile Manager or group owner. Existing shares stay active but point to the new owner. This cannot be undone from here."
        className="rounded-l border border-danger/25 p-5"
      >
        <TransferProfile
          {...shared}
          edited={edited}
          profileName={profileName}
          busy={isTransferring}
          onBusyChange={setTransferring}
        />
      </Section>
    </>
  );
}
