/** A person's Google calendars and unread mail. The window never speaks to Google, and never sees a token. */
import type { GoogleApi } from "#lib/api/google";
import type { GoogleAccount } from "#lib/records/google";
import { toCount, trimmedText } from "#lib/values";
import { refuse } from "../../frame/refusals";
import type { AccountCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { listEvents } from "./calendar";
import { CALENDAR_SCOPE, type GoogleDoor, openGoogleDoor } from "./door";
import type { GoogleLink } from "./googleRecords";
import { linkingRoutes } from "./linking";
import { openMailbox } from "./mail";

const MOST_THREADS = 50;
const LONGEST_RANGE_MS = 366 * 86_400_000;

/** The person, and perhaps one of their accounts. */
type LinkCall = Pick<AccountCall, "account"> & { query: { readonly integrationId?: string } };

async function describeAccount(door: GoogleDoor, link: GoogleLink): Promise<GoogleAccount> {
  const { id, googleEmail, scopes } = link;
  const calendarSyncEnabled = scopes.includes(CALENDAR_SCOPE);
  // Google's page lets people tick what they grant, and begins with nothing ticked.
  const missing = calendarSyncEnabled
    ? ""
    : `Access to the calendar of ${googleEmail} was not granted. Connect this account again.`;
  return { id, googleEmail, scopes, calendarSyncEnabled, error: (await door.refusalOf(link)) || missing };
}

function sum<Item>(items: Item[], count: (item: Item) => number): number {
  return items.reduce((total, item) => total + count(item), 0);
}

export function googleRoutes(server: Server): void {
  const { routes, data, write, settings } = server;
  const door = settings.google && openGoogleDoor(settings.google);
  linkingRoutes(server, door);

  /** The caller's own: the one that the address names, else all. */
  function linksOf({ account, query }: LinkCall): GoogleLink[] {
    const own = door ? data.googleLinks.list({ clientId: account.id }) : [];
    const wantedId = trimmedText(query.integrationId);
    const links = own.filter(({ id }) => !wantedId || id === wantedId);
    if (wantedId && links.length === 0) throw refuse(404, "This Google account is no longer connected.");
    return links;
  }

  /** An account that fails does not hide the others. Only when all fail, the failure is the answer. */
  async function fromEach<Answer>(
    call: LinkCall,
    ask: (google: GoogleDoor, link: GoogleLink) => Promise<Answer>,
  ) {
    const outcomes = door ? await Promise.allSettled(linksOf(call).map((link) => ask(door, link))) : [];
    const [first] = outcomes;
    const answers = outcomes.flatMap((outcome) => (outcome.status === "fulfilled" ? [outcome.value] : []));
    if (answers.length === 0 && first?.status === "rejected") throw first.reason;
    return answers;
  }

  const changeThread =
    (change: "markRead" | "trash") =>
    async ({ params, ...call }: LinkCall & { params: { id: string } }) => {
      const links = linksOf(call);
      if (!door || links.length !== 1)
        throw refuse(400, "Name the Google account that the thread belongs to.");
      await openMailbox(door, links[0]!)[change](params.id);
    };

  routes.account<GoogleApi>(
    {
      async "GET /api/integrations/google/status"(call) {
        const accounts = await fromEach(call, describeAccount);
        return { connected: accounts.length > 0, accounts };
      },
      async "DELETE /api/integrations/google/disconnect"(call) {
        for (const link of linksOf(call)) {
          // While Google cannot be told, the link stays: without its token nobody could revoke it later.
          await door?.revoke(link);
          write(() => data.googleLinks.remove({ clientId: link.clientId, id: link.id }));
        }
      },
      async "GET /api/integrations/google/calendar/events"(call) {
        const [from, to] = [Date.parse(call.query.timeMin ?? ""), Date.parse(call.query.timeMax ?? "")];
        if (!(from < to && to - from <= LONGEST_RANGE_MS))
          throw refuse(400, "Name a range of a year at most.");
        const calendars = await fromEach(call, async (google, link) =>
          link.scopes.includes(CALENDAR_SCOPE) ? listEvents(google, link, from, to) : [],
        );
        return { events: calendars.flat() };
      },
      async "GET /api/integrations/gmail/unread-count"(call) {
        const counts = await fromEach(call, (google, link) => openMailbox(google, link).unreadCount());
        return {
          threadsUnread: sum(counts, (count) => count.threadsUnread),
          messagesUnread: sum(counts, (count) => count.messagesUnread),
        };
      },
      async "GET /api/integrations/gmail/threads"(call) {
        const { query } = call;
        const maxResults = Math.min(MOST_THREADS, toCount(query.maxResults) || 10);
        const wanted = {
          maxResults,
          labelId: trimmedText(query.labelId),
          pageToken: trimmedText(query.pageToken),
        };
        const pages = await fromEach(call, (google, link) => openMailbox(google, link).listThreads(wanted));
        const [only] = pages;
        if (only && pages.length === 1) return only;
        // Of several mailboxes: the first page of each, and no next one.
        return {
          threads: pages.flatMap(({ threads }) => threads).sort((a, b) => b.date.localeCompare(a.date)),
          nextPageToken: "",
          unreadThreadsTotal: sum(pages, (page) => page.unreadThreadsTotal),
          unreadMessagesTotal: sum(pages, (page) => page.unreadMessagesTotal),
          resultSizeEstimate: sum(pages, (page) => page.resultSizeEstimate),
        };
      },
      "POST /api/integrations/gmail/threads/:id/mark-read": changeThread("markRead"),
      "POST /api/integrations/gmail/threads/:id/trash": changeThread("trash"),
    },
    {
      "DELETE /api/integrations/google/disconnect": { waits: true },
      "POST /api/integrations/gmail/threads/:id/mark-read": { waits: true },
      "POST /api/integrations/gmail/threads/:id/trash": { waits: true },
    },
  );
}
