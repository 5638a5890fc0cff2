import { Check, Plus } from "lucide-react";
import { classNames } from "#kit";
import { normalizeProfileColor, PROFILE_COLOR_SWATCHES, profileTileStyle } from "#lib/profiles/colors";

const SWATCH_CLASS =
  "relative grid size-8 place-items-center rounded-full transition-transform duration-150 hover:scale-110 [&>svg]:size-4 [&>svg]:stroke-3";

export function ProfileColorPicker({
  color,
  onChange,
}: {
  color: string;
  onChange: (color: string) => void;
}) {
  const current = normalizeProfileColor(color).toLowerCase();
  const isOwnColor = !PROFILE_COLOR_SWATCHES.some((swatch) => swatch === current);
  return (
    <fieldset aria-label="Profile color" className="flex min-h-control flex-wrap items-center gap-2.5">
      {PROFILE_COLOR_SWATCHES.map((swatch) => (
        <button
          key={swatch}
          type="button"
          aria-label={`Set profile color ${swatch}`}
          aria-pressed={swatch === current}
          onClick={() => onChange(swatch)}
          style={profileTileStyle(swatch)}
          className={SWATCH_CLASS}
        >
          {swatch === current && <Check />}
        </button>
      ))}
      <label
        data-tooltip="Pick custom profile color"
        style={isOwnColor ? profileTileStyle(current) : undefined}
        className={classNames(
          SWATCH_CLASS,
          !isOwnColor && "border border-edge border-dashed text-muted",
          "focus-within:outline-2 focus-within:outline-accent focus-within:outline-offset-2",
        )}
      >
        {isOwnColor ? <Check /> : <Plus />}
        <input
          type="color"
          aria-label="Pick custom profile color"
          value={current.length === 4 ? current.replace(/[^#]/g, "$&$&") : current}
          onChange={(event) => onChange(event.target.value)}
          className="absolute inset-0 size-full cursor-pointer opacity-0"
        />
      </label>
    </fieldset>
  );
}
