/** What the server relays of a person's Google accounts. */

export interface GoogleAccount {
  /** The id of the link, not Google's own. */
  id: string;
  googleEmail: string;
  calendarSyncEnabled: boolean;
  scopes: string[];
  /** Why Google no longer lets Kestrova in; "" while it does. */
  error: string;
}

export interface GoogleIntegrationStatus {
  connected: boolean;
  accounts: GoogleAccount[];
}

export interface GoogleCalendarEvent {
  id: string;
  integrationId: string;
  googleEmail: string;
  summary: string;
  description: string;
  location: string;
  htmlLink: string;
  /** Of an event of whole days: its first date, at midnight UTC. */
  startIso: string;
  /** Of an event of whole days: the date after its last. */
  endIso: string;
  allDay: boolean;
}

export interface GmailThread {
  id: string;
  /** The mailbox that it lies in. */
  googleEmail: string;
  snippet: string;
  subject: string;
  from: string;
  fromName: string;
  fromEmail: string;
  date: string;
  unread: boolean;
  starred: boolean;
  important: boolean;
  hasAttachment: boolean;
  messageCount: number;
  labelIds: string[];
  messageId: string;
}

export interface GmailThreadsPage {
  threads: GmailThread[];
  /** "" on the last page. */
  nextPageToken: string;
  unreadThreadsTotal: number;
  unreadMessagesTotal: number;
  resultSizeEstimate: number;
}

export interface GmailUnreadCount {
  threadsUnread: number;
  messagesUnread: number;
}
