/*
 * Draws a channel's messages or a thread's replies as one scrolling list, with dividers and
 * headers worked out by `buildMessageTimeline`. `useFollowedEnd` looks after the scrolling and
 * hands back `reach`, which brings a highlighted message or a chosen day into view by a selector.
 * `More` stands at an edge that has further messages and asks the page for them when it comes
 * near. `parent` is the switch between the two uses: with it the list loads earlier replies only
 * and ignores the highlight.
 */
import { ChevronDown } from "lucide-react";
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { dayKeyInZone, localDayKey } from "#client/time/zones";
import { CalendarDateField, LinkButton, Spinner, useAppTimeZone, useStore } from "#kit";
import type { ChatMessage } from "#lib/records/chat";
import { useChatPage } from "../page/chatPage";
import { ChatMessageItem } from "./ChatMessageItem";
import { SpokenMessages } from "./SpokenMessages";
import { buildMessageTimeline, nearestDayKey } from "./timeline";
import { useFollowedEnd } from "./useFollowedEnd";
import { useMinute } from "./useMinute";

interface ChatDayDividerProps {
  label: string;
  dayKey: string;
  /**
   * Days that have a divider in the list; the calendar disables the others.
   */
  availableDayKeys: readonly string[];
  onJumpToDay(dayKey: string): void;
}

function ChatDayDivider({ label, dayKey, availableDayKeys, onJumpToDay }: ChatDayDividerProps) {
  // `data-day` is what `jumpToDay` looks for, so the attribute and its selector must change
  // together.
  return (
    <div
      data-day={dayKey}
      className="flex items-center px-5 py-2 before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line"
    >
      <CalendarDateField
        value={dayKey}
        // A press on the day that is chosen already takes the choice back.
        onChange={(chosen) => onJumpToDay(chosen || dayKey)}
        displayLabel={label}
        placeholder="Jump to a day"
        showCalendarIcon={false}
        suffixIcon={<ChevronDown className="size-3.5!" />}
        popupAlign="center"
        isDateDisabled={(day) => !availableDayKeys.includes(localDayKey(day))}
        triggerClassName="flex h-7 items-center gap-1 rounded-full border border-line pr-2 pl-3 font-[560] text-muted text-xs hover:bg-surface"
      />
    </div>
  );
}

/** Loads more as soon as it comes near the visible part of the list. After a failure it waits to be asked. */
function More({ label, load }: { label: string; load(): Promise<boolean> }) {
  const element = useRef<HTMLDivElement>(null);
  /** Another record each time: an answer that no longer fitted its list is asked for again. */
  const [last, setLast] = useState({ hasFailed: false });
  // `last` is compared by identity, so even a second `{ hasFailed: false }` runs this again. A new
  // observer reports once on its own after it begins to observe, which asks again without any
  // scrolling if the element is still near.
  useEffect(() => {
    const near = new IntersectionObserver(
      // On a busy machine it hears of several looks at once, and the last one counts.
      (looks) => {
        if (!looks.at(-1)?.isIntersecting) return;
        // Stops before asking, so that one observer leads to one request at most, however often
        // the element comes and goes while the answer is awaited.
        near.disconnect();
        // With its answer comes another list, and another one of these.
        load().then((isAnswered) => setLast({ hasFailed: !isAnswered }));
      },
      { root: element.current?.closest('[role="log"]'), rootMargin: "800px" },
    );
    // After a failure nothing is observed. The link puts in a record without the failure, and this
    // effect then starts over.
    if (element.current && !last.hasFailed) near.observe(element.current);
    return () => near.disconnect();
  }, [load, last]);
  return (
    <div ref={element} className="flex h-11 items-center justify-center text-faint text-xs">
      {last.hasFailed ? (
        <LinkButton onClick={() => setLast({ hasFailed: false })}>{`Load ${label}`}</LinkButton>
      ) : (
        <span role="status" className="flex items-center gap-2">
          <Spinner /> Loading {label}…
        </span>
      )}
    </div>
  );
}

interface MessageListProps {
  messages: readonly ChatMessage[];
  /** Of a thread's replies. */
  parent?: ChatMessage;
  /** Above the first message that there is. */
  children: ReactNode;
}

