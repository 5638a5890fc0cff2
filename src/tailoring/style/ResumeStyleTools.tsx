/*
 * Lets the active profile's resume style be edited next to a preview of one of its resumes. A
 * table of tabs supplies the texts, icon and component of each tool, and the open tool is handed
 * the style store together with its current state. The preview is given only the sources and reads
 * the style through them, so the tools and the preview never call each other. Which tab is open is
 * local state, while the style lives in the store and outlasts a change of tab.
 */
import { LayoutTemplate, ListChecks, Palette, Type, UnfoldVertical } from "lucide-react";
import { useState } from "react";
import { Button, Clipped, classNames, useStore } from "#kit";
import { hasStyleOverrides } from "#lib/resume/renderConfig";
import { firstText } from "#lib/values";
import { StylePreview } from "./StylePreview";
import type { PreviewSources, ResumeStyle } from "./styleInputs";
import { ColorTool, PresetsTool, SectionsTool, SpacingTool, TypographyTool } from "./tools";

/**
 * Every Tool must accept the same two props, style and state, because one place renders them all.
 * The id "presets" is also tested below to hide the reset button, so renaming it would bring the
 * button up on that tab.
 */
const STYLE_TOOL_TABS = [
  {
    id: "presets",
    label: "Presets",
    title: "Export presets",
    text: "Choose the resume renderer Kestrova uses for PDF and DOCX exports.",
    Icon: LayoutTemplate,
    Tool: PresetsTool,
  },
  {
    id: "sections",
    label: "Sections",
    title: "Visible sections",
    text: "Toggle which sections appear in exported resumes. Hidden sections are removed from every preset, preview, and download.",
    Icon: ListChecks,
    Tool: SectionsTool,
  },
  {
    id: "typography",
    label: "Type",
    title: "Typography",
    text: "Font family and size apply to DOCX exports and most PDF themes.",
    Icon: Type,
    Tool: TypographyTool,
  },
  {
    id: "colors",
    label: "Color",
    title: "Accent color",
    text: "Accent color applies to headings and highlights across PDF and DOCX exports.",
    Icon: Palette,
    Tool: ColorTool,
  },
  {
    id: "spacing",
    label: "Spacing",
    title: "Margins & spacing",
    text: "Margins and line spacing fine-tune density. Editorial themes honor these in DOCX exports.",
    Icon: UnfoldVertical,
    Tool: SpacingTool,
  },
];

/** How the active profile's resumes are printed, with one of them to see it on. */
export function ResumeStyleTools({ style, sources }: { style: ResumeStyle; sources: PreviewSources }) {
  const state = useStore(style);
  // The full name is preferred and the profile's name is the fallback. An empty result shows the
  // hint to select a profile instead.
  const profileName = useStore(sources, ({ activeProfile }) =>
    firstText(activeProfile?.fullName, activeProfile?.name),
  );
  // Holds the entry itself rather than its id, and the buttons compare by identity. The table
  // therefore has to stay outside the component: entries rebuilt on each render would no longer
  // equal the stored one, and no button would look pressed.
  const [open, setOpen] = useState(STYLE_TOOL_TABS[0]!);

  // Reset all replaces the overrides with an empty object, so it clears those of every tool and
  // not just the open tab's. It appears only when there are overrides to clear. The key on the
  // tool panel remounts it for each tab, so neither the scroll position nor a tool's local state
  // carries over to the next.
  return (
    <div className="flex min-h-0 flex-1 gap-4 px-5.5 pt-1 pb-5 max-lg:flex-col max-lg:overflow-y-auto">
      <fieldset aria-label="Resume style tools" className="flex shrink-0 gap-1 lg:flex-col">
        {STYLE_TOOL_TABS.map((tab) => (
          <button
            key={tab.id}
            type="button"
            aria-label={tab.title}
            aria-pressed={tab === open}
            data-tooltip={tab.title}
            onClick={() => setOpen(tab)}
            className={classNames(
              "flex w-18 flex-col items-center gap-1 rounded-m py-2.5 font-[520] text-xs transition-colors",
              tab === open
                ? "bg-accent-soft text-accent-strong"
                : "text-muted hover:bg-surface hover:text-text",
            )}
          >
            <tab.Icon />
            {tab.label}
          </button>
        ))}
      </fieldset>
      <div className="flex shrink-0 flex-col gap-3 max-lg:max-h-96 lg:w-90">
        <div className="flex items-center gap-2">
          <div className="min-w-0 flex-1">
            <h2 className="font-[620] text-[15px]">{open.title}</h2>
            <Clipped className="text-muted text-xs">
              {profileName ? `Profile: ${profileName}` : "Select a profile in the Kestrova header"}
            </Clipped>
          </div>
          {open.id !== "presets" && hasStyleOverrides(state.styleOverrides) && (
            <Button size="s" onClick={() => style.setStyleOverrides({})}>
              Reset all
            </Button>
          )}
        </div>
        <div key={open.id} className="-m-1 flex min-h-0 flex-col gap-5 overflow-y-auto p-1">
          <p className="text-muted text-xs">{open.text}</p>
          <open.Tool style={style} state={state} />
        </div>
      </div>
      <StylePreview sources={sources} />
    </div>
  );
}
