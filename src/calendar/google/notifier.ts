import { openExternalLink } from "#client/externalLinks";
import { deliverSystemNotification } from "#client/notifications/desktop";
import type { GmailThread } from "#lib/records/google";
import type { SyncTarget } from "#lib/records/session";
import { fetchGmailThreads } from "./client";
import { gmailThreadWebUrl } from "./mail";
import { readAnnouncedThreads, writeAnnouncedThreads } from "./memory";

const CHECK_INTERVAL_MS = 90_000;
const THREADS_PER_CHECK = 20;
/** The date of a mail is Google's, and this device's clock may be ahead. */
const CLOCK_LEEWAY_MS = 10 * 60_000;

function announce(thread: GmailThread): void {
  deliverSystemNotification({
    dedupeKey: `gmail-unread:${thread.id}`,
    title: "New unread email",
    body: `${thread.fromName}: ${thread.subject}`,
    // The notice is gone by then, and has nowhere to say that the browser did not open.
    onClick: () => void openExternalLink(gmailThreadWebUrl(thread)).catch(() => {}),
  });
}

/** Tells of mail that arrives from now on. Returns what ends it. */
export function startGmailUnreadNotifier(person: SyncTarget): () => void {
  const announced = readAnnouncedThreads(person);
  const since = Date.now() - CLOCK_LEEWAY_MS;
  // Old mail comes into sight late when newer mail is read, or when its account did not answer at first.
  const isOld = ({ date }: GmailThread) => Date.parse(date) < since;
  let isSeeded = false;
  let isStopped = false;

  const check = async () => {
    // After a failure the next check runs on time.
    const page = await fetchGmailThreads(person.serverUrl, {
      maxResults: THREADS_PER_CHECK,
      labelId: "UNREAD",
    }).catch(() => null);
    if (!page || isStopped) return;
    for (const thread of page.threads) {
      if (isSeeded && !announced.has(thread.id) && !isOld(thread)) announce(thread);
      announced.add(thread.id);
    }
    isSeeded = true;
    writeAnnouncedThreads(person, announced);
  };

  void check();
  const timer = setInterval(check, CHECK_INTERVAL_MS);
  return () => {
    isStopped = true;
    clearInterval(timer);
  };
}
