/*
 * Holds which chip's window is open for a whole table, and draws that window beside the table's
 * rows. A chip calls the function from `useOpenChip` with its row and profile; the window then
 * looks both up in the stores again, so it follows later changes. With `chatAbout` it is the chat,
 * without it the review. It closes itself once there is neither a filled result nor an edit under
 * way.
 */
import { createContext, type ReactNode, use, useEffect, useState } from "react";
import { useStore } from "#kit";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { isFilledResult } from "#lib/resume/results";
import { ownEntry } from "#lib/values";
import { ApplicationAssistantModal } from "../assistant/ApplicationAssistantModal";
import type { ChipInputs } from "../tailoringInputs";
import { chipActions } from "./chipActions";
import { type EditedResult, ResultReview } from "./ResultReview";
import { useChipView } from "./useChipView";

interface OpenedChip {
  row: JobRow;
  profile: ResumeProfile;
  /** Opens the chat. Without it, the review opens. */
  chatAbout?: ResumeContent;
}

/**
 * A chip drawn outside `ChipWindows` gets this default, which does nothing.
 */
const OpenChip = createContext<(chip: OpenedChip) => void>(() => {});

export const useOpenChip = () => use(OpenChip);

/** What the chips below open stands beside the table: a teammate's change may take their row off the page any time. */
export function ChipWindows({ inputs, children }: { inputs: ChipInputs; children: ReactNode }) {
  // One window at a time: opening another chip replaces this one. The key made of both ids then
  // mounts a new `ChipWindow`, so an edit begun for one chip can't carry over to the next.
  const [opened, setOpened] = useState<OpenedChip | null>(null);
  return (
    <OpenChip value={setOpened}>
      {children}
      {opened && (
        <ChipWindow
          key={`${opened.row.id} ${opened.profile.id}`}
          opened={opened}
          inputs={inputs}
          onClose={() => setOpened(null)}
        />
      )}
    </OpenChip>
  );
}

function ChipWindow({
  opened,
  inputs,
  onClose,
}: {
  opened: OpenedChip;
  inputs: ChipInputs;
  onClose(): void;
}) {
  const { rows, workspace, results } = inputs;
  const row = useStore(rows, (listed) => listed.find(({ id }) => id === opened.row.id)) ?? opened.row;
  // This one has no fallback, unlike the row: a missing profile has to show, since it makes the
  // result count as gone. The view below still needs some profile and takes the one from the
  // opening.
  const profile = useStore(workspace, ({ profiles }) => profiles.find(({ id }) => id === opened.profile.id));
  const chip = useChipView(inputs, row, profile ?? opened.profile);
  // Somebody else may remove the result, its job or its profile meanwhile.
  const present = profile && isFilledResult(chip.result) ? chip.result : undefined;
  // Keeps the result as it was when the form opened, next to the content to edit. Later results
  // don't replace it.
  const [edited, setEdited] = useState<EditedResult | null>(null);
  // What somebody types in it stays in sight all the same.
  const result = present ?? edited?.result;
  // The parent's state may not change while this renders, so closing waits for the effect; the
  // `return null` below covers the render before it.
  useEffect(() => {
    if (!result) onClose();
  }, [result, onClose]);
  if (!result) return null;

  if (!opened.chatAbout) {
    const actions = chipActions(inputs, chip);
    return (
      <ResultReview
        chip={chip}
        result={result}
        isGone={!present}
        edited={edited}
        onEdit={(content) => setEdited(content ? { content, result } : null)}
        inputs={inputs}
        actions={actions}
        onClose={onClose}
      />
    );
  }
  // The resume is the one handed over at the opening, while the saved questions are also read from
  // the store at the moment of the call, not from this render.
  return (
    <ApplicationAssistantModal
      jobDescription={row.jobDescription || chip.profileName || "Job"}
      resumeJson={opened.chatAbout}
      savedQuestions={result.applicationQuestions}
      readSavedQuestions={() => ownEntry(results.get(), chip.key)?.applicationQuestions}
      onPersistApplicationQuestions={(questions) =>
        results.persistApplicationQuestions(row.id, chip.profile.id, questions)
      }
      onClose={onClose}
    />
  );
}
