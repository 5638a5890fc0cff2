import { FolderKanban, Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { Alert, Button, EmptyState, ErrorState, PageHeader, SkeletonText, TabPanel, useStore } from "#kit";
import type { ProjectsInputs } from "../chatInputs";
import { ChatPortal } from "./chats/ChatPortal";
import { ChatThread } from "./chats/ChatThread";
import { CreateProjectDialog } from "./dialogs/CreateProjectDialog";
import { lostProjectNotice } from "./model/labels";
import { ProjectHeader } from "./ProjectHeader";
import { ProjectList } from "./ProjectList";
import { createProjectsPage, ProjectsPageContext, useProjectsPage } from "./page/projectsPage";
import { MaterialEditor } from "./sources/MaterialEditor";
import { SourcesView } from "./sources/SourcesView";
import "../chat.css";

/** For one workspace: another one needs another `key`. */
export function ProjectsPage({ inputs }: { inputs: ProjectsInputs }) {
  const [page] = useState(() => createProjectsPage(inputs));
  useEffect(page.follow, []);
  return (
    <ProjectsPageContext value={page}>
      <PageHeader
        icon={<FolderKanban />}
        title="Projects"
        subtitle="Profile workspaces for project chat and hiring-path sources"
      >
        <Button
          icon={<Plus />}
          tooltip="Create project"
          disabled={!page.isConnected}
          onClick={() => page.actions.showCreateDialog(true)}
        >
          New project
        </Button>
      </PageHeader>
      {!page.isConnected && (
        <Alert tone="info" className="mx-5 mb-3">
          Sign in and enable workspace sync to use Projects.
        </Alert>
      )}
      <div className="flex min-h-0 flex-1 border-line border-t max-[640px]:flex-col">
        <ProjectList />
        <div className="@container flex min-h-0 min-w-0 flex-1 flex-col">
          <SelectedProject />
        </div>
      </div>
      <CreateProjectDialog />
      <MaterialEditor />
    </ProjectsPageContext>
  );
}

function SelectedProject() {
  const page = useProjectsPage();
  const project = useStore(page.project);
  const isLost = useStore(page.known, ({ projects }) => projects.every(({ id }) => id !== project?.id));
  const { view, chatId } = useStore(page.place);
  const isThinking = useStore(page.chats.thinking);
  const { error, isListAwaited } = useStore(page.status);
  const isCreating = useStore(page.actions.form, (form) => form.isOpen);
  const isEditing = useStore(page.sources.edited, Boolean);
  // A dialog that is open shows the error itself.
  const shownError = isCreating || isEditing ? "" : error;

  if (!project) {
    if (isListAwaited) return <SkeletonText className="m-6 max-w-120" />;
    const retry = () => page.runProjectAction(page.navigation.reloadProjects);
    if (shownError) return <ErrorState title={shownError} onRetry={retry} className="m-auto" />;
    return (
      <EmptyState icon={<FolderKanban />} title="Select a project" className="m-auto">
        Pick a project from the list or create one for a profile.
      </EmptyState>
    );
  }
  return (
    <>
      <ProjectHeader key={project.id} project={project} />
      {isLost && (
        <Alert className="mx-5 mt-3 shrink-0">
          {lostProjectNotice(project)} What you typed can't be saved; copy what you still need.
        </Alert>
      )}
      {shownError && <Alert className="mx-5 mt-3 shrink-0">{shownError}</Alert>}
      <TabPanel tab={view} className="flex min-h-0 flex-1 flex-col">
        {view === "sources" ? (
          <SourcesView />
        ) : chatId || isThinking ? (
          <ChatThread key={chatId} chatId={chatId} />
        ) : (
          <ChatPortal project={project} isLost={isLost} />
        )}
      </TabPanel>
    </>
  );
}
