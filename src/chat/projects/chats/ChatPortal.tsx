import { useStore } from "#kit";
import type { Project } from "#lib/records/projects";
import { ProjectIcon } from "../icons";
import { dotted, projectProfileLabel } from "../model/labels";
import { useProjectsPage } from "../page/projectsPage";
import { ChatRows } from "./ChatRows";
import { ProjectChatComposer } from "./ProjectChatComposer";

/** Where a new chat begins, and the earlier ones are found. */
export function ChatPortal({ project, isLost }: { project: Project; isLost: boolean }) {
  const profile = useStore(useProjectsPage().inputs.profiles, (profiles) =>
    projectProfileLabel(project, profiles),
  );
  return (
    <div className="min-h-0 flex-1 scroll-pb-20 overflow-y-auto">
      <div className="mx-auto flex max-w-200 flex-col gap-6 px-5 pt-[8vh] pb-20">
        <div className="flex flex-col items-center text-center">
          <span className="mb-3 grid size-14 place-items-center rounded-l bg-accent-soft text-accent-strong">
            <ProjectIcon iconId={project.icon} className="size-6.5!" />
          </span>
          <h3 className="wrap-anywhere font-[650] font-title text-xl leading-tight">{project.name}</h3>
          <p className="mt-1 text-muted">{dotted(profile, project.isShared && "Shared with you")}</p>
        </div>
        <ProjectChatComposer variant="landing" placeholder={`New chat in ${project.name}`} />
        {!isLost && <ChatRows project={project} list="portal" />}
      </div>
    </div>
  );
}
