/** Gmail's inbox. What is archived, junk or in the trash is neither listed nor counted. */
import { mapWithConcurrency } from "#lib/concurrency";
import type { GmailThread, GmailThreadsPage, GmailUnreadCount } from "#lib/records/google";
import { parseInstant } from "#lib/time/zonedDates";
import { asList, asRecord, asText, distinctTexts, toCount, trimmedText } from "#lib/values";
import { Refusal, refuse } from "../../frame/refusals";
import { type GoogleDoor, type GoogleRequest, MAIL_SCOPE } from "./door";
import type { GoogleLink } from "./googleRecords";

/** Google limits the calls of one mailbox at a time. */
const THREADS_AT_ONCE = 5;

function readThread(id: string, thread: Record<string, unknown>, { googleEmail }: GoogleLink): GmailThread {
  const messages = asList(thread.messages).map(asRecord);
  const last =
    messages.findLast(({ labelIds }) => asList(labelIds).includes("UNREAD")) ?? messages.at(-1) ?? {};
  const headers = asList(asRecord(last.payload).headers).map(asRecord);
  const header = (wanted: string) =>
    trimmedText(headers.find(({ name }) => asText(name).toLowerCase() === wanted)?.value);
  const from = header("from");
  const bracket = from.lastIndexOf("<");
  const fromEmail = from.slice(bracket + 1).replace(">", "");
  const labelIds = distinctTexts(messages.flatMap((message) => asList(message.labelIds)));
  return {
    id,
    googleEmail,
    snippet: asText(last.snippet),
    subject: header("subject"),
    from,
    fromName: from.slice(0, Math.max(0, bracket)).replaceAll('"', "").trim() || fromEmail,
    fromEmail,
    date: parseInstant(Number(last.internalDate))?.toISOString() ?? header("date"),
    unread: labelIds.includes("UNREAD"),
    starred: labelIds.includes("STARRED"),
    important: labelIds.includes("IMPORTANT"),
    hasAttachment: messages.some(({ payload }) => asRecord(payload).mimeType === "multipart/mixed"),
    messageCount: messages.length,
    labelIds,
    messageId: asText(last.id),
  };
}

/** The id becomes part of an address. */
function threadPath(id: string): string {
  if (!/^[\w-]+$/.test(id)) throw refuse(404, "Google no longer has this.");
  return `threads/${id}`;
}

export interface ThreadsWanted {
  maxResults: number;
  labelId: string;
  pageToken: string;
}

export function openMailbox(door: GoogleDoor, link: GoogleLink) {
  const ask = async (path: string, request?: GoogleRequest) => {
    if (!link.scopes.includes(MAIL_SCOPE)) {
      throw refuse(
        403,
        `Access to the mail of ${link.googleEmail} was not granted. Connect this account again.`,
      );
    }
    return door.ask(link, `/gmail/v1/users/me/${path}`, request);
  };

  async function unreadCount(): Promise<GmailUnreadCount> {
    const { threadsUnread, messagesUnread } = await ask("labels/INBOX");
    return { threadsUnread: toCount(threadsUnread), messagesUnread: toCount(messagesUnread) };
  }

  async function loadThread(id: string): Promise<GmailThread[]> {
    const headers = ["From", "Subject", "Date"].map((name): [string, string] => ["metadataHeaders", name]);
    try {
      return [
        readThread(id, await ask(threadPath(id), { query: [["format", "metadata"], ...headers] }), link),
      ];
    } catch (error) {
      // Deleted since it was listed.
      if (error instanceof Refusal && error.status === 404) return [];
      throw error;
    }
  }

  async function listThreads({ maxResults, labelId, pageToken }: ThreadsWanted): Promise<GmailThreadsPage> {
    const query: [string, string][] = [
      ["maxResults", String(maxResults)],
      ["labelIds", "INBOX"],
      ["labelIds", labelId],
      ["pageToken", pageToken],
    ];
    const [listed, counts] = await Promise.all([
      ask("threads", { query: query.filter(([, value]) => value) }),
      unreadCount(),
    ]);
    const ids = distinctTexts(asList(listed.threads).map((thread) => asRecord(thread).id)).slice(
      0,
      maxResults,
    );
    return {
      threads: (await mapWithConcurrency(ids, THREADS_AT_ONCE, loadThread)).flat(),
      nextPageToken: asText(listed.nextPageToken),
      unreadThreadsTotal: counts.threadsUnread,
      unreadMessagesTotal: counts.messagesUnread,
      resultSizeEstimate: toCount(listed.resultSizeEstimate),
    };
  }

  return {
    unreadCount,
    listThreads,
    markRead: (id: string) => ask(`${threadPath(id)}/modify`, { body: { removeLabelIds: ["UNREAD"] } }),
    trash: (id: string) => ask(`${threadPath(id)}/trash`, { body: {} }),
  };
}
