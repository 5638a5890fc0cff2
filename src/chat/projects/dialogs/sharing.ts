import type { Ask } from "#client/backend/callServer";
import { dataIn, returned } from "#client/chat/envelope";
import { userFacingError } from "#lib/backend/errors";
import type { Person } from "#lib/records/groups";
import type { ProjectShare } from "#lib/records/projects";
import { createStore, patchStore } from "#lib/store";

const TYPING_PAUSE_MS = 250;

/** What the share dialog of one project holds and does. A list is null while it loads. */
export function createSharing(ask: Ask, projectId: string) {
  const state = createStore({
    shares: null as ProjectShare[] | null,
    teammates: null as Person[] | null,
    search: "",
    isWorking: false,
    error: "",
  });
  let pause: ReturnType<typeof setTimeout> | undefined;
  let searches = 0;
  const errorOf = (failure: unknown, fallback: string) => userFacingError(failure, fallback) || fallback;
  const sharesBut = (clientId: string) =>
    (state.get().shares ?? []).filter((share) => share.collaboratorClientId !== clientId);

  async function loadShares(): Promise<void> {
    patchStore(state, { shares: null, error: "" });
    try {
      const { shares = [] } = await dataIn(ask("GET /api/projects/:projectId/shares", { projectId }));
      patchStore(state, { shares });
    } catch (failure) {
      patchStore(state, { shares: [], error: errorOf(failure, "Failed to load shares.") });
    }
  }

  async function loadTeammates(): Promise<void> {
    const search = ++searches;
    patchStore(state, { teammates: null });
    const query = { search: state.get().search.trim() || undefined };
    const address = "GET /api/projects/:projectId/shareable-users";
    const found = await dataIn(ask(address, { projectId, query })).then(
      ({ users = [] }) => ({ teammates: users }),
      (failure) => ({ teammates: [], error: errorOf(failure, "Failed to load teammates.") }),
    );
    if (search === searches) patchStore(state, found);
  }

  function loadTeammatesSoon(): void {
    clearTimeout(pause);
    pause = setTimeout(loadTeammates, state.get().search.trim() ? TYPING_PAUSE_MS : 0);
  }

  async function work(fallback: string, change: () => Promise<void>): Promise<void> {
    patchStore(state, { isWorking: true, error: "" });
    await change().catch((failure) => patchStore(state, { error: errorOf(failure, fallback) }));
    patchStore(state, { isWorking: false });
  }

  return {
    state,
    /** Answers what to do when the dialog closes. */
    open(): () => void {
      void loadShares();
      loadTeammatesSoon();
      return () => clearTimeout(pause);
    },
    searchFor(search: string): void {
      patchStore(state, { search });
      loadTeammatesSoon();
    },
    grant: (person: Person) =>
      work("Could not share project.", async () => {
        const body = { collaboratorClientId: person.clientId };
        const granted = await dataIn(ask("POST /api/projects/:projectId/shares", { projectId, body }));
        const share = returned(granted.share, "Share grant succeeded but no share was returned.");
        patchStore(state, {
          shares: [{ ...share, collaborator: share.collaborator ?? person }, ...sharesBut(person.clientId)],
          teammates: state.get().teammates?.filter(({ clientId }) => clientId !== person.clientId) ?? null,
        });
      }),
    revoke: (clientId: string) =>
      work("Could not remove access.", async () => {
        await ask("DELETE /api/projects/:projectId/shares/:clientId", { projectId, clientId });
        patchStore(state, { shares: sharesBut(clientId) });
        void loadTeammates();
      }),
  };
}
