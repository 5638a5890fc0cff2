import type { ReactNode } from "react";

interface GroupWorkspaceShellProps {
  /** Beside the panel, over the window's own ground. */
  rail?: ReactNode;
  navigation?: ReactNode;
  /** Stays at the top of the panel while the rest scrolls. */
  header?: ReactNode;
  children: ReactNode;
}

/** The frame of everything that happens in a group. */
export function GroupWorkspaceShell({ rail, navigation, header, children }: GroupWorkspaceShellProps) {
  return (
    <div className="flex min-h-0 flex-1 first:pt-2.5">
      {rail}
      {navigation}
      <main className="relative flex min-w-0 flex-1 flex-col overflow-hidden bg-panel sm:mr-2.5 sm:mb-2.5 sm:rounded-l">
        {header}
        <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">{children}</div>
      </main>
    </div>
  );
}
