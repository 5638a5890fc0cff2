import { Eye, EyeOff } from "lucide-react";
import { Chip, classNames, Field, LinkButton, SelectMenu, Slider } from "#kit";
import type { StyleOverrides } from "#lib/records/renderConfig";
import {
  FONT_SCALE_RANGE,
  LINE_SPACING_RANGE,
  MARGIN_SCALE_RANGE,
  normalizeAccentColor,
  RESUME_FONT_OPTIONS,
  type ScaleRange,
} from "#lib/resume/renderConfig";
import { RESUME_SECTION_LABELS } from "#lib/resume/sections";
import { withoutMissing } from "#lib/values";
import { exportPresetOptions } from "../../rendering/presets";
import type { ResumeStyle, ResumeStyleState } from "./styleInputs";

interface ToolProps {
  style: ResumeStyle;
  state: ResumeStyleState;
}

/** A field without a value goes back to the layout's own. */
function override({ style, state }: ToolProps, field: StyleOverrides): void {
  style.setStyleOverrides(withoutMissing({ ...state.styleOverrides, ...field }));
}

const PRESET_GROUPS = [
  { group: "classic", title: "Classic", subtitle: "Single-column fonts and role layouts" },
  { group: "editorial", title: "Editorial", subtitle: "Multi-column and banner layouts" },
];

export function PresetsTool({ style, state }: ToolProps) {
  return PRESET_GROUPS.map(({ group, title, subtitle }) => (
    <section key={group} className="flex flex-col gap-2">
      <div>
        <h3 className="font-semibold">{title}</h3>
        <p className="text-faint text-xs">{subtitle}</p>
      </div>
      {exportPresetOptions
        .filter((option) => option.group === group)
        .map(({ value, label, description }) => {
          const isActive = value === state.selectedExportPreset;
          return (
            <button
              key={value}
              type="button"
              aria-label={label}
              aria-description={description}
              aria-pressed={isActive}
              onClick={() => style.selectExportPreset(value)}
              className={classNames(
                "rounded-m border p-3 text-left transition-colors",
                isActive ? "border-accent bg-accent-soft" : "border-transparent bg-surface hover:bg-hover",
              )}
            >
              <span className="flex items-center justify-between gap-2 font-[550]">
                {label}
                <Chip tone={isActive ? "accent" : "plain"}>{isActive ? "Active" : "Preset"}</Chip>
              </span>
              <span className="mt-1 block text-muted text-xs">{description}</span>
            </button>
          );
        })}
    </section>
  ));
}

export function SectionsTool({ style, state: { hiddenSections } }: ToolProps) {
  return (
    <div className="grid grid-cols-2 gap-2">
      {RESUME_SECTION_LABELS.map(({ key, label }) => {
        const isShown = !hiddenSections.includes(key);
        return (
          <button
            key={key}
            type="button"
            aria-label={label}
            aria-pressed={isShown}
            onClick={() =>
              style.setHiddenSections(
                isShown ? [...hiddenSections, key] : hiddenSections.filter((other) => other !== key),
              )
            }
            className={classNames(
              "flex items-center justify-between gap-2 rounded-m border px-3 py-2 text-left transition-colors hover:bg-hover",
              isShown ? "border-transparent bg-surface" : "border-edge border-dashed text-muted",
            )}
          >
            <span>
              <span className="block font-[550]">{label}</span>
              <span className="block text-faint text-xs">{isShown ? "Shown" : "Hidden"}</span>
            </span>
            {isShown ? <Eye className="text-accent-strong" /> : <EyeOff className="text-faint" />}
          </button>
        );
      })}
    </div>
  );
}

const FONT_CHOICES = [
  { value: "", label: "Theme default" },
  ...RESUME_FONT_OPTIONS.map(({ id, label }) => ({ value: id, label })),
];

export function TypographyTool(tool: ToolProps) {
  return (
    <>
      <Field label="Font family">
        <SelectMenu
          ariaLabel="Font family"
          value={tool.state.styleOverrides.fontFamily ?? ""}
          options={FONT_CHOICES}
          onChange={(font) => override(tool, { fontFamily: font || undefined })}
        />
      </Field>
      <StyleScaleSlider tool={tool} field="fontScale" label="Font size" range={FONT_SCALE_RANGE} />
    </>
  );
}

/** What the picker shows while a layout has its own accent. */
const SUGGESTED_ACCENT = "2563EB";

export function ColorTool(tool: ToolProps) {
  const { accentColor } = tool.state.styleOverrides;
  return (
    <div>
      <p className="mb-1.5 font-[520] text-muted">Accent / heading color</p>
      <div className="flex items-center gap-3">
        <input
          type="color"
          aria-label="Accent color"
          value={`#${accentColor ?? SUGGESTED_ACCENT}`}
          onChange={({ target }) => override(tool, { accentColor: normalizeAccentColor(target.value) })}
          className="h-control w-14 cursor-pointer rounded-m border border-edge bg-surface p-1 [&::-webkit-color-swatch-wrapper]:p-0 [&::-webkit-color-swatch]:rounded-s [&::-webkit-color-swatch]:border-none"
        />
        <span className="flex-1 tabular-nums">{accentColor ? `#${accentColor}` : "Theme default"}</span>
        {accentColor && (
          <LinkButton onClick={() => override(tool, { accentColor: undefined })}>Reset</LinkButton>
        )}
      </div>
    </div>
  );
}

export function SpacingTool(tool: ToolProps) {
  return (
    <>
      <StyleScaleSlider
        tool={tool}
        field="marginScale"
        label="Margins / padding"
        range={MARGIN_SCALE_RANGE}
      />
      <StyleScaleSlider tool={tool} field="lineSpacing" label="Line spacing" range={LINE_SPACING_RANGE} />
    </>
  );
}

interface StyleScaleSliderProps {
  tool: ToolProps;
  field: "fontScale" | "marginScale" | "lineSpacing";
  label: string;
  range: ScaleRange;
}

function StyleScaleSlider({ tool, field, label, range }: StyleScaleSliderProps) {
  const value = tool.state.styleOverrides[field];
  const percent = `${Math.round((value ?? range.default) * 100)}%`;
  const change = (scale?: number) => override(tool, { [field]: scale });
  return (
    <div>
      <div className="mb-1.5 flex items-center gap-3">
        <span className="flex-1 font-[520] text-muted">{label}</span>
        {value !== undefined && (
          <LinkButton aria-label={`Reset ${label}`} onClick={() => change()} className="text-xs">
            Reset
          </LinkButton>
        )}
        <span className="tabular-nums">{percent}</span>
      </div>
      <Slider
        aria-label={label}
        aria-valuetext={percent}
        min={range.min}
        max={range.max}
        step={0.05}
        value={value ?? range.default}
        // The preview follows every step, and not only where the slider is let go.
        onInput={({ currentTarget }) => change(currentTarget.valueAsNumber)}
        onChange={change}
      />
    </div>
  );
}
