import { UserRound } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { EmptyState, Section, useStore } from "#kit";
import { counted } from "#lib/counted";
import { ownedProfiles, sharedViewableProfiles } from "#lib/profiles/shares";
import type { ProfileQuota, ResumeProfile } from "#lib/records/profiles";
import { ownEntry } from "#lib/values";
import { useProfiles } from "../context";
import { createProfile, isUnsaved, openProfile, withEdits } from "../editing";
import { useArrivalFocus } from "../useArrivalFocus";
import { NewProfileCard, ProfileCard, SharedBadge, UnsavedBadge } from "./ProfileCard";

/** All profiles that the person may see, and the way to a new one. */
export function ProfileIndex() {
  const inputs = useProfiles();
  const { profiles, profileQuota, canCreateProfiles, canCreateProfilesByRole } = useStore(inputs.profiles);
  const { clientId, canEditProfiles } = useStore(inputs.workspace);
  const own = ownedProfiles(profiles, clientId);
  const shared = sharedViewableProfiles(profiles, clientId);
  const isLimitReached = profileQuota !== null && profileQuota.remaining <= 0;
  const profileIds = useStore(inputs.profiles, (state) => state.profiles.map(({ id }) => id));
  useEffect(() => inputs.presets.countPresets(profileIds), [inputs, profileIds]);
  const index = useRef<HTMLDivElement>(null);
  useArrivalFocus(index, (cards) =>
    cards.querySelector(`[data-profile="${CSS.escape(inputs.editor.get().closedId ?? "")}"]`),
  );

  return (
    <div ref={index} className="flex flex-col gap-9 px-5.5 pt-2 pb-20">
      <div>
        <h2 className="font-[620] text-[16px]">Your resume profiles</h2>
        <p className="mt-0.5 max-w-200 text-muted">
          Pick a profile to open its editor. Each profile powers tailoring, applications, and interviews in
          Kestrova.{quotaSentence(profileQuota)}
        </p>
      </div>
      {(canCreateProfilesByRole || own.length > 0) && (
        <CardSection
          title="My profiles"
          description={
            canEditProfiles
              ? "Profiles you own and can fully edit."
              : "Profiles you own. Your role in this group may only read them."
          }
        >
          {canCreateProfilesByRole && (
            <NewProfileCard
              disabled={!canCreateProfiles || isLimitReached}
              reason={
                isLimitReached
                  ? "Profile limit reached - ask your group manager for more allowance"
                  : undefined
              }
              onCreate={() => createProfile(inputs)}
            />
          )}
          <ProfileCards profiles={own} />
        </CardSection>
      )}
      {shared.length > 0 && (
        <CardSection
          title="Shared with me"
          description="Collaborator access - apply and interview using your credits."
        >
          <ProfileCards profiles={shared} areShared />
        </CardSection>
      )}
      {!canCreateProfilesByRole && own.length + shared.length === 0 && (
        <EmptyState icon={<UserRound />} title="No profile is shared with you yet.">
          Ask a teammate to share one: its owner finds you under “Sharing & access”.
        </EmptyState>
      )}
    </div>
  );
}

function quotaSentence(quota: ProfileQuota | null): string {
  if (!quota) return "";
  const { remaining, limit } = quota;
  return ` You have ${remaining} of ${counted(limit, "profile slot")} remaining in your group allowance.`;
}

function CardSection({
  title,
  description,
  children,
}: {
  title: string;
  description: string;
  children: ReactNode;
}) {
  return (
    <Section title={title} description={description}>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(min(18rem,100%),1fr))] gap-3.5">{children}</div>
    </Section>
  );
}

function ProfileCards({
  profiles,
  areShared = false,
}: {
  profiles: readonly ResumeProfile[];
  areShared?: boolean;
}) {
  const inputs = useProfiles();
  const workspace = useStore(inputs.workspace);
  const editor = useStore(inputs.editor);
  const { presetsByProfileId } = useStore(inputs.presets);
  return profiles.map((stored) => {
    const edited = withEdits(stored, editor, workspace);
    return (
      <ProfileCard
        key={stored.id}
        profile={edited.profile}
        serverUrl={workspace.serverUrl}
        presetCount={ownEntry(presetsByProfileId, stored.id)?.length ?? 0}
        badges={
          <>
            {isUnsaved(edited) && <UnsavedBadge />}
            {areShared && <SharedBadge />}
          </>
        }
        onOpen={() => openProfile(inputs, stored.id)}
      />
    );
  });
}
