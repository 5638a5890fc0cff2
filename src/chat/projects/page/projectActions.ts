import { dataIn, returned } from "#client/chat/envelope";
import { buildCaptionGroupsFromInterviews, DEFAULT_PROJECT_ICON } from "#lib/projects";
import type { CaptionGroup } from "#lib/records/projects";
import { createStore, patchStore } from "#lib/store";
import { captionGroupProjectName, profileOptionLabel } from "../model/labels";
import type { Navigation } from "./navigation";
import type { ProjectsState } from "./projectsPageState";
import type { Sources } from "./sources";

export const NO_CAPTION_GROUP = "__empty__";
const BLANK_FORM = {
  isOpen: false,
  name: "",
  icon: DEFAULT_PROJECT_ICON,
  profileId: "",
  captionGroupId: NO_CAPTION_GROUP,
};

export function createProjectActions(state: ProjectsState, navigation: Navigation, sources: Sources) {
  const { ask, isConnected, runProjectAction } = state;
  const { reloadProjects } = navigation;
  const form = createStore(BLANK_FORM);
  const captionGroups = createStore<readonly CaptionGroup[]>([]);
  const findGroup = (groupId: string) => captionGroups.get().find(({ id }) => id === groupId);

  /** Where the server names none, the interviews at hand do. */
  async function loadCaptionGroupChoices(): Promise<void> {
    const { captionGroups: named } = isConnected
      ? await dataIn(ask("GET /api/projects/caption-groups")).catch(() => ({ captionGroups: [] }))
      : {};
    const groups = named?.length ? named : buildCaptionGroupsFromInterviews(state.inputs.interviews.get());
    const profiles = state.inputs.profiles.get();
    captionGroups.set(
      groups.map((group) => {
        // By their own name, as the project names them: one label may be that of ten people.
        const profile = profiles.find(({ id }) => id === group.profileId);
        return profile ? { ...group, profileName: profileOptionLabel(profile) } : group;
      }),
    );
    if (!findGroup(form.get().captionGroupId)) patchStore(form, { captionGroupId: NO_CAPTION_GROUP });
  }

  async function create(): Promise<void> {
    const { icon, captionGroupId, ...chosen } = form.get();
    const [name, group] = [chosen.name.trim(), findGroup(captionGroupId)];
    const profileId = group?.profileId || chosen.profileId;
    if (!isConnected) throw new Error("Sign in and enable sync with a backend URL before creating projects.");
    if (!name) throw new Error("Enter a project name first.");
    if (!profileId) throw new Error("Select a profile for this project.");
    const anchor = group && {
      interviewId: group.interviewId,
      captionSessionId: group.sessionId,
      chainRootId: group.chainRootId,
    };
    const created = await dataIn(ask("POST /api/projects", { body: { name, icon, profileId, ...anchor } }));
    const project = returned(created.project, "Create project succeeded but no project was returned.");
    form.set(BLANK_FORM);
    await reloadProjects();
    navigation.selectProject(project.id);
    patchStore(sources.journal, { dayKey: sources.todayKey });
  }

  const changeProject = (change: (projectId: string) => Promise<unknown>) =>
    runProjectAction(async () => {
      await change(state.place.get().projectId);
      await reloadProjects();
    });

  return {
    form,
    captionGroups,
    showCreateDialog(isOpen: boolean): void {
      state.showError("");
      patchStore(form, { isOpen });
      if (isOpen) void loadCaptionGroupChoices();
    },
    /** It proposes a name, too, but not in place of one that was typed. */
    chooseAnchor(captionGroupId: string): void {
      const group = findGroup(captionGroupId);
      const { name, profileId } = form.get();
      const isTyped =
        name.trim() && !captionGroups.get().some((known) => captionGroupProjectName(known) === name);
      patchStore(form, {
        captionGroupId,
        ...(group && {
          name: isTyped ? name : captionGroupProjectName(group),
          profileId: group.profileId || profileId,
        }),
      });
    },
    create: () => runProjectAction(create),
    changeIcon: (icon: string) =>
      changeProject((projectId) => ask("PATCH /api/projects/:projectId", { projectId, body: { icon } })),
    syncHiringPath: () =>
      changeProject(async (projectId) => {
        await navigation.syncHiringPath(projectId);
        await state.loadProjectMaterials(projectId);
      }),
    deleteSelected: () =>
      changeProject(async (projectId) => {
        await ask("DELETE /api/projects/:projectId", { projectId });
        const next = state.known.get().projects.find(({ id }) => id !== projectId);
        if (state.place.get().projectId === projectId) navigation.selectProject(next?.id ?? "");
      }),
  };
}
