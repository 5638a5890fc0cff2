/*
 * Lays out the interview calendar page and gives its parts one shared calendar through context.
 * The page creates that calendar once and starts it before the first paint; the parts below take
 * no props and read the stores they need from it. Header and LoadFailure also call its actions,
 * Grid picks the view for the current mode, and Footer sums up the focused day. The popover, the
 * open form and the save overlay stand outside the page's own box, since each appears only when
 * its state asks for it.
 */
import { CalendarDays, Plus } from "lucide-react";
import { useLayoutEffect, useState } from "react";
import { formatDayKeyLabel } from "#client/time/zones";
import {
  Alert,
  Button,
  Clipped,
  LinkButton,
  PageHeader,
  SearchField,
  TabPanel,
  useGlobalOverlayEntry,
  useIsSlow,
  useStore,
} from "#kit";
import { counted } from "#lib/counted";
import { deviceStorage } from "#lib/storage";
import { AgendaPopover } from "./agenda/AgendaPopover";
import type { CalendarInputs } from "./calendarInputs";
import { ProfileName } from "./EntryParts";
import { HoldForm } from "./forms/HoldForm";
import { InterviewForm } from "./forms/InterviewForm";
import { MonthGrid } from "./grid/MonthGrid";
import { TimeGrid } from "./grid/TimeGrid";
import { Sidebar } from "./sidebar/Sidebar";
import { CalendarContext, createCalendar, useCalendar } from "./state/calendar";
import { Toolbar } from "./Toolbar";
import "./calendar.css";

export function InterviewCalendarPage({ inputs }: { inputs: CalendarInputs }) {
  // The initializer runs once per mount, so the calendar and its stores outlive every render. A
  // later change of the inputs prop does not reach it: whatever must stay current has to live in
  // the stores inside inputs.
  const [calendar] = useState(() => createCalendar(inputs, deviceStorage()));
  // Before the first paint: whoever comes for one interview must not see another week first.
  useLayoutEffect(() => calendar.start(), [calendar]);
  return (
    <CalendarContext value={calendar}>
      <div className="interviews-page flex min-h-0 flex-1 flex-col">
        <Header />
        <Toolbar />
        <LoadFailure />
        <div className="calendar-body">
          <Sidebar />
          <Grid />
        </div>
        <Footer />
      </div>
      <AgendaPopover />
      <OpenForm />
      <SaveOverlay />
    </CalendarContext>
  );
}

/**
 * Methods such as view.search.set and forms.startRegisterForm are passed on bare, so they must
 * work without their object. The arrow around startHoldForm keeps the click event from arriving
 * there as an argument.
 */
function Header() {
  const { view, forms } = useCalendar();
  const search = useStore(view.search);
  // Both buttons depend on this, as an interview or a hold needs a profile to belong to. The
  // tooltip of "New interview" says so when there is none.
  const hasProfile = useStore(forms.availableProfiles, (profiles) => profiles.length > 0);
  return (
    <PageHeader
      icon={<CalendarDays />}
      title="Interview calendar"
      subtitle="Manage scheduled interviews and jump into Co-pilot sessions"
    >
      <div className="flex gap-3 max-[781px]:w-full">
        <SearchField
          value={search}
          onChange={view.search.set}
          placeholder="Search interviews"
          className="w-72 grow"
        />
        <Button
          disabled={!hasProfile}
          tooltip="Block time without an interview"
          onClick={() => forms.startHoldForm()}
        >
          New hold
        </Button>
        <Button
          kind="primary"
          icon={<Plus />}
          off={!hasProfile}
          tooltip={
            hasProfile ? "Register a new interview" : "Add or get access to a profile to register interviews"
          }
          onClick={forms.startRegisterForm}
        >
          New interview
        </Button>
      </div>
    </PageHeader>
  );
}

/** An empty week must not pass for a free one. */
function LoadFailure() {
  const { interviews } = useCalendar().inputs;
  // Just the "failed" state shows the alert; in any other state nothing is rendered and the grid
  // speaks for itself.
  if (!useStore(interviews, ({ load }) => load === "failed")) return null;
  return (
    <Alert className="mx-5.5 mb-3">
      Could not refresh interviews. <LinkButton onClick={interviews.reloadInterviews}>Retry</LinkButton>
    </Alert>
  );
}

/**
 * Day and week share TimeGrid, and only month has a grid of its own. The mode also names the tab
 * panel, so it has to match the tab ids in the toolbar.
 */
function Grid() {
  const mode = useStore(useCalendar().view.place, (place) => place.mode);
  return (
    <TabPanel tab={mode} className="flex min-h-0 min-w-0">
      {mode === "month" ? <MonthGrid /> : <TimeGrid />}
    </TabPanel>
  );
}

function Footer() {
  const { view, shown, google } = useCalendar();
  const focusDay = useStore(view.place, (place) => place.focusDay);
  // A day without an entry in the map counts as empty, not as an error.
  const entries = useStore(shown.byDay, (days) => days.get(focusDay) ?? []);
  const eventCount = useStore(google.byDay, (days) => days.get(focusDay)?.length ?? 0);
  const selectedId = useStore(view.selectedId);
  // Looked up among the visible entries, so a selected interview that is no longer among them
  // drops out of the footer although its id stays selected. It need not lie on the focused day.
  const selected = useStore(shown.visible, (visible) => visible.find(({ id }) => id === selectedId));
  const holdCount = entries.filter(({ isHold }) => isHold).length;
  // Holds are taken out of the interview count: 5 entries with 2 holds give 3 interviews and 2
  // holds. The interview count stands even at 0, while the other two become false at 0 and are
  // filtered out before joining.
  const counts = [
    counted(entries.length - holdCount, "interview"),
    holdCount > 0 && counted(holdCount, "hold"),
    eventCount > 0 && counted(eventCount, "Google event"),
  ];
  return (
    <footer className="flex h-row shrink-0 items-center gap-6 border-line border-t pr-18 pl-5.5 text-muted text-xs">
      <span className="shrink-0 tabular-nums">{`${formatDayKeyLabel(focusDay)} • ${counts.filter(Boolean).join(", ")}`}</span>
      {selected && (
        <Clipped>
          Selected: <bdi className="text-text">{selected.interview.title}</bdi> (
          <bdi>
            <ProfileName entry={selected} />
          </bdi>
          )
        </Clipped>
      )}
    </footer>
  );
}

/**
 * At most one form is open, and its kind decides which. Whatever is not a hold goes to
 * InterviewForm.
 */
function OpenForm() {
  const form = useStore(useCalendar().forms.open);
  if (!form) return null;
  return form.kind === "hold" ? <HoldForm form={form} /> : <InterviewForm form={form} />;
}

/**
 * Renders nothing itself; it only registers an entry with the global overlay. Handing over null
 * while the save is not slow keeps a quick save from covering the page.
 */
function SaveOverlay() {
  const save = useStore(useCalendar().inputs.interviews, ({ saveUnderWay }) => saveUnderWay);
  const isSlow = useIsSlow(save);
  const entry = {
    title: save === "registering" ? "Registering interview" : "Saving interview",
    detail: "Syncing your schedule with the backend.",
    reason: "Please wait until this request completes successfully.",
    priority: 25,
  };
  useGlobalOverlayEntry("interviews-save", isSlow ? entry : null);
  return null;
}
