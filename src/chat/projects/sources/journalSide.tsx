/*
 * Supplies the column beside a journal day: the project's instructions in a folding panel, and a
 * month calendar for choosing the day. The calendar reads year, month and chosen day from the
 * sources.journal store and writes the chosen day back there, which is how the day card learns of
 * it. Turning the month and jumping to today are left to sources.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { arrowKeys, Button, classNames, IconButton, TextArea, useStore } from "#kit";
import { PROJECT_MAX_INSTRUCTIONS_CHARS } from "#lib/projects";
import type { ProjectMaterial } from "#lib/records/projects";
import { patchStore } from "#lib/store";
import { buildMonthGrid, countMaterialsByDay, dayKeyLabel, MINI_CALENDAR_WEEKDAYS } from "../model/journal";
import { useProjectsPage } from "../page/projectsPage";

const PANEL_CLASS = "rounded-[12px] border border-line";

export function ProjectInstructions() {
  const page = useProjectsPage();
  const { sources } = page;
  // This store holds the draft, and the draft is a store too, so both are subscribed to: one for a
  // change of draft, the other for each typed character.
  const draft = useStore(sources.instructions);
  const { instructions } = useStore(draft);
  // Only saving waits for the page; the text can still be edited meanwhile.
  const busy = useStore(page.busy);
  return (
    <details className={`${PANEL_CLASS} group/instructions`}>
      <summary className="flex h-11 cursor-pointer select-none items-center justify-between rounded-[12px] px-3.5 font-[560]">
        Project instructions
        <ChevronRight className="size-4! text-faint transition-transform group-open/instructions:rotate-90" />
      </summary>
      <div className="flex flex-col gap-2 px-3 pb-3">
        <TextArea
          aria-label="Instructions for this project's chats"
          value={instructions}
          maxLength={PROJECT_MAX_INSTRUCTIONS_CHARS}
          onChange={(event) => patchStore(draft, { instructions: event.target.value })}
          className="max-h-80"
        />
        <Button disabled={busy} onClick={sources.saveInstructions}>
          Save instructions
        </Button>
      </div>
    </details>
  );
}

/**
 * The step is the number of weekdays, which must agree with the seven columns of the grid below.
 * Made once, outside the component, as it depends on nothing that changes.
 */
const goByArrows = arrowKeys(MINI_CALENDAR_WEEKDAYS.length);

export function JournalMonth({ materials }: { materials: readonly ProjectMaterial[] }) {
  const { sources } = useProjectsPage();
  // The month on show and the chosen day are separate: pressing a day patches dayKey alone, so a
  // pressed day of a neighbouring month doesn't turn the page. The month counts from zero, so year
  // 2025 with month 0 is titled "2025/01".
  const { year, month, dayKey: selectedKey } = useStore(sources.journal);
  // Only the presence of a day matters here: it adds the dot and the words ", has entries",
  // however many materials there are.
  const counts = countMaterialsByDay(materials);
  const days = buildMonthGrid(year, month, sources.todayKey);
  // Just one day can be reached with Tab; the others have tabIndex -1 and are left to the arrow
  // keys. It is the chosen day if the grid contains it, otherwise the first day of the month on
  // show. With 10 March chosen and a June grid without it, Tab lands on 1 June, so the calendar
  // stays reachable by keyboard.
  const tabStop = days.find(({ dayKey }) => dayKey === selectedKey) ?? days.find(({ inMonth }) => inMonth);
  return (
    <div className={`${PANEL_CLASS} p-2`}>
      <div className="flex items-center justify-between">
        <IconButton
          size="s"
          label="Previous month"
          icon={<ChevronLeft />}
          onClick={() => sources.turnMonth(-1)}
        />
        <p
          aria-live="polite"
          className="font-[560] tabular-nums"
        >{`${year}/${String(month + 1).padStart(2, "0")}`}</p>
        <IconButton
          size="s"
          label="Next month"
          icon={<ChevronRight />}
          onClick={() => sources.turnMonth(1)}
        />
      </div>
      <div
        role="toolbar"
        aria-label="Days"
        onKeyDown={goByArrows}
        className="my-1 grid grid-cols-7 gap-0.5 text-center text-xs tabular-nums"
      >
        {MINI_CALENDAR_WEEKDAYS.map((weekday) => (
          <span key={weekday} className="py-1 text-faint">
            {weekday}
          </span>
        ))}
        {days.map(({ dayKey, inMonth, isToday }) => (
          <button
            key={dayKey}
            type="button"
            tabIndex={dayKey === tabStop?.dayKey ? 0 : -1}
            aria-label={dayKeyLabel(dayKey, sources.todayKey) + (counts.has(dayKey) ? ", has entries" : "")}
            aria-pressed={dayKey === selectedKey}
            aria-current={isToday ? "date" : undefined}
            onClick={() => patchStore(sources.journal, { dayKey })}
            className={classNames(
              "relative h-9 rounded-m",
              isToday && "font-bold ring-1 ring-accent ring-inset",
              dayKey === selectedKey ? "bg-accent text-on-accent" : "hover:bg-surface",
              !inMonth && dayKey !== selectedKey && "text-faint",
            )}
          >
            {Number(dayKey.slice(-2))}
            {counts.has(dayKey) && (
              <span
                className={classNames(
                  "absolute inset-x-0 bottom-1 mx-auto size-1 rounded-full",
                  dayKey === selectedKey ? "bg-current" : "bg-accent",
                )}
              />
            )}
          </button>
        ))}
      </div>
      <Button kind="quiet" size="s" onClick={sources.jumpToToday} className="w-full">
        Jump to today
      </Button>
    </div>
  );
}
