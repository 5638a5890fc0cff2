/** What the parts of the chat's page share. It lives for as long as the view is shown. */
import { userFacingError } from "#lib/backend/errors";
import { roleAllows } from "#lib/people/groupRoles";
import { createStore, derive, patchStore } from "#lib/store";
import type { TeamChatInputs } from "../chatInputs";

export type ChatSidebarView = "channels" | "threads" | "drafts" | "directories";

interface PageView {
  sidebarView: ChatSidebarView;
  selectedChannelId: string | null;
  /** It has taken the place of one that is gone, and nobody asked for it. */
  isSubstitute: boolean;
  showMembers: boolean;
  /** The person whom the directory marks. */
  highlightedClientId: string | null;
  /** The list of channels is being asked for. */
  isLoading: boolean;
  /** Something is being changed. */
  isBusy: boolean;
  /** The page's one line for what went wrong. */
  error: string | null;
}

export type PageState = ReturnType<typeof createPageState>;

export function createPageState({ sync, written, group, askPerson, sendEdit }: TeamChatInputs) {
  const view = createStore<PageView>({
    sidebarView: "channels",
    selectedChannelId: null,
    isSubstitute: false,
    showMembers: false,
    highlightedClientId: null,
    isLoading: true,
    isBusy: false,
    error: null,
  });
  const selectedChannelId = derive([view], (state) => state.selectedChannelId);
  const selectedChannel = derive([sync.directory, selectedChannelId], ({ channels }, selected) =>
    channels.find(({ id }) => id === selected),
  );
  const rights = derive([group], ({ orgRole }) => ({
    canCreate: roleAllows(orgRole, "chat", "create"),
    canUpdate: roleAllows(orgRole, "chat", "update"),
    canDelete: roleAllows(orgRole, "chat", "delete"),
  }));

  const showError = (error: string | null) => patchStore(view, { error });
  const showFailure = (failure: unknown) => showError(userFacingError(failure) ?? "");

  /** Answers whether it worked; why not is on the error line. */
  async function attempt(action: () => Promise<unknown>): Promise<boolean> {
    showError(null);
    try {
      await action();
      return true;
    } catch (failure) {
      showFailure(failure);
      return false;
    }
  }

  let running = 0;
  async function whileBusy<Result>(action: () => Promise<Result>): Promise<Result> {
    patchStore(view, { isBusy: ++running > 0 });
    try {
      return await action();
    } finally {
      patchStore(view, { isBusy: --running > 0 });
    }
  }

  const attemptBusy = (action: () => Promise<unknown>) => whileBusy(() => attempt(action));

  return {
    sync,
    written,
    group,
    askPerson,
    sendEdit,
    view,
    selectedChannelId,
    selectedChannel,
    rights,
    showError,
    showFailure,
    attempt,
    attemptBusy,
    whileBusy,
  };
}
