/*
 * Lays out samples of the kit on one page, under two controls for colour theme and mode. The
 * address gives the starting look; from then on the state here decides, and a change of it is
 * applied to the document's root element, from where it reaches the samples. The samples take no
 * props from this page. Choosing a look does not write it back to the address.
 */
import { Moon, Sun } from "lucide-react";
import { type ReactNode, useLayoutEffect, useState } from "react";
import { applyAppearanceToDocument } from "#client/ui/appearance";
import { COLOR_THEMES, type ColorTheme } from "#lib/records/settings";
import { SegmentedControl } from "..";
import { Actions, Labels } from "./actions";
import { Companies } from "./companies";
import { Fields, Selects } from "./forms";
import { Overlays } from "./overlays";
import { People } from "./people";
import { States } from "./states";
import { JobsTable } from "./table";

type Mode = "dark" | "light";

/** `?mode=light&theme=violet` chooses how the page starts. */
function readAddress(): { mode: Mode; theme: ColorTheme } {
  // Anything but `light` starts dark, and a theme that is missing or not in the list becomes cyan,
  // so `?mode=blue&theme=none` gives dark and cyan.
  const address = new URLSearchParams(location.search);
  return {
    mode: address.get("mode") === "light" ? "light" : "dark",
    theme: COLOR_THEMES.find((theme) => theme === address.get("theme")) ?? "cyan",
  };
}

/** Every piece of the kit in sight, in any theme. */
export function Gallery() {
  // The function is handed over uncalled, so React reads the address for the first drawing and not
  // again with later ones. Setting the state replaces the whole object, which is why both controls
  // below pass the other's value along.
  const [{ mode, theme }, choose] = useState(readAddress);
  // A layout effect runs before the browser paints, so the page does not flash in another look
  // first or after a change.
  useLayoutEffect(
    () => applyAppearanceToDocument({ mode, colorTheme: theme }, true, document.documentElement),
    [mode, theme],
  );

  return (
    <main className="min-h-full p-4">
      <header className="flex items-center gap-3 px-2 pt-1 pb-4">
        <h1 className="flex-1 font-semibold font-title text-l">Interface kit</h1>
        <SegmentedControl
          label="Colour theme"
          value={theme}
          onChange={(next) => choose({ mode, theme: next })}
          segments={COLOR_THEMES.map((value) => ({ value, label: value }))}
        />
        <SegmentedControl
          label="Mode"
          value={mode}
          onChange={(next) => choose({ mode: next, theme })}
          segments={[
            { value: "dark", label: "Dark", icon: <Moon />, iconOnly: true },
            { value: "light", label: "Light", icon: <Sun />, iconOnly: true },
          ]}
        />
      </header>
      <div className="grid grid-cols-3 items-start gap-3">
        <Column>
          <Shelf title="Actions">
            <Actions />
          </Shelf>
          <Shelf title="Labels">
            <Labels />
          </Shelf>
          <Shelf title="People and groups">
            <People />
          </Shelf>
        </Column>
        <Column>
          <Shelf title="Fields">
            <Fields />
          </Shelf>
          <Shelf title="Companies">
            <Companies />
          </Shelf>
        </Column>
        <Column>
          <Shelf title="Choices">
            <Selects />
          </Shelf>
          <Shelf title="Layers">
            <Overlays />
          </Shelf>
        </Column>
        <div className="col-span-3">
          <Shelf title="Table" flush>
            <JobsTable />
          </Shelf>
        </div>
        <div className="col-span-3">
          <Shelf title="States">
            <States />
          </Shelf>
        </div>
      </div>
    </main>
  );
}

/**
 * `min-w-0` lets a column shrink below the width of its content; a grid item would otherwise push
 * the other columns aside.
 */
function Column({ children }: { children: ReactNode }) {
  return <div className="flex min-w-0 flex-col gap-3">{children}</div>;
}

/**
 * `flush` drops the padding and the gaps around the content, so that a table can reach the edges
 * of the panel; the title keeps its own padding.
 */
function Shelf({ title, flush = false, children }: { title: string; flush?: boolean; children: ReactNode }) {
  return (
    <section className="rounded-l bg-panel">
      <h2 className="px-5 pt-4 pb-3 font-[560] text-faint text-xs">{title}</h2>
      <div className={flush ? "" : "flex flex-col gap-4 px-5 pb-5"}>{children}</div>
    </section>
  );
}
