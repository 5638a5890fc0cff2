import type { ReactNode } from "react";
import { ErrorLine } from "../channel/ErrorLine";

interface SideViewProps {
  title: string;
  subtitle: string;
  /** At the right of the title. */
  control?: ReactNode;
  children: ReactNode;
}

/** The frame of what stands in the place of a conversation. */
export function SideView({ title, subtitle, control, children }: SideViewProps) {
  return (
    <>
      <header className="flex min-h-15 shrink-0 flex-wrap items-center justify-between gap-x-3 gap-y-2 border-line border-b px-5 py-2">
        <div>
          <h2 className="font-semibold text-m">{title}</h2>
          <p className="text-faint text-xs">{subtitle}</p>
        </div>
        {control}
      </header>
      <ErrorLine />
      <div className="relative min-h-0 flex-1 overflow-y-auto">{children}</div>
    </>
  );
}
