import { Mail, MailOpen, RefreshCw, Trash2, X } from "lucide-react";
import { useEffect, useMemo } from "react";
import {
  Alert,
  Badge,
  Button,
  Clipped,
  classNames,
  IconButton,
  Popover,
  SelectMenu,
  useAppTimeZone,
  useStore,
} from "#kit";
import { counted } from "#lib/counted";
import type { GmailThread } from "#lib/records/google";
import { deviceStorage } from "#lib/storage";
import { openLink } from "../EntryParts";
import { createInbox, type Inbox, PAGE_SIZES } from "./inbox";
import { formatMailDate, gmailPagingSummary, gmailThreadWebUrl } from "./mail";

const THREAD_HEIGHT = 64;
const SIZE_OPTIONS = PAGE_SIZES.map((size) => ({ value: String(size), label: String(size) }));

interface GmailInboxPopoverProps {
  serverUrl: string;
  integrationId: string;
  email: string;
}

/** The count of an account's unread mail, which opens its small inbox. */
export function GmailInboxPopover({ serverUrl, integrationId, email }: GmailInboxPopoverProps) {
  const inbox = useMemo(
    () => createInbox(serverUrl, integrationId, deviceStorage()),
    [serverUrl, integrationId],
  );
  useEffect(() => inbox.followCounts(), [inbox]);
  const unread = useStore(inbox.state, ({ messagesUnread }) => messagesUnread);
  const label = `Unread mail for ${email}`;

  return (
    <span className="relative flex">
      <Popover
        label={label}
        placement="right-start"
        bounds=".calendar-body"
        className="flex w-75 flex-col"
        onOpenChange={(isOpen) => isOpen && inbox.loadPage(0)}
        trigger={
          <IconButton
            size="s"
            label={label}
            tooltip={`Unread mail (${email})`}
            icon={<Mail />}
            className="aria-expanded:bg-accent-soft aria-expanded:text-accent-strong"
          />
        }
      >
        {(close) => <InboxPanel inbox={inbox} email={email} onClose={close} />}
      </Popover>
      <Badge
        count={unread}
        label="unread messages"
        className="pointer-events-none absolute -top-1 -right-1"
      />
    </span>
  );
}

function InboxPanel({ inbox, email, onClose }: { inbox: Inbox; email: string; onClose(): void }) {
  const { threads, threadsUnread, pageSize, isLoading, busyThreadId, error } = useStore(inbox.state);
  // The list has its room before it comes.
  const awaitedHeight = isLoading ? Math.min(pageSize, threadsUnread) * THREAD_HEIGHT : 0;
  return (
    <>
      <div className="flex h-11 shrink-0 items-center border-line border-b pr-1.5 pl-3">
        <Mail className="mr-2 size-4! text-muted" />
        <Clipped className="flex-1 font-semibold">{email}</Clipped>
        <IconButton
          size="s"
          label="Reload inbox"
          icon={<RefreshCw />}
          busy={isLoading}
          onClick={() => inbox.loadPage(0)}
        />
        <IconButton size="s" label="Close inbox" icon={<X />} onClick={onClose} />
      </div>
      {threads.length > 0 ? (
        <ul className="min-h-16 overflow-y-auto p-1">
          {threads.map((thread) => (
            <ThreadRow
              key={thread.id}
              inbox={inbox}
              thread={{ ...thread, googleEmail: email }}
              isBusy={thread.id === busyThreadId}
            />
          ))}
        </ul>
      ) : (
        !error && (
          <p className="grid min-h-13 place-items-center text-muted" style={{ height: awaitedHeight }}>
            {isLoading ? "Loading…" : "No unread messages."}
          </p>
        )
      )}
      {error && <Alert className="m-2 text-xs">{error}</Alert>}
      <InboxFooter inbox={inbox} />
    </>
  );
}

function ThreadRow({ inbox, thread, isBusy }: { inbox: Inbox; thread: GmailThread; isBusy: boolean }) {
  const { id, fromName, subject, date } = thread;
  const { timeZone } = useAppTimeZone();
  return (
    <li className="group relative">
      <button
        type="button"
        className="flex h-16 w-full flex-col justify-center gap-0.5 rounded-m px-2 text-left -outline-offset-2 group-focus-within:pr-18 group-hover:bg-hover group-hover:pr-18"
        onClick={() => openLink(gmailThreadWebUrl(thread))}
      >
        <span className="flex w-full items-baseline gap-2">
          <Clipped className="flex-1 font-semibold">{fromName}</Clipped>
          <span className="text-faint text-xs tabular-nums group-focus-within:hidden group-hover:hidden">
            {formatMailDate(date, new Date(), timeZone)}
          </span>
        </span>
        <Clipped className="w-full text-muted text-xs">{subject}</Clipped>
      </button>
      <div
        className={classNames(
          "absolute top-4 right-1 flex rounded-m bg-hover group-focus-within:visible group-hover:visible",
          !isBusy && "invisible",
        )}
      >
        <IconButton
          size="s"
          label={`Mark ${subject} as read`}
          tooltip="Mark as read"
          icon={<MailOpen />}
          disabled={isBusy}
          onClick={() => inbox.markRead(id)}
        />
        <IconButton
          size="s"
          label={`Delete ${subject}`}
          tooltip="Move to trash"
          icon={<Trash2 />}
          disabled={isBusy}
          removesRow
          onClick={() => inbox.trash(id)}
        />
      </div>
    </li>
  );
}

function InboxFooter({ inbox }: { inbox: Inbox }) {
  const { threads, threadsUnread, messagesUnread, pageIndex, pageSize, nextPageToken, isLoading } = useStore(
    inbox.state,
  );
  const { threadTotal, currentPage, totalPages, rangeStart, rangeEnd, hasRange } = gmailPagingSummary({
    totalUnreadThreads: threadsUnread,
    pageIndex,
    pageSize,
    threadsOnPage: threads.length,
    hasNextPage: nextPageToken !== "",
  });
  const range = hasRange ? ` · Threads ${rangeStart}–${rangeEnd} of ${threadTotal}` : "";
  return (
    <div className="flex shrink-0 flex-col gap-2 border-line border-t p-3 text-muted text-xs tabular-nums">
      <p>{counted(messagesUnread, "unread message") + range}</p>
      <div className="flex items-center justify-between">
        <Button
          size="s"
          aria-label="Previous page"
          disabled={isLoading || pageIndex === 0}
          onClick={() => inbox.loadPage(pageIndex - 1)}
        >
          Prev
        </Button>
        {`Page ${currentPage} of ${totalPages}`}
        <Button
          size="s"
          aria-label="Next page"
          disabled={isLoading || !nextPageToken}
          onClick={() => inbox.loadPage(pageIndex + 1)}
        >
          Next
        </Button>
      </div>
      <div className="flex items-center justify-between">
        Per page
        <SelectMenu
          ariaLabel="Messages per page"
          className="w-20"
          value={String(pageSize)}
          options={SIZE_OPTIONS}
          disabled={isLoading}
          onChange={(size) => inbox.setPageSize(Number(size))}
        />
      </div>
    </div>
  );
}
