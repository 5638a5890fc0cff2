import { ArrowLeft } from "lucide-react";
import { IconButton, PageHeader, type PageHeaderProps, Spinner } from "#kit";

interface GroupWorkspaceHeaderProps extends PageHeaderProps {
  busy: boolean;
}

/** The head of every page about groups. */
export function GroupWorkspaceHeader({ busy, children, ...header }: GroupWorkspaceHeaderProps) {
  return (
    <PageHeader {...header}>
      {children}
      {busy && <Spinner label="Working" className="text-muted" />}
    </PageHeader>
  );
}

/** Before the title of what opens from the list of groups. */
export function BackToGroupsButton({ onClick }: { onClick: () => void }) {
  return <IconButton label="Back to all groups" icon={<ArrowLeft />} onClick={onClick} className="-ml-2" />;
}
