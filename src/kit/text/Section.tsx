import { type ReactElement, type ReactNode, useId } from "react";
import { classNames } from "../classNames";

interface SectionProps {
  title: string;
  icon?: ReactElement;
  /** What it is for, in a line. */
  description?: ReactNode;
  /** At the right of the title. */
  aside?: ReactNode;
  children?: ReactNode;
  className?: string;
}

/** A titled part of a page or a drawer. */
export function Section({ title, icon, description, aside, children, className }: SectionProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={classNames("min-w-0", className)}>
      <header className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="flex items-center gap-2 font-[620] text-[15px]">
            {icon}
            {title}
          </h2>
          {description && <p className="mt-0.5 text-muted text-xs">{description}</p>}
        </div>
        {aside}
      </header>
      {children && <div className="mt-4">{children}</div>}
    </section>
  );
}
