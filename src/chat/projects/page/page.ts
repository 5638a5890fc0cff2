import { createContext, use } from "react";
import { together } from "../../../lib/store";
import type { ProjectsInputs } from "../../inputs";
import { createChats } from "./chats";
import { createComposer } from "./composer";
import { createNavigation } from "./navigation";
import { createProjectActions } from "./projectActions";
import { createSources } from "./sources";
import { createProjectsState } from "./state";

/** All that the page holds and does. Nothing but the snapshot outlives it. */
export function createProjectsPage(inputs: ProjectsInputs) {
  const state = createProjectsState(inputs);
  const composer = createComposer(state);
  const navigation = createNavigation(state, composer);
  const sources = createSources(state, navigation);
  return {
    ...state,
    composer,
    navigation,
    sources,
    chats: createChats(state, composer),
    actions: createProjectActions(state, navigation, sources),
    follow: () => together(sources.follow(), navigation.follow(), composer.stop),
  };
}

type Page = ReturnType<typeof createProjectsPage>;

export const ProjectsPageContext = createContext<Page | null>(null);
export const useProjectsPage = () => use(ProjectsPageContext) as Page;
