/*
 * Lays out the settings for the look of the window, with the time zone and the desktop
 * notifications among them. Scale, theme, colour and navigation are read from the look store and
 * changed through its own methods, so what is shown as chosen is what the store holds. The time
 * zone takes a longer way: the choice is shown at once, sent off through saveTimeZone, and what
 * comes back is applied. The language has a single choice, so its handler does nothing.
 */
import { ZoomIn, ZoomOut } from "lucide-react";
import { useState } from "react";
import { shortTimeZoneName } from "#client/time/zones";
import {
  DEFAULT_WINDOW_ZOOM,
  formatZoomPercent,
  MAX_WINDOW_ZOOM,
  MIN_WINDOW_ZOOM,
} from "#client/ui/windowZoom";
import {
  Button,
  ChoiceCards,
  ColorSwatches,
  IconButton,
  Section,
  Slider,
  TimeZoneSelect,
  useAppTimeZone,
  useStore,
} from "#kit";
import type { NavLayout } from "#lib/records/settings";
import { DesktopNotificationSettings } from "./DesktopNotificationSettings";
import { APPEARANCE_MODE_OPTIONS, COLOR_THEME_OPTIONS } from "./options";
import type { Look, SettingsInputs } from "./settingsInputs";

/**
 * The values are those of NavLayout, as they are compared with the store's navLayout and handed
 * back to setNavLayout unchanged.
 */
const NAV_LAYOUTS: { value: NavLayout; label: string; helper: string }[] = [
  { value: "top", label: "Top Bar", helper: "Classic horizontal tabs." },
  { value: "left", label: "Left Sidebar", helper: "Desktop-friendly side rail." },
];

/** What the window looks like. All of it takes effect at once and follows the account. */
export function GeneralSettings({ look, saveTimeZone }: Pick<SettingsInputs, "look" | "saveTimeZone">) {
  const { mode, colorTheme, navLayout } = useStore(look);
  return (
    <>
      <InterfaceScale look={look} />
      <TimeZone saveTimeZone={saveTimeZone} />
      <Section title="Theme Mode">
        <ChoiceCards
          label="Theme Mode"
          value={mode}
          choices={APPEARANCE_MODE_OPTIONS.map(({ id, ...option }) => ({ value: id, ...option }))}
          onChange={look.setAppearanceMode}
          className="grid-cols-1"
        />
      </Section>
      <DesktopNotificationSettings />
      <Section title="Color Theme" description="Choose the app accent color">
        <ColorSwatches
          label="Color Theme"
          value={colorTheme}
          choices={COLOR_THEME_OPTIONS.map(({ id, ...option }) => ({ value: id, ...option }))}
          onChange={look.setColorTheme}
        />
      </Section>
      <Section title="Navigation Layout" description="Choose where the main navigation lives.">
        <ChoiceCards
          label="Navigation Layout"
          value={navLayout}
          choices={NAV_LAYOUTS}
          onChange={look.setNavLayout}
        />
      </Section>
      <Section title="Interface Language" description="Choose the display language for the app interface">
        <ChoiceCards
          label="Interface Language"
          value="en"
          choices={[{ value: "en", label: "English" }]}
          onChange={() => {}}
        />
      </Section>
    </>
  );
}

/**
 * The step of the two buttons. The slider moves by 0.05, so a button may start between tenths:
 * zooming in from 0.75 gives 0.85.
 */
const ZOOM_STEP = 0.1;

/**
 * Buttons, slider and reset all go through applyWindowZoomFactor, and the zoom shown comes back
 * from the store. Nothing is kept here, so a change of zoom made elsewhere in the store moves the
 * slider as well.
 */
function InterfaceScale({ look }: { look: Look }) {
  const { zoom } = useStore(look);
  // Called without its object from here on, so it must not rely on "this". The same holds for the
  // setters that GeneralSettings passes on as handlers.
  const { applyWindowZoomFactor } = look;
  // Steps of a tenth add up to 0.7000000000000001.
  const changeBy = (step: number) => applyWindowZoomFactor(Math.round((zoom + step) * 100) / 100);
  return (
    <Section
      title="Interface Scale"
      description="Adjust the app zoom to fit your display and reading comfort."
    >
      <div className="flex items-center gap-1">
        <p className="mr-auto text-muted">
          Current zoom{" "}
          <span className="ml-1 font-[620] text-text tabular-nums">{formatZoomPercent(zoom)}</span>
        </p>
        <IconButton
          label="Zoom out"
          icon={<ZoomOut />}
          disabled={zoom <= MIN_WINDOW_ZOOM}
          onClick={() => changeBy(-ZOOM_STEP)}
        />
        <Button kind="quiet" onClick={() => applyWindowZoomFactor(DEFAULT_WINDOW_ZOOM)}>
          Reset
        </Button>
        <IconButton
          label="Zoom in"
          icon={<ZoomIn />}
          disabled={zoom >= MAX_WINDOW_ZOOM}
          onClick={() => changeBy(ZOOM_STEP)}
        />
      </div>
      <Slider
        aria-label="Interface scale"
        aria-valuetext={formatZoomPercent(zoom)}
        min={MIN_WINDOW_ZOOM}
        max={MAX_WINDOW_ZOOM}
        step={0.05}
        value={zoom}
        onChange={applyWindowZoomFactor}
        className="mt-2"
      />
      <p className="mt-1 flex gap-4 text-faint text-xs">
        <span>Compact 70%</span>
        <span>Default 80%</span>
        <span className="ml-auto">Comfort 140%</span>
      </p>
    </Section>
  );
}

/**
 * Two zones are in play while a choice is being saved: the select already shows the new one, while
 * the offset above it is still that of the zone in force.
 */
function TimeZone({ saveTimeZone }: Pick<SettingsInputs, "saveTimeZone">) {
  const { timeZone, applyTimeZoneFromServer } = useAppTimeZone();
  /** Shown until the server has answered. */
  const [chosen, setChosen] = useState<string | null>(null);
  // A pending choice goes first; without one the select follows the app's zone.
  const shown = chosen ?? timeZone;

  const choose = async (choice: string) => {
    const calendarTimezone = choice.trim();
    // A blank choice, or the zone already shown, costs no request. During a save the zone shown is
    // the pending one, so picking it again does not send it twice.
    if (!calendarTimezone || calendarTimezone === shown) return;
    setChosen(calendarTimezone);
    try {
      // What saveTimeZone resolves to is applied, not the choice itself, so the answer decides if
      // the two differ.
      applyTimeZoneFromServer(await saveTimeZone(calendarTimezone));
    } catch {
      // The select returns to the zone that holds.
    }
    // Runs after success and failure alike. Left set, the choice would hide later changes of the
    // app's zone, and after a failure the same zone could not be tried again, as the check above
    // would drop it.
    setChosen(null);
  };

  return (
    <Section
      title="Timezone"
      description="Dates and times across Kestrova, Interviews, Analytics, and Co-pilot use this timezone. Saved on this device and synced to your account when signed in."
    >
      <p className="mb-3 text-muted">
        Current offset{" "}
        <span className="ml-1 font-[620] text-text">{shortTimeZoneName(timeZone, Date.now())}</span>
      </p>
      <TimeZoneSelect ariaLabel="App timezone" value={shown} onChange={choose} />
    </Section>
  );
}
