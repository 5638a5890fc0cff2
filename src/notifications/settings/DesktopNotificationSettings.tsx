/*
 * Keeps the choice of desktop notifications for this device. The preferences are read from the
 * device's storage into state, and a switch that is flipped derives a whole new set from them,
 * which is shown and saved in one step. The master switch dims the others and makes them inert but
 * leaves their settings alone, so they are as before when it is turned on again. Categories and
 * types are drawn from one shared list, so a type added there gets its switch here.
 */
import { BellRing } from "lucide-react";
import { useState } from "react";
import { ensureNotificationPermission } from "#client/notifications/desktop";
import {
  isNotificationCategoryEnabled,
  isNotificationTypeEnabled,
  loadNotificationPrefs,
  type NotificationPrefs,
  saveNotificationPrefs,
  setNotificationCategoryEnabled,
  setNotificationTypeEnabled,
} from "#client/notifications/preferences";
import { classNames, Section, Switch } from "#kit";
import { NOTIFICATION_CATEGORIES } from "#lib/notifications/types";
import { deviceStorage } from "#lib/storage";

/** The section of the settings in which one chooses what shows a notice on the desktop. */
export function DesktopNotificationSettings({ className }: { className?: string }) {
  // Passed as a function so that the storage is read on the first render only; from then on the
  // state is what the switches show.
  const [prefs, setPrefs] = useState(() => loadNotificationPrefs(deviceStorage()));
  // Takes the full preferences, not just the part that changed, as they replace both the state and
  // what is stored. State alone would be lost on unmounting, and storage alone would not redraw
  // the switches.
  const change = (next: NotificationPrefs) => {
    setPrefs(next);
    saveNotificationPrefs(next, deviceStorage());
  };
  // What a type is set to shows also while all of them are off.
  const typePrefs = { ...prefs, enabled: true };

  return (
    <Section
      title="Desktop notifications"
      icon={<BellRing className="text-muted" />}
      description="Choose which events show OS notifications on this device. In-app notification center is unchanged."
      className={className}
    >
      <div className="mb-4">
        <SwitchRow
          label="Enable desktop notifications"
          help="Master switch for all notification types below."
          checked={prefs.enabled}
          onCheckedChange={(enabled) => {
            change({ ...prefs, enabled });
            // Asked only on turning on, and not waited for: the switch is already on and saved,
            // whatever the answer turns out to be.
            if (enabled) void ensureNotificationPermission();
          }}
        />
      </div>
      <div
        inert={!prefs.enabled}
        className={classNames("flex flex-col gap-3 transition-opacity", !prefs.enabled && "opacity-45")}
      >
        {NOTIFICATION_CATEGORIES.map(({ id, label, description, types }) => (
          <div key={id} className="rounded-m bg-surface px-4 py-3">
            <SwitchRow
              label={label}
              switchLabel={`${label} notifications`}
              help={description}
              checked={isNotificationCategoryEnabled(prefs, id)}
              onCheckedChange={(isOn) => change(setNotificationCategoryEnabled(prefs, id, isOn))}
            />
            <div className="mt-3 flex flex-col gap-2.5 border-line border-t pt-3">
              {types.map((type) => (
                <SwitchRow
                  key={type.id}
                  label={type.label}
                  isSmall
                  checked={isNotificationTypeEnabled(type.id, typePrefs)}
                  onCheckedChange={(isOn) => change(setNotificationTypeEnabled(prefs, type.id, isOn))}
                />
              ))}
            </div>
          </div>
        ))}
      </div>
    </Section>
  );
}

interface SwitchRowProps {
  label: string;
  /** Read out in place of the label. */
  switchLabel?: string;
  help?: string;
  isSmall?: boolean;
  checked: boolean;
  onCheckedChange: (checked: boolean) => void;
}

/**
 * The fields not picked out by name, checked and onCheckedChange, go to Switch as they are. A
 * field added to the props lands there too unless it is picked out here. The small form mutes the
 * label and shrinks the switch, which sets a type apart from its category.
 */
function SwitchRow({ label, switchLabel = label, help, isSmall = false, ...choice }: SwitchRowProps) {
  return (
    <div className="flex items-center gap-4">
      <div className="min-w-0 flex-1">
        <p className={isSmall ? "text-muted" : "font-[560]"}>{label}</p>
        {help && <p className="text-muted text-xs">{help}</p>}
      </div>
      <Switch {...choice} size={isSmall ? "sm" : "md"} aria-label={switchLabel} />
    </div>
  );
}
