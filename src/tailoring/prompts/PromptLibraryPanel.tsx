import { Info } from "lucide-react";
import { useEffect, useState } from "react";
import { EmptyState, ErrorState, SkeletonText, useStore } from "#kit";
import { promptPresetsForProfile, resolveActivePromptPresetId } from "#lib/profiles/preferences";
import { createPromptPreset, sortPromptPresets } from "#lib/profiles/prompts";
import type { ResumeProfile } from "#lib/records/profiles";
import { firstText, ownEntry } from "#lib/values";
import { PromptEditor } from "./PromptEditor";
import { PromptList } from "./PromptList";
import { PromptLockButtons } from "./PromptLockButtons";
import { PromptWritingGuide } from "./PromptWritingGuide";
import type { PromptLibrary } from "./promptsInputs";

/** The instructions that the active profile's resumes are tailored by. */
export function PromptLibraryPanel({ library }: { library: PromptLibrary }) {
  const profile = useStore(library.activeProfile);
  const hasProfile = profile !== undefined;
  useEffect(() => {
    if (!hasProfile) void library.ensurePromptLibraryLoaded();
  }, [library, hasProfile]);
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-5.5 pb-20">
      <ModelNotice library={library} />
      {profile ? (
        <ProfilePrompts key={profile.id} library={library} profile={profile} />
      ) : (
        <EmptyState title="Select a profile in the Kestrova header." className="m-auto" />
      )}
      <PromptWritingGuide />
    </div>
  );
}

function ModelNotice({ library }: { library: PromptLibrary }) {
  const [hasModel, setHasModel] = useState(true);
  useEffect(() => {
    // Where the server can't be asked, nothing is claimed about it.
    library.fetchHasModel().then(setHasModel, () => {});
  }, [library]);
  if (hasModel) return null;
  return (
    <p role="status" className="flex items-center gap-2 rounded-m bg-info/12 px-3.5 py-2 text-info text-xs">
      <Info />
      Prompts need an AI model, and none is set up on this server: the built-in writer tailors without them.
    </p>
  );
}

interface ProfilePromptsProps {
  library: PromptLibrary;
  profile: ResumeProfile;
}

function ProfilePrompts({ library, profile }: ProfilePromptsProps) {
  const isLoaded = useStore(library, (state) => state.loadedPromptProfileIds.includes(profile.id));
  const [isLoading, setLoading] = useState(true);
  useEffect(() => {
    if (isLoading) void library.ensurePromptLibraryLoaded(profile.id).finally(() => setLoading(false));
  }, [library, profile.id, isLoading]);

  if (isLoaded) return <LoadedPrompts library={library} profile={profile} />;
  if (isLoading) return <SkeletonText lines={6} className="flex-1 pt-2" />;
  return (
    <ErrorState title="Could not load prompt library." onRetry={() => setLoading(true)} className="m-auto" />
  );
}

function LoadedPrompts({ library, profile }: ProfilePromptsProps) {
  const state = useStore(library);
  const [selectedId, select] = useState("");
  const [draft] = useState(() => library.draftPrompts(profile.id));
  const written = useStore(draft);
  const mayEdit = useStore(library.mayEdit);
  // Whoever may only read sees what is stored. Their draft waits for the right to come back.
  const all = mayEdit ? written : state.gptPromptPresets;
  const own = promptPresetsForProfile(all, profile.id);
  const sorted = sortPromptPresets(own);
  const selected = own.find(({ id }) => id === selectedId) ?? sorted[0];
  const starredId = resolveActivePromptPresetId(
    profile.id,
    ownEntry(state.gptPromptActivePresetIdByProfileId, profile.id) ?? state.gptPromptActivePresetId,
    all,
  );
  const isUnlocked = !state.gptPromptLock || state.gptPromptSessionUnlocked;
  const lockButtons = <PromptLockButtons library={library} />;

  const add = () => {
    const prompt = createPromptPreset(profile.id);
    draft.set([...all, prompt]);
    select(prompt.id);
  };
  const remove = () => {
    if (selected) void library.removePrompt(selected);
    select(own.find((prompt) => prompt !== selected)?.id ?? "");
  };

  return (
    <div className="flex shrink-0 grow gap-5 max-lg:flex-col">
      <PromptList
        profileName={firstText(profile.fullName, profile.name)}
        prompts={sorted}
        selectedId={selected?.id}
        starredId={starredId}
        onSelect={select}
        onAdd={mayEdit && isUnlocked ? add : undefined}
      />
      {selected ? (
        <PromptEditor
          library={library}
          profileId={profile.id}
          draft={draft}
          prompt={selected}
          isStarred={selected.id === starredId}
          mayEdit={mayEdit}
          isUnlocked={isUnlocked}
          lockButtons={lockButtons}
          onRemove={remove}
        />
      ) : (
        <EmptyState title="No prompts yet." action={lockButtons} className="m-auto" />
      )}
    </div>
  );
}
