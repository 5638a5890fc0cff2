/*
 * Shows the projects page for the current workspace. One object, built when the module loads,
 * hands the page its stores and server calls; the view itself reads just the derived workspace, to
 * tell one workspace from another.
 */
import { useStore } from "#kit";
import { derive } from "#lib/store";
import type { ProjectsInputs } from "../../chat/chatInputs";
import { ProjectsPage } from "../../chat/projects/ProjectsPage";
import type { ProjectQuestion } from "../../chat/projects/page/questions";
import { sendEdit } from "../edits";
import { registeredInterviews } from "../interviews/interviews";
import { profiles } from "../profiles/profiles";
import { askWorkspace, syncState } from "../session/connection";
import { sessionGroup } from "../session/session";
import { workspaceStore } from "../stores";

const inputs: ProjectsInputs = {
  questions: workspaceStore<readonly ProjectQuestion[]>(() => []),
  workspace: derive([syncState, sessionGroup], ({ serverUrl, clientId }, group) => ({
    serverUrl,
    clientId,
    orgId: group?.id ?? "",
  })),
  ask: askWorkspace,
  sendEdit,
  interviews: registeredInterviews,
  profiles,
};

export function ProjectsView() {
  const { serverUrl, clientId, orgId } = useStore(inputs.workspace);
  // Another server, client or group gives another key, so the page is mounted anew and keeps no
  // local state from before.
  return <ProjectsPage key={`${serverUrl} ${clientId} ${orgId}`} inputs={inputs} />;
}
