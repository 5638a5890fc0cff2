import type {
  GmailThreadsPage,
  GmailUnreadCount,
  GoogleCalendarEvent,
  GoogleIntegrationStatus,
} from "../records/google";
import type { Nothing, Unparsed } from "./kinds";

/** One of the person's linked accounts; all of them when it is left out. */
interface OfAccount {
  integrationId?: string;
}

export interface GoogleApi {
  "GET /api/integrations/google/status": { query: OfAccount; reply: GoogleIntegrationStatus };
  "DELETE /api/integrations/google/disconnect": { query: OfAccount };
  "GET /api/integrations/google/calendar/events": {
    query: OfAccount & { timeMin: string; timeMax: string };
    reply: { events: GoogleCalendarEvent[] };
  };
  "GET /api/integrations/gmail/unread-count": { query: OfAccount; reply: GmailUnreadCount };
  "GET /api/integrations/gmail/threads": {
    query: OfAccount & { maxResults?: number; labelId?: string; pageToken?: string };
    reply: GmailThreadsPage;
  };
  "POST /api/integrations/gmail/threads/:id/mark-read": { query: OfAccount; body: Nothing };
  "POST /api/integrations/gmail/threads/:id/trash": { query: OfAccount; body: Nothing };
}

export interface GoogleLinkingApi {
  /** The address is for the system's browser, and the state is polled with. */
  "POST /api/integrations/google/connect/start": {
    body: { addAccount: boolean };
    reply: { ok?: true; authUrl?: string; state?: string; error?: string };
  };
}

/** While an account is being linked. Whoever knows the state may ask. */
export interface GoogleConnectApi {
  "GET /api/integrations/google/connect/poll": {
    query: { state: string };
    reply: { status: "pending" | "expired" | "linked" | "error"; googleEmail?: string; error?: string };
  };
  "POST /api/integrations/google/connect/cancel": { body: { state: string } };
}

/** The pages that the person's browser comes back to. No window asks for them. */
export interface GoogleReturnApi {
  "GET /api/integrations/google/callback": { query: { state?: string; code?: string }; reply: Unparsed };
  "POST /api/integrations/google/callback": { body: { page: string; answer: "yes" | "no" }; reply: Unparsed };
}
