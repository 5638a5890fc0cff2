import type { ReactElement, ReactNode } from "react";
import { Clipped } from "./Clipped";

export interface PageHeaderProps {
  title: string;
  /** What one does here, or the state of what is open. */
  subtitle?: ReactNode;
  /** Of a view: the one that it has in the navigation. */
  icon?: ReactElement;
  /** Before the title: the way back. */
  leading?: ReactNode;
  /** Controls of the whole view, at the right. */
  children?: ReactNode;
}

/** At the top of a view of the workspace. */
export function PageHeader({ title, subtitle, icon, leading, children }: PageHeaderProps) {
  return (
    <header className="flex shrink-0 flex-wrap items-center gap-3 px-5.5 pt-4.5 pb-3.5">
      {leading}
      {icon && (
        <span className="grid size-10 shrink-0 place-items-center rounded-m bg-surface text-muted">
          {icon}
        </span>
      )}
      <div className="min-w-0 flex-1 basis-60">
        <h1 className="font-[650] font-title text-l leading-tight tracking-[-0.01em]">
          <Clipped>{title}</Clipped>
        </h1>
        {subtitle && <div className="break-words text-faint text-xs">{subtitle}</div>}
      </div>
      {children}
    </header>
  );
}
