import { createContext, use } from "react";
import { together } from "#lib/store";
import type { ProjectsInputs } from "../../chatInputs";
import { createChats } from "./chats";
import { createComposer } from "./composer";
import { createNavigation } from "./navigation";
import { createProjectActions } from "./projectActions";
import { createProjectsState } from "./projectsPageState";
import { createSources } from "./sources";

/** All that the page holds and does. Nothing outlives it but the snapshot, the drafts, and the questions that are under way. */
export function createProjectsPage(inputs: ProjectsInputs) {
  const state = createProjectsState(inputs);
  const composer = createComposer(state);
  const navigation = createNavigation(state, composer);
  const sources = createSources(state, navigation);
  const chats = createChats(state, composer);
  return {
    ...state,
    composer,
    navigation,
    sources,
    chats,
    actions: createProjectActions(state, navigation, sources),
    follow: () => together(navigation.follow(), chats.follow(), composer.dropFiles),
  };
}

type Page = ReturnType<typeof createProjectsPage>;

export const ProjectsPageContext = createContext<Page | null>(null);
export const useProjectsPage = () => use(ProjectsPageContext) as Page;
