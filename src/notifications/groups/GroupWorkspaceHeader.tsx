import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { Clipped, IconButton, Spinner } from "../../kit";

export interface GroupWorkspaceHeaderProps {
  title: string;
  subtitle?: ReactNode;
  busy?: boolean;
  leading?: ReactNode;
}

/** The head of every page about groups. */
export function GroupWorkspaceHeader({ title, subtitle, busy = false, leading }: GroupWorkspaceHeaderProps) {
  return (
    <header className="flex shrink-0 items-center gap-3 px-5.5 pt-4 pb-4.5">
      {leading}
      <div className="min-w-0 flex-1">
        <h1 className="font-semibold font-title text-l leading-tight">
          <Clipped>{title}</Clipped>
        </h1>
        {subtitle && <p className="mt-1 text-muted text-xs">{subtitle}</p>}
      </div>
      {busy && <Spinner label="Working" className="text-muted" />}
    </header>
  );
}

/** Before the title of what opens from the list of groups. */
export function BackToGroupsButton({ onClick }: { onClick: () => void }) {
  return <IconButton label="Back to all groups" icon={<ArrowLeft />} onClick={onClick} className="-ml-2" />;
}
