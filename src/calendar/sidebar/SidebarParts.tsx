/*
 * Holds the two building blocks of the sidebar: a titled section, and a legend row with a button
 * that hides or shows its events. Neither keeps state; what is visible comes in as a prop and a
 * press goes out through a callback.
 */
import { Eye, EyeOff } from "lucide-react";
import type { ReactNode } from "react";
import { Clipped, classNames, IconButton } from "#kit";

interface SidebarSectionProps {
  /**
   * Also names the section for screen readers, hence a string and not a node.
   */
  title: string;
  icon?: ReactNode;
  /** At the right of the title. */
  actions?: ReactNode;
  children: ReactNode;
}

export function SidebarSection({ title, icon, actions, children }: SidebarSectionProps) {
  return (
    <section aria-label={title} className="flex min-w-0 flex-col gap-1">
      <div className="flex h-8 items-center gap-0.5 pl-1.5">
        <h2 className="flex flex-1 items-center gap-2 font-semibold">
          {icon}
          {title}
        </h2>
        {actions}
      </div>
      {children}
    </section>
  );
}

interface LegendRowProps {
  kind: "profile" | "calendar";
  /**
   * Plain text for the button's accessible name, which a drawn `label` could not give.
   */
  name: string;
  /** The name as it is drawn. */
  label: ReactNode;
  /**
   * Zero is left out rather than drawn.
   */
  eventCount: number;
  isVisible: boolean;
  onToggle(): void;
  children?: ReactNode;
}

/** Something whose events can be hidden from the grid. */
export function LegendRow({ kind, name, label, eventCount, isVisible, onToggle, children }: LegendRowProps) {
  // The words tell what a press will do, while the icon and `aria-pressed` tell how things are
  // now: a visible row has the open eye and says "Hide".
  const verb = isVisible ? "Hide" : "Show";
  return (
    <li className="flex items-center gap-0.5">
      <IconButton
        size="s"
        label={`${verb} ${name} on agenda`}
        tooltip={`${verb} ${kind} on agenda`}
        aria-pressed={isVisible}
        icon={isVisible ? <Eye className="text-accent-strong" /> : <EyeOff />}
        onClick={onToggle}
      />
      <span
        className={classNames("flex min-w-0 flex-1 items-center gap-2 pr-1.5", !isVisible && "opacity-45")}
      >
        <Clipped className="flex-1">{label}</Clipped>
        {eventCount > 0 && <span className="text-faint text-xs tabular-nums">{eventCount}</span>}
      </span>
      {children}
    </li>
  );
}
