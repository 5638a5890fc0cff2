/** What the small inbox says of its mail. */

import { dayKeyInZone, parseInstant } from "#client/time/zones";
import type { GmailThread } from "#lib/records/google";

/** By its address, for the browser may be signed in to several accounts, in any order. */
export function gmailThreadWebUrl({ id, googleEmail }: Pick<GmailThread, "id" | "googleEmail">): string {
  const account = googleEmail ? `?authuser=${encodeURIComponent(googleEmail)}` : "u/0/";
  return `https://mail.google.com/mail/${account}#inbox/${encodeURIComponent(id)}`;
}

export function formatMailDate(text: string, now: Date, timeZone: string): string {
  const date = parseInstant(text);
  if (!date) return text;
  const day = dayKeyInZone(date, timeZone);
  const today = dayKeyInZone(now, timeZone);
  if (day === today) return date.toLocaleTimeString([], { hour: "numeric", minute: "2-digit", timeZone });
  const year = day.slice(0, 4) === today.slice(0, 4) ? undefined : "numeric";
  return date.toLocaleDateString([], { month: "short", day: "numeric", year, timeZone });
}

export function gmailPagingSummary(page: {
  totalUnreadThreads: number;
  pageIndex: number;
  pageSize: number;
  threadsOnPage: number;
  hasNextPage: boolean;
}) {
  const { totalUnreadThreads, pageIndex, pageSize, threadsOnPage, hasNextPage } = page;
  const hasRange = threadsOnPage > 0;
  const currentPage = pageIndex + 1;
  const rangeEnd = pageIndex * pageSize + threadsOnPage;
  const threadTotal = totalUnreadThreads || (hasRange ? rangeEnd + Number(hasNextPage) : 0);
  const totalPages = Math.max(Math.ceil(threadTotal / pageSize), hasRange ? currentPage : 1);
  return { threadTotal, currentPage, totalPages, rangeStart: pageIndex * pageSize + 1, rangeEnd, hasRange };
}
