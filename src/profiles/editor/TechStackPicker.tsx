import { useState } from "react";
import { tagChipStyle } from "#client/jobs/colors";
import { Chip, isEnter, SearchField } from "#kit";
import {
  canonicalTechName,
  normalizeTechStack,
  TECH_STACK_CATALOG,
  techNameKey,
} from "#lib/jobs/posting/catalogue";

const MOST_SUGGESTIONS = 24;

/** Those of the catalogue that are not chosen and contain what is typed. */
function suggestTechnologies(chosen: readonly string[], query: string): string[] {
  const keys = new Set(chosen.map(techNameKey));
  const text = query.trim().toLowerCase();
  return TECH_STACK_CATALOG.filter(
    (name) => !keys.has(techNameKey(name)) && name.toLowerCase().includes(text),
  ).slice(0, MOST_SUGGESTIONS);
}

export function TechStackPicker({
  value,
  onChange,
}: {
  value: readonly string[];
  onChange: (technologies: string[]) => void;
}) {
  const [query, setQuery] = useState("");
  const chosen = normalizeTechStack(value);
  const suggestions = suggestTechnologies(chosen, query);
  const add = (text: string) => {
    const name = canonicalTechName(text);
    if (!name) return;
    onChange(normalizeTechStack([...chosen, name]));
    setQuery("");
  };
  const remove = (name: string) =>
    onChange(chosen.filter((other) => techNameKey(other) !== techNameKey(name)));

  return (
    <div className="flex flex-col gap-4">
      <p className="text-muted text-xs">
        Choose technologies you bid on. These appear as quick filters on the Kestrova runs page.
      </p>
      {chosen.length === 0 ? (
        <p className="text-muted">No tech stack selected yet.</p>
      ) : (
        <div className="flex flex-wrap gap-2 [fieldset:disabled_&_button]:hidden">
          {chosen.map((name) => (
            <Chip key={name} style={tagChipStyle(name)} onRemove={() => remove(name)}>
              {name}
            </Chip>
          ))}
        </div>
      )}
      {/* Where nothing may be changed there is nothing to choose from. */}
      <div className="contents [fieldset:disabled_&]:hidden">
        <SearchField
          value={query}
          placeholder="Search catalog (React, Python, AWS…)"
          onChange={setQuery}
          onKeyDown={(event) => {
            // A name that is typed out is meant, whatever else contains it.
            if (isEnter(event)) add(canonicalTechName(query) ?? suggestions[0] ?? "");
          }}
        />
        {suggestions.length === 0 && query.trim() ? (
          <p className="text-muted">No catalog match. Pick from the suggested list.</p>
        ) : (
          <div className="flex flex-wrap gap-1.5">
            {suggestions.map((name) => (
              <button
                key={name}
                type="button"
                onClick={() => add(name)}
                className="h-6.5 rounded-[7px] bg-surface px-2 text-muted text-xs transition-colors duration-150 hover:bg-hover hover:text-text"
              >
                {name}
              </button>
            ))}
          </div>
        )}
      </div>
    </div>
  );
}
