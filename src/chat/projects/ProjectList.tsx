import { ChevronRight, Plus } from "lucide-react";
import { classNames, IconButton, SkeletonText, useStore } from "#kit";
import type { Project } from "#lib/records/projects";
import { ROW_BUTTON_CLASS, rowLook } from "../sidebar/rows";
import { ChatRows } from "./chats/ChatRows";
import { ProjectIcon } from "./icons";
import { dotted, projectOwnerName, projectProfileLabel } from "./model/labels";
import { useProjectsPage } from "./page/projectsPage";

export function ProjectList() {
  const page = useProjectsPage();
  const projects = useStore(page.known, (known) => known.projects);
  const isAwaited = useStore(page.status, (status) => status.isListAwaited);
  return (
    <aside
      aria-label="Project list"
      className="w-[clamp(220px,24%,300px)] shrink-0 overflow-y-auto border-line border-r p-2.5 max-[640px]:max-h-[30%] max-[640px]:w-full max-[640px]:border-r-0 max-[640px]:border-b"
    >
      <button
        type="button"
        data-tooltip="Create project"
        disabled={!page.isConnected}
        onClick={() => page.actions.showCreateDialog(true)}
        className={classNames(ROW_BUTTON_CLASS, "mb-2 w-full disabled:opacity-45", rowLook(false))}
      >
        <Plus className="size-4!" />
        New project
      </button>
      {projects.length > 0 ? (
        <ul aria-label="Projects" className="space-y-0.5">
          {projects.map((project) => (
            <ProjectRow key={project.id} project={project} />
          ))}
        </ul>
      ) : isAwaited ? (
        <SkeletonText className="p-2.5" />
      ) : (
        <p className="px-2.5 text-faint text-xs">No projects yet.</p>
      )}
    </aside>
  );
}

function ProjectRow({ project }: { project: Project }) {
  const { place, navigation, inputs } = useProjectsPage();
  const { id, name, icon, isShared } = project;
  const isSelected = useStore(place, ({ projectId }) => projectId === id);
  const isExpanded = useStore(navigation.expandedIds, (ids) => ids.includes(id));
  const profile = useStore(inputs.profiles, (profiles) => projectProfileLabel(project, profiles));
  return (
    <li>
      <div className={classNames("flex items-center rounded-m", rowLook(isSelected))}>
        <button
          type="button"
          aria-current={isSelected || undefined}
          data-tooltip={dotted(name, profile, isShared && `Shared by ${projectOwnerName(project)}`)}
          onClick={() => navigation.selectProject(id)}
          className={ROW_BUTTON_CLASS}
        >
          <ProjectIcon iconId={icon} className="size-4!" />
          <span className="truncate font-[520]">{name}</span>
        </button>
        <IconButton
          size="s"
          label={isExpanded ? "Collapse chats" : "Expand chats"}
          aria-expanded={isExpanded}
          icon={
            <ChevronRight className={classNames("size-4! transition-transform", isExpanded && "rotate-90")} />
          }
          onClick={() => navigation.toggleExpanded(id)}
          className="mr-0.5"
        />
      </div>
      {isExpanded && (
        <div className="mt-1 mb-2 ml-4.5 border-line border-l pl-1.5">
          <ChatRows project={project} list="side" />
        </div>
      )}
    </li>
  );
}
