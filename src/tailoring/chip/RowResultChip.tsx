import { type SyntheticEvent, useState } from "react";
import { useStore } from "../../kit";
import { makeProgressKey } from "../../lib/jobs/rows";
import type { JobRow } from "../../lib/records/jobs";
import type { ResumeProfile } from "../../lib/records/profiles";
import type { ResumeContent } from "../../lib/records/resume";
import { hasUsableResult } from "../../lib/resume/results";
import { ownEntry } from "../../lib/values";
import { ApplicationAssistantModal } from "../assistant/ApplicationAssistantModal";
import type { ChipInputs, ChipWorkspace } from "../inputs";
import { chipActions } from "./actions";
import { chipView } from "./chipView";
import { ResultChipCard } from "./ResultChipCard";
import { ResultReview } from "./ResultReview";

interface RowResultChipProps {
  row: JobRow;
  inputs: ChipInputs;
  /** A chip without a resume offers the presets. */
  onSelectStagedResume(rowId: string, profileId: string): void;
}

function chipProfile({ profiles, selectedProfileIds }: ChipWorkspace): ResumeProfile | undefined {
  const selected = selectedProfileIds.flatMap((id) => profiles.find((profile) => profile.id === id) ?? []);
  return selected[0] ?? profiles[0];
}

/** The resume of one job for the active profile. It follows its own entries, so that a change draws nothing else. */
export function RowResultChip(props: RowResultChipProps) {
  const profile = useStore(props.inputs.workspace, chipProfile);
  if (!profile) return null;
  return <ProfileChip key={makeProgressKey(props.row.id, profile.id)} {...props} profile={profile} />;
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

function ProfileChip({
  row,
  profile,
  inputs,
  onSelectStagedResume,
}: RowResultChipProps & { profile: ResumeProfile }) {
  const key = makeProgressKey(row.id, profile.id);
  const { workspace, results, files, generation } = inputs;
  const chip = chipView({
    row,
    profile,
    result: useStore(results, (known) => ownEntry(known, key)),
    filePath: useStore(files, ({ exportBlobs }) => ownEntry(exportBlobs, key)?.path ?? ""),
    exporting: useStore(files, ({ exportProgress }) => ownEntry(exportProgress, key)),
    generation: useStore(generation, (running) => ownEntry(running, key)),
    selectedExportPreset: useStore(workspace, (state) => state.selectedExportPreset),
  });
  const actions = chipActions(inputs, chip);
  const [isReviewing, setReviewing] = useState(false);
  const [chatAbout, setChatAbout] = useState<ResumeContent | null>(null);
  const { result } = chip;
  const isOpen = isReviewing || chatAbout !== null;
  // Somebody else may remove the result meanwhile.
  if (isOpen && !hasUsableResult(result)) {
    setReviewing(false);
    setChatAbout(null);
  }
  const openChat = async () =>
    setChatAbout(await actions.loadContent("Resume text is not available for this suggestion yet"));

  return (
    <>
      <ResultChipCard
        chip={chip}
        inputs={inputs}
        actions={actions}
        onStagedClick={() => onSelectStagedResume(row.id, profile.id)}
        onReview={() => setReviewing(true)}
        onChat={openChat}
      />
      {isOpen && result && (
        // biome-ignore lint/a11y/noStaticElementInteractions: what happens in these windows would bubble up to the row
        // biome-ignore lint/a11y/useKeyWithClickEvents: as above
        <span hidden onClick={keepFromRow} onContextMenu={keepFromRow}>
          {isReviewing && (
            <ResultReview
              chip={chip}
              result={result}
              inputs={inputs}
              actions={actions}
              onClose={() => setReviewing(false)}
            />
          )}
          {chatAbout && (
            <ApplicationAssistantModal
              jobDescription={row.jobDescription || chip.profileName || "Job"}
              resumeJson={chatAbout}
              savedQuestions={result.applicationQuestions}
              readSavedQuestions={() => ownEntry(results.get(), key)?.applicationQuestions}
              onPersistApplicationQuestions={(questions) =>
                results.persistApplicationQuestions(row.id, profile.id, questions)
              }
              onClose={() => setChatAbout(null)}
            />
          )}
        </span>
      )}
    </>
  );
}
