import { ArrowLeft, Save, Trash2, UserRound } from "lucide-react";
import { useState } from "react";
import { Button, ConfirmDialog, ErrorState, PageHeader, useStore } from "#kit";
import { labelWithPerson } from "#lib/profiles/names";
import { ownedProfiles } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { firstText } from "#lib/values";
import { ProfileIndex } from "./cards/ProfileIndex";
import { ProfileQuotaChip } from "./cards/ProfileQuotaChip";
import { ProfilesContext, useProfiles } from "./context";
import {
  closeProfile,
  deleteProfile,
  type EditedProfile,
  isUnsaved,
  openedProfile,
  type ProfileLock,
  saveProfile,
} from "./editing";
import { ProfileEditor } from "./editor/ProfileEditor";
import type { ProfileTab } from "./editor/sections";
import type { ProfilesInputs } from "./profilesInputs";

/** All resume profiles as cards, or one of them in its editor. */
export function ProfilesPage({ inputs }: { inputs: ProfilesInputs }) {
  return (
    <ProfilesContext value={inputs}>
      <ProfilesView />
    </ProfilesContext>
  );
}

function ProfilesView() {
  const inputs = useProfiles();
  const state = useStore(inputs.profiles);
  const { isLoaded, profileQuota } = state;
  const workspace = useStore(inputs.workspace);
  const editor = useStore(inputs.editor);
  const edited = openedProfile(state, editor, workspace);
  if (edited && editor.open) {
    return <OpenProfile key={edited.profile.id} edited={edited} tab={editor.open.tab} />;
  }
  return (
    <>
      <PageHeader
        icon={<UserRound />}
        title="Profiles"
        subtitle="Open a profile card to edit identity, experience, and presets"
      >
        {profileQuota && <ProfileQuotaChip quota={profileQuota} />}
      </PageHeader>
      {isLoaded ? (
        <div className="min-h-0 flex-1 overflow-y-auto">
          <ProfileIndex />
        </div>
      ) : (
        <ErrorState
          title="Your profiles could not be loaded."
          onRetry={inputs.profiles.refreshProfiles}
          className="m-auto"
        />
      )}
    </>
  );
}

function OpenProfile({ edited, tab }: { edited: EditedProfile; tab: ProfileTab }) {
  const inputs = useProfiles();
  const { profile, lock } = edited;
  const [isSaving, setSaving] = useState(false);
  const [question, setQuestion] = useState<"leave" | "delete" | null>(null);
  const isDeletable = useStore(
    inputs.profiles,
    ({ profiles }) =>
      edited.isOwner && !lock && ownedProfiles(profiles, inputs.workspace.get().clientId).length > 1,
  );
  const canSave = !lock && isUnsaved(edited) && !isSaving;

  const save = async () => {
    if (!canSave) return;
    setSaving(true);
    try {
      await saveProfile(inputs, profile.id);
    } catch {
      // The person has been told, and all that was typed is still there to be saved again.
    } finally {
      setSaving(false);
    }
  };

  return (
    <>
      <PageHeader
        icon={<UserRound />}
        title={profileTitle(profile) || "Profile"}
        subtitle={describeState(edited)}
      >
        <div className="flex flex-wrap gap-3">
          <Button
            kind="quiet"
            icon={<ArrowLeft />}
            onClick={() => (isUnsaved(edited) ? setQuestion("leave") : closeProfile(inputs, profile.id))}
          >
            All profiles
          </Button>
          {isDeletable && (
            <Button kind="quiet" icon={<Trash2 />} onClick={() => setQuestion("delete")}>
              Delete
            </Button>
          )}
          {!lock && (
            <Button
              kind="primary"
              icon={<Save />}
              busy={isSaving}
              off={!canSave}
              tooltip={
                edited.isOwner ? "Save profile to the server" : "Save your changes to this shared profile"
              }
              onClick={save}
            >
              {isSaving ? "Saving…" : "Save profile"}
            </Button>
          )}
        </div>
      </PageHeader>
      <ProfileEditor edited={edited} tab={tab} />
      <ConfirmDialog
        open={question === "leave"}
        title="You have unsaved changes. Leave without saving?"
        confirmLabel="Leave without saving"
        cancelLabel="Keep editing"
        danger
        onConfirm={() => closeProfile(inputs, profile.id)}
        onCancel={() => setQuestion(null)}
      />
      <ConfirmDialog
        open={question === "delete"}
        title={`Delete the profile "${labelWithPerson(profile) || "Untitled profile"}"?`}
        confirmLabel="Delete profile"
        danger
        onConfirm={() => deleteProfile(inputs, profile.id)}
        onCancel={() => setQuestion(null)}
      >
        Its tailored resumes, applications and interviews are deleted with it. This cannot be undone.
      </ConfirmDialog>
    </>
  );
}

const profileTitle = ({ fullName, name }: ResumeProfile) => firstText(fullName, name);

const LOCKED_STATES: Record<ProfileLock, string> = {
  share: "Shared profile - read-only details unless edit access was granted",
  role: "Read-only - your group role may not change profiles",
  gone: "No longer yours to edit - copy what you still need",
};

function describeState({
  profile,
  isOwner,
  lock,
  isProfileChanged,
  areSharesChanged,
}: EditedProfile): string {
  if (lock) return LOCKED_STATES[lock];
  if (!isOwner) return "Shared profile - you can edit details and use Kestrova";
  if (isProfileChanged && areSharesChanged) {
    return "Unsaved profile and access changes - save before going back";
  }
  if (areSharesChanged) return "Unsaved access changes - save before going back";
  if (isProfileChanged) return "Unsaved changes - save before going back";
  // The title says the full name, where there is one.
  return (profile.fullName.trim() && profile.name.trim()) || "Profile editor";
}
