import { Plus, Star } from "lucide-react";
import { segmentChipStyle } from "#client/jobs/colors";
import { Button, Chip, Clipped, classNames } from "#kit";
import type { PromptPreset } from "#lib/records/prompts";

export const promptTitle = ({ title }: PromptPreset) => title.trim() || "Untitled";

interface PromptListProps {
  profileName: string;
  prompts: readonly PromptPreset[];
  selectedId: string | undefined;
  starredId: string | null;
  onSelect(id: string): void;
  /** Missing while the prompts are locked. */
  onAdd?(): void;
}

export function PromptList({
  profileName,
  prompts,
  selectedId,
  starredId,
  onSelect,
  onAdd,
}: PromptListProps) {
  return (
    <div className="flex shrink-0 flex-col gap-3 lg:w-72">
      <div>
        <h2 className="font-[620] text-[15px]">Prompts</h2>
        <Clipped className="text-muted text-xs">
          {profileName ? `Profile: ${profileName}` : "Select a profile in the Kestrova header"}
        </Clipped>
      </div>
      <div className="flex flex-col gap-1.5">
        {prompts.map((prompt) => (
          <button
            key={prompt.id}
            type="button"
            aria-pressed={prompt.id === selectedId}
            onClick={() => onSelect(prompt.id)}
            className={classNames(
              "flex flex-col gap-2 rounded-m p-3 text-left transition-colors",
              prompt.id === selectedId ? "bg-accent-soft" : "hover:bg-surface",
            )}
          >
            <span className="flex w-full items-center justify-between gap-2 font-[550]">
              <Clipped>{promptTitle(prompt)}</Clipped>
              {prompt.id === starredId && (
                <Star role="img" aria-label="Single-run prompt" className="size-4! fill-current text-star" />
              )}
            </span>
            <PromptSegmentChips prompt={prompt} />
          </button>
        ))}
        {onAdd && (
          <Button kind="quiet" icon={<Plus />} onClick={onAdd} className="justify-start">
            Add prompt
          </Button>
        )}
      </div>
    </div>
  );
}

function PromptSegmentChips({ prompt: { isCatchAll, segments } }: { prompt: PromptPreset }) {
  return (
    <span className="flex flex-wrap gap-1">
      {segments.length === 0 && (
        <Chip className="border-line!">{isCatchAll ? "Fallback" : "No segments"}</Chip>
      )}
      {[...new Set(segments)].map((segment) => (
        <Chip key={segment} style={segmentChipStyle(segment)} tooltip={segment}>
          {segment}
        </Chip>
      ))}
    </span>
  );
}
