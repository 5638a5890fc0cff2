import type { ReactElement, ReactNode } from "react";
import { classNames } from "../classNames";

interface FieldProps {
  label: string;
  /** One control: the label names it, and a press on the label focuses it. */
  children: ReactElement;
  icon?: ReactElement;
  hint?: ReactNode;
  error?: string | null;
  /** Shown at the right of the label: a count, "Optional". */
  aside?: ReactNode;
  required?: boolean;
  className?: string;
}

/** A caption over a control, and under it what helps or what is wrong. */
export function Field({ label, children, icon, hint, error, aside, required, className }: FieldProps) {
  const note = error || hint;
  return (
    <div className={classNames("group/field min-w-0", className)} data-invalid={error ? "" : undefined}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the child */}
      <label className="flex flex-col gap-1.5">
        <span className="flex items-center gap-1.5 font-[520] text-muted text-s">
          {icon}
          {label}
          {required && <RequiredMark />}
          {aside && <span className="ml-auto font-normal text-faint text-xs">{aside}</span>}
        </span>
        {children}
      </label>
      {note && (
        <p
          role={error ? "alert" : undefined}
          className={classNames("mt-1.5 text-xs", error ? "text-danger" : "text-faint")}
        >
          {note}
        </p>
      )}
    </div>
  );
}

export function RequiredMark() {
  return (
    <span aria-hidden data-tooltip="Required" className="-ml-0.5 text-accent">
      *
    </span>
  );
}
