import { ChevronDown } from "lucide-react";
import { type ReactNode, useCallback, useMemo, useRef } from "react";
import { CalendarDateField, useAppTimeZone } from "../../kit";
import type { ChatMessage } from "../../lib/records/chat";
import { dayKeyInZone, localDayKey } from "../../lib/time/zones";
import { useChatPage } from "../page/page";
import { ChatMessageItem } from "./ChatMessageItem";
import { buildMessageTimeline, nearestDayKey } from "./timeline";
import { useFollowedEnd } from "./useFollowedEnd";
import { useMinute } from "./useMinute";

interface ChatDayDividerProps {
  label: string;
  dayKey: string;
  availableDayKeys: readonly string[];
  onJumpToDay(dayKey: string): void;
}

function ChatDayDivider({ label, dayKey, availableDayKeys, onJumpToDay }: ChatDayDividerProps) {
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

interface MessageListProps {
  messages: readonly ChatMessage[];
  /** Of a thread's replies. */
  parent?: ChatMessage;
  /** Above the first message. */
  children: ReactNode;
}

/** The messages of a channel or the replies of a thread, day by day. */
export function MessageList({ messages, parent, children }: MessageListProps) {
  const { subscribeSent } = useChatPage();
  const { timeZone } = useAppTimeZone();
  const now = useMinute();
  const scroller = useRef<HTMLDivElement>(null);
  const place = parent ? "thread" : "channel";
  const skipInitialDayDividerForDay = parent && dayKeyInZone(parent.createdAt, timeZone);
  const timeline = useMemo(
    () => buildMessageTimeline(messages, { timeZone, now, skipInitialDayDividerForDay }),
    [messages, timeZone, now, skipInitialDayDividerForDay],
  );
  useFollowedEnd(
    scroller,
    useCallback((follow) => subscribeSent((sentTo) => sentTo === place && follow()), [subscribeSent, place]),
  );

  const dayKeys = timeline.flatMap((item) => (item.kind === "divider" ? item.dayKey : []));
  const jumpToDay = (dayKey: string) =>
    scroller.current
      ?.querySelector(`[data-day="${nearestDayKey(dayKey, dayKeys)}"]`)
      ?.scrollIntoView({ block: "start" });

  return (
    <div
      ref={scroller}
      role="log"
      aria-label={parent ? "Replies" : "Messages"}
      className="relative min-h-0 flex-1 overflow-y-auto motion-safe:scroll-smooth"
    >
      <div className={parent ? "pt-3 pb-1" : "flex min-h-full flex-col justify-end pb-1"}>
        {children}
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
      </div>
    </div>
  );
}
