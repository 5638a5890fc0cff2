import type { News } from "#lib/api/news";
import { BACKLOG_BYTES, type EventStream } from "./eventStream";
import type { Store } from "./store";

/** More windows than one person has. */
const MOST_FEEDS = 50;

/** Whoever has a feed open: one window of one person, in one workspace. */
export interface Reader {
  clientId: string;
  orgId: string;
  sessionId: string;
  /** Where the window is, as `originOf` has it. */
  origin: string;
}

export interface FeedMessage {
  type: "snapshot" | "notification" | "batch" | "activity" | "credits" | "sync";
  data: object;
}

export interface Live {
  /** What comes first is for this reader alone. */
  open(reader: Reader, stream: EventStream, first: FeedMessage[]): void;
  /**
   * Sends every reader what `messagesFor` answers for it, once the write under way is on the disk. It decides there
   * who may see a change, with the rights as they are then.
   */
  tell(messagesFor: (reader: Reader) => FeedMessage | FeedMessage[] | undefined): void;
  readers(): Reader[];
  /** After a feed has opened, and after one has ended: `readers` tells of it already. */
  onOpen(work: (reader: Reader) => void): void;
  onClose(work: (reader: Reader) => void): void;
  /** Ends the feeds of people who may no longer read them. */
  cutOff(isOver: (reader: Reader) => boolean): void;
  close(): void;
}

/** A change of the shared workspace, folded in by the windows that receive it. */
export function change<Op extends keyof News>(op: Op, fields: News[Op]): FeedMessage {
  return { type: "sync", data: { patch: { op, ...fields } } };
}

/** What somebody may see has changed, or may have. */
export const RELOAD = change("app-state.reload", { sections: ["profiles", "interviews"] });
/** Only what a profile says is another; who may see what stays as it was. */
export const RELOAD_PROFILES = change("app-state.reload", { sections: ["profiles"] });

export function openLive(afterWrite: Store["afterWrite"], reportFault: (text: string) => void): Live {
  const feeds = new Map<EventStream, Reader>();
  const hooks = { open: [] as ((reader: Reader) => void)[], close: [] as ((reader: Reader) => void)[] };
  let isClosed = false;
  const send = (stream: EventStream, messages: FeedMessage[]) => {
    for (const message of messages) stream.send({ channel: "notifications", task: "feed", ...message });
  };

  const feedsOf = (clientId: string) =>
    [...feeds].filter(([, reader]) => reader.clientId === clientId).map(([stream]) => stream);

  /** What waits for all feeds of one person counts together; the one that reads least goes. */
  const cutOffSlowest = () => {
    const waiting = new Map<string, number>();
    for (const [stream, { clientId }] of feeds) {
      const total = (waiting.get(clientId) ?? 0) + stream.backlog();
      waiting.set(clientId, total);
      if (total <= BACKLOG_BYTES) continue;
      const [slowest] = feedsOf(clientId).sort((a, b) => b.backlog() - a.backlog());
      slowest!.cutOff();
      return;
    }
  };

  return {
    open(reader, stream, first) {
      const [oldest, ...others] = feedsOf(reader.clientId);
      if (others.length >= MOST_FEEDS - 1) oldest!.cutOff();
      send(stream, first);
      feeds.set(stream, reader);
      stream.onClose(() => {
        feeds.delete(stream);
        // A server that stops has put its data away by now.
        if (!isClosed) for (const work of hooks.close) work(reader);
      });
      for (const work of hooks.open) work(reader);
    },
    onOpen: (work) => void hooks.open.push(work),
    onClose: (work) => void hooks.close.push(work),
    tell(messagesFor) {
      afterWrite(() => {
        for (const [stream, reader] of feeds) {
          try {
            send(stream, [messagesFor(reader) ?? []].flat());
          } catch (error) {
            // The change itself is stored and answered; one reader's trouble must not look like its failure.
            reportFault(`A change could not be announced.\n${(error as Error).stack}`);
          }
        }
        cutOffSlowest();
      });
    },
    readers: () => [...feeds.values()],
    cutOff(isOver) {
      afterWrite(() => {
        for (const [stream, reader] of feeds) if (isOver(reader)) stream.close();
      });
    },
    close() {
      isClosed = true;
      for (const stream of feeds.keys()) stream.close();
    },
  };
}
