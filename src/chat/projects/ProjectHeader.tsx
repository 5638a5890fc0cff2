import { ArrowLeft, Ellipsis, RefreshCw, Trash2, UserPlus } from "lucide-react";
import { useState } from "react";
import { Button, Clipped, IconButton, Menu, type MenuEntry, Tabs, useStore } from "#kit";
import type { Project } from "#lib/records/projects";
import { ShareProjectDialog } from "./dialogs/ShareProjectDialog";
import { ProjectIcon, ProjectIconPicker } from "./icons";
import { dotted, projectOwnerName, projectProfileLabel } from "./model/labels";
import { useProjectsPage } from "./page/projectsPage";

const TABS = [
  { id: "chats", label: "Chats" },
  { id: "sources", label: "Sources" },
] as const;

export function ProjectHeader({ project }: { project: Project }) {
  const page = useProjectsPage();
  const { navigation, actions } = page;
  const { view, chatId } = useStore(page.place);
  const busy = useStore(page.busy);
  const profile = useStore(page.inputs.profiles, (profiles) => projectProfileLabel(project, profiles));
  const [isSharing, setSharing] = useState(false);
  const isOwner = project.ownerClientId === page.clientId;
  const icon = <ProjectIcon iconId={project.icon} />;

  const options: MenuEntry[] = [];
  if (project.chainRootId) {
    const disabled = busy || !page.isConnected;
    options.push({
      label: "Sync hiring path",
      icon: <RefreshCw />,
      disabled,
      onSelect: actions.syncHiringPath,
    });
  }
  if (isOwner) {
    options.push({
      label: "Delete project",
      icon: <Trash2 />,
      danger: true,
      disabled: busy,
      onSelect: actions.deleteSelected,
    });
  }

  return (
    <header className="flex min-h-15 shrink-0 flex-wrap items-center gap-2 border-line border-b py-2 pr-3 pl-4">
      {view === "chats" && chatId && (
        <IconButton label={`Back to ${project.name}`} icon={<ArrowLeft />} onClick={navigation.openPortal} />
      )}
      {isOwner ? (
        <ProjectIconPicker
          trigger={<IconButton kind="plain" label="Change project icon" icon={icon} />}
          value={project.icon}
          onChange={actions.changeIcon}
        />
      ) : (
        <IconButton kind="plain" label="Project icon" icon={icon} disabled className="opacity-100!" />
      )}
      <div className="ml-1 min-w-0 flex-1 basis-48">
        <h2 className="flex font-semibold text-m">
          <button
            type="button"
            data-tooltip="Open project chat portal"
            onClick={navigation.openPortal}
            className="truncate rounded-s"
          >
            {project.name}
          </button>
        </h2>
        <Clipped className="text-faint text-xs">
          {dotted(projectOwnerName(project), profile, project.isShared && "Shared with you")}
        </Clipped>
      </div>
      <div className="flex @max-2xl:w-full items-center gap-2">
        <Tabs
          className="mr-auto"
          label="Project views"
          tabs={TABS}
          active={view}
          onChange={(tab) => (tab === "chats" ? navigation.openPortal() : navigation.openSources())}
        />
        {isOwner && (
          <>
            <Button icon={<UserPlus />} onClick={() => setSharing(true)}>
              Share
            </Button>
            <ShareProjectDialog open={isSharing} onClose={() => setSharing(false)} project={project} />
          </>
        )}
        <Menu
          label="Project options"
          placement="bottom-end"
          trigger={<IconButton label="Project options" icon={<Ellipsis />} disabled={options.length === 0} />}
          entries={options}
        />
      </div>
    </header>
  );
}
