/*
 * Puts the chip of one job into its table row, for the first selected profile. It picks the
 * profile, builds the chip's view and actions, and turns clicks into calls: a staged chip asks the
 * parent for presets, while review and chat open through `ChipWindows`, which must stand above the
 * table.
 */
import { useStore } from "#kit";
import { makeProgressKey } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ChipInputs, ChipWorkspace } from "../tailoringInputs";
import { useOpenChip } from "./ChipWindows";
import { chipActions } from "./chipActions";
import { ResultChipCard } from "./ResultChipCard";
import { useChipView } from "./useChipView";

interface RowResultChipProps {
  row: JobRow;
  inputs: ChipInputs;
  /** A chip without a resume offers the presets. */
  onSelectStagedResume(rowId: string, profileId: string): void;
}

/**
 * Follows the order of the selection and skips ids that have no profile: with `x` and `p2`
 * selected and `x` gone, it gives `p2`. With none left it takes the first profile, and undefined
 * if there are none.
 */
function chipProfile({ profiles, selectedProfileIds }: ChipWorkspace): ResumeProfile | undefined {
  const selected = selectedProfileIds.flatMap((id) => profiles.find((profile) => profile.id === id) ?? []);
  return selected[0] ?? profiles[0];
}

/** The resume of one job for the active profile. */
export function RowResultChip(props: RowResultChipProps) {
  const profile = useStore(props.inputs.workspace, chipProfile);
  if (!profile) return null;
  // The key gives each pair of job and profile its own chip, so state such as a running rescore
  // doesn't pass to another profile.
  return <ProfileChip key={makeProgressKey(props.row.id, profile.id)} {...props} profile={profile} />;
}

function ProfileChip({
  row,
  profile,
  inputs,
  onSelectStagedResume,
}: RowResultChipProps & { profile: ResumeProfile }) {
  const chip = useChipView(inputs, row, profile);
  const actions = chipActions(inputs, chip);
  const open = useOpenChip();
  const openChat = async () => {
    const chatAbout = await actions.loadContent("Resume text is not available for this suggestion yet");
    // Without content no chat opens; opening with an empty `chatAbout` would bring up the review
    // instead.
    if (chatAbout) open({ row, profile, chatAbout });
  };

  return (
    <ResultChipCard
      chip={chip}
      inputs={inputs}
      actions={actions}
      onStagedClick={() => onSelectStagedResume(row.id, profile.id)}
      onReview={() => open({ row, profile })}
      onChat={openChat}
    />
  );
}
