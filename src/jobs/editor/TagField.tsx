import { type KeyboardEvent, useState } from "react";
import { tagChipStyle } from "#client/jobs/colors";
import { Chip, isEnter, TextInput } from "#kit";
import { dedupeCaseInsensitive } from "#lib/jobs/rows";

const MOST_SUGGESTIONS = 10;

interface TagFieldProps {
  tags: readonly string[];
  availableTags: readonly string[];
  onChange: (tags: string[]) => void;
}

/** The tags of a job. Letter case does not tell them apart. */
export function TagField({ tags, availableTags, onChange }: TagFieldProps) {
  const [typed, setTyped] = useState("");
  const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
  const suggestions = dedupeCaseInsensitive(availableTags)
    .filter((tag) => !tags.some((chosen) => isSame(chosen, tag)))
    .slice(0, MOST_SUGGESTIONS);

  const add = (tag: string) => {
    setTyped("");
    onChange(dedupeCaseInsensitive([...tags, tag]));
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "," && !isEnter(event)) return;
    // Nor is the job saved by a tag too few.
    event.preventDefault();
    if (typed.trim()) add(typed);
  };

  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-1.5 font-[520] text-muted text-s">Tags</legend>
      <div className="flex min-h-6 flex-wrap items-center gap-1.5">
        {tags.length === 0 && <p className="text-faint text-xs">No tags yet. Add your own labels below.</p>}
        {tags.map((tag) => (
          <Chip
            key={tag}
            style={tagChipStyle(tag)}
            removeLabel={`Remove ${tag} tag`}
            onRemove={() => onChange(tags.filter((chosen) => !isSame(chosen, tag)))}
          >
            {tag}
          </Chip>
        ))}
      </div>
      <TextInput
        aria-label="New tag"
        value={typed}
        placeholder="Type a tag and press Enter"
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={onKeyDown}
        // Whoever goes on to the next field, or to saving, means the tag that is still being typed.
        onBlur={() => typed.trim() && add(typed)}
      />
      {suggestions.length > 0 && (
        <div className="flex flex-wrap gap-1">
          {suggestions.map((tag) => (
            <button
              key={tag}
              type="button"
              aria-label={`Add ${tag} tag`}
              // What is half typed gives way to what is pressed.
              onMouseDown={() => setTyped("")}
              onClick={() => add(tag)}
            >
              <Chip className="hover:bg-hover">+ {tag}</Chip>
            </button>
          ))}
        </div>
      )}
    </fieldset>
  );
}
