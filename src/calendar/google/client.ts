/** The server's relay of Google. Nothing in its answers is taken on trust: what is missing gets its default. */
import { callServer } from "#client/backend/callServer";
import type {
  GmailThread,
  GmailThreadsPage,
  GmailUnreadCount,
  GoogleAccount,
  GoogleCalendarEvent,
  GoogleIntegrationStatus,
} from "#lib/records/google";
import { asList, asRecord, asText, distinctTexts, firstText, toCount, trimmedText } from "#lib/values";

const ofAccount = (integrationId: string) => ({
  query: { integrationId: integrationId.trim() || undefined },
});

/** A status without a list of accounts tells of a single one, and only by its address. */
const legacyId = (email: string) => email && `legacy:${email.toLowerCase()}`;

// Accounts

function readAccount(value: unknown): GoogleAccount[] {
  const { id, googleEmail, calendarSyncEnabled, scopes, error } = asRecord(value);
  const account = {
    id: trimmedText(id),
    googleEmail: trimmedText(googleEmail),
    calendarSyncEnabled: calendarSyncEnabled !== false,
    scopes: distinctTexts(scopes),
    error: trimmedText(error),
  };
  return account.id && account.googleEmail ? [account] : [];
}

export function readGoogleStatus(sent: object): GoogleIntegrationStatus {
  const reply = asRecord(sent);
  const legacy = reply.connected === true ? [{ ...reply, id: legacyId(trimmedText(reply.googleEmail)) }] : [];
  const accounts = (Array.isArray(reply.accounts) ? reply.accounts : legacy).flatMap(readAccount);
  return { connected: reply.connected === true || accounts.length > 0, accounts };
}

export async function fetchGoogleIntegrationStatus(serverUrl: string): Promise<GoogleIntegrationStatus> {
  return readGoogleStatus(await callServer({ serverUrl }, "GET /api/integrations/google/status"));
}

export async function startGoogleConnect(serverUrl: string, { addAccount }: { addAccount: boolean }) {
  const body = { addAccount };
  const reply = await callServer({ serverUrl }, "POST /api/integrations/google/connect/start", { body });
  const [authUrl, state] = [asText(reply.authUrl), asText(reply.state)];
  if (reply.ok !== true || !authUrl || !state)
    throw new Error(firstText(reply.error, "Google connect is not available."));
  return { authUrl, state };
}

/** Null until the account is linked. */
export async function pollGoogleConnect(
  serverUrl: string,
  state: string,
): Promise<{ googleEmail: string } | null> {
  const reply = await callServer({ serverUrl }, "GET /api/integrations/google/connect/poll", {
    query: { state },
    skipAuth: true,
  });
  if (reply.status === "pending" || reply.status === "expired") return null;
  if (reply.status === "error") throw new Error(firstText(reply.error, "Google connect failed."));
  return { googleEmail: asText(reply.googleEmail) };
}

export async function cancelGoogleConnect(serverUrl: string, state: string): Promise<void> {
  await callServer({ serverUrl }, "POST /api/integrations/google/connect/cancel", {
    body: { state },
    skipAuth: true,
  });
}

export async function disconnectGoogleAccount(serverUrl: string, integrationId: string): Promise<void> {
  await callServer({ serverUrl }, "DELETE /api/integrations/google/disconnect", ofAccount(integrationId));
}

// Calendars

export function readGoogleEvent(value: unknown): GoogleCalendarEvent[] {
  const sent = asRecord(value);
  const googleEmail = trimmedText(sent.googleEmail);
  const event = {
    id: asText(sent.id),
    integrationId: firstText(sent.integrationId, legacyId(googleEmail)),
    googleEmail,
    summary: firstText(sent.summary, "(No title)"),
    description: asText(sent.description),
    location: asText(sent.location),
    htmlLink: asText(sent.htmlLink),
    startIso: asText(sent.startIso),
    endIso: asText(sent.endIso),
    allDay: sent.allDay === true,
  };
  return event.id && event.startIso && event.integrationId ? [event] : [];
}

export async function fetchGoogleCalendarEvents(
  serverUrl: string,
  query: { timeMin: string; timeMax: string },
): Promise<GoogleCalendarEvent[]> {
  const reply = await callServer({ serverUrl }, "GET /api/integrations/google/calendar/events", { query });
  return asList(reply.events).flatMap(readGoogleEvent);
}

// Mail

export function readGmailThread(value: unknown): GmailThread[] {
  const sent = asRecord(value);
  const from = firstText(sent.from, "Unknown sender");
  const labelIds = distinctTexts(sent.labelIds);
  const thread = {
    id: asText(sent.id),
    googleEmail: trimmedText(sent.googleEmail),
    snippet: asText(sent.snippet),
    subject: firstText(sent.subject, "(No subject)"),
    from,
    fromName: firstText(sent.fromName, from),
    fromEmail: asText(sent.fromEmail),
    date: asText(sent.date),
    unread: sent.unread === true || labelIds.includes("UNREAD"),
    starred: sent.starred === true || labelIds.includes("STARRED"),
    important: sent.important === true || labelIds.includes("IMPORTANT"),
    hasAttachment: sent.hasAttachment === true,
    messageCount: toCount(sent.messageCount) || 1,
    labelIds,
    messageId: asText(sent.messageId),
  };
  return thread.id ? [thread] : [];
}

export async function fetchGmailUnreadCount(
  serverUrl: string,
  integrationId: string,
): Promise<GmailUnreadCount> {
  const reply = await callServer(
    { serverUrl },
    "GET /api/integrations/gmail/unread-count",
    ofAccount(integrationId),
  );
  return { threadsUnread: toCount(reply.threadsUnread), messagesUnread: toCount(reply.messagesUnread) };
}

/** Without an account, those of all accounts. */
export async function fetchGmailThreads(
  serverUrl: string,
  wanted: { maxResults: number; labelId: string; pageToken?: string; integrationId?: string },
): Promise<GmailThreadsPage> {
  const { maxResults, pageToken, labelId, integrationId = "" } = wanted;
  const query = { maxResults, pageToken: pageToken || undefined, labelId, ...ofAccount(integrationId).query };
  const reply = await callServer({ serverUrl }, "GET /api/integrations/gmail/threads", { query });
  return {
    threads: asList(reply.threads).flatMap(readGmailThread),
    nextPageToken: asText(reply.nextPageToken),
    unreadThreadsTotal: toCount(reply.unreadThreadsTotal),
    unreadMessagesTotal: toCount(reply.unreadMessagesTotal),
    resultSizeEstimate: toCount(reply.resultSizeEstimate),
  };
}

export async function markGmailThreadRead(
  serverUrl: string,
  threadId: string,
  integrationId: string,
): Promise<void> {
  await callServer({ serverUrl }, "POST /api/integrations/gmail/threads/:id/mark-read", {
    id: threadId,
    ...ofAccount(integrationId),
    body: {},
  });
}

export async function trashGmailThread(
  serverUrl: string,
  threadId: string,
  integrationId: string,
): Promise<void> {
  await callServer({ serverUrl }, "POST /api/integrations/gmail/threads/:id/trash", {
    id: threadId,
    ...ofAccount(integrationId),
    body: {},
  });
}