/** The messages of a channel or the replies of a thread, day by day. */
export function MessageList({ messages, parent, children }: MessageListProps) {
  const page = useChatPage();
  const { conversation, highlight, subscribeSent, loadOlder, loadOlderReplies, loadNewer } = page;
  // Three cases for a channel: true shows the loader, exactly false shows `children`, and
  // undefined shows neither.
  const hasOlder = useStore(conversation, (shown) => (parent ? shown.hasOlderReplies : shown.hasOlder));
  const hasNewer = useStore(conversation, (shown) => !parent && shown.hasNewer);
  const jump = useStore(highlight, (jumped) => (parent ? null : jumped));
  const { timeZone } = useAppTimeZone();
  const now = useMinute();
  const scroller = useRef<HTMLDivElement>(null);
  const place = parent ? "thread" : "channel";
  // Undefined in a channel, where the first day gets its divider, too.
  const skipInitialDayDividerForDay = parent && dayKeyInZone(parent.createdAt, timeZone);
  // `now` belongs to the inputs because the labels depend on it: "Today" has to become "Yesterday"
  // while the list stays open.
  const timeline = useMemo(
    () => buildMessageTimeline(messages, { timeZone, now, skipInitialDayDividerForDay }),
    [messages, timeZone, now, skipInitialDayDividerForDay],
  );
  // The subscription must keep its identity between renders: the hook's effect depends on it, and
  // setting that effect up again would throw the list back to its end. The other two functions may
  // be new each time, since the hook reads them through refs. While later messages are still to be
  // loaded, the bottom of the list does not count as its end.
  const reach = useFollowedEnd(
    scroller,
    useCallback((follow) => subscribeSent((sentTo) => sentTo === place && follow()), [subscribeSent, place]),
    () => !hasNewer,
    (isFollowing) => page.followsEnd(place, isFollowing),
  );
  // The hook fills `reach.current` in a layout effect, which runs before this one, so a jump that
  // is there at the first render works as well. The id is escaped because it becomes part of a
  // selector.
  useEffect(() => {
    if (jump) reach.current(`[data-message="${CSS.escape(jump.messageId)}"]`, "center");
  }, [jump, reach]);

  // A day whose divider was skipped is missing here, so it cannot be chosen in the calendar.
  const dayKeys = timeline.flatMap((item) => (item.kind === "divider" ? item.dayKey : []));
  const jumpToDay = (dayKey: string) =>
    reach.current(`[data-day="${nearestDayKey(dayKey, dayKeys)}"]`, "start");

  // `More` finds its scroll root by `role="log"`, and the hook watches the size of the first
  // child, so neither can be changed alone. The browser's own scroll anchoring is off because the
  // hook keeps the reader's place itself; the two together could correct the same shift twice.
  return (
    <div
      ref={scroller}
      role="log"
      aria-live="off"
      aria-label={parent ? "Replies" : "Messages"}
      className="relative min-h-0 flex-1 overflow-y-auto [overflow-anchor:none] motion-safe:scroll-smooth"
    >
      <div className={parent ? "pt-3 pb-1" : "flex min-h-full flex-col justify-end pb-1"}>
        {(parent || hasOlder === false) && children}
        {hasOlder && (
          <More
            key={messages[0]?.id}
            label={parent ? "earlier replies" : "earlier messages"}
            load={parent ? loadOlderReplies : loadOlder}
          />
        )}
        {timeline.map((item) =>
          item.kind === "divider" ? (
            <ChatDayDivider
              key={item.key}
              label={item.label}
              dayKey={item.dayKey}
              availableDayKeys={dayKeys}
              onJumpToDay={jumpToDay}
            />
          ) : (
            <ChatMessageItem
              key={item.key}
              message={item.message}
              showHeader={item.showHeader}
              place={place}
            />
          ),
        )}
        {hasNewer && <More key={messages.at(-1)?.id} label="later messages" load={loadNewer} />}
      </div>
      <SpokenMessages threadParentId={parent?.id} />
    </div>
  );
}
