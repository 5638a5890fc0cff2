/*
 * Draws the pins as one button that steps through them. A count of presses is the only state; the
 * position derived from it chooses the pin, lights its mark in the strip at the left and gives the
 * number in the text.
 */
import { Pin } from "lucide-react";
import { useState } from "react";
import { classNames } from "#kit";
import { pinPreviewText } from "#lib/chat/previews";
import type { ChatPin } from "#lib/records/chat";

/** Shows one pin; a press leads to its message and brings the next. With another `key` it begins at the first again. */
export function PinnedMessagesBar({
  pins,
  onJumpToMessage,
}: {
  pins: readonly ChatPin[];
  onJumpToMessage(id: string): void;
}) {
  const [presses, setPresses] = useState(0);
  // Wraps around and stays in range when the list shrinks: with three pins, the fourth press gives
  // 4 % 3 = 1, the second pin.
  const position = presses % pins.length;
  const pin = pins[position];
  // Without pins the position is NaN, which finds no pin.
  if (!pin) return null;
  const { messageId, message } = pin;
  return (
    <section aria-label="Pinned messages" className="shrink-0 border-line border-b">
      <button
        type="button"
        onClick={() => {
          // Leads to the pin still on show; the next one appears with the render that follows.
          onJumpToMessage(messageId);
          setPresses(presses + 1);
        }}
        className="flex w-full gap-3 px-5 py-2 text-left -outline-offset-2 hover:bg-surface/50"
      >
        <span className="flex w-0.75 shrink-0 flex-col gap-px py-0.5">
          {pins.map((pin, index) => (
            <span
              key={pin.messageId}
              className={classNames("flex-1 rounded-full", index === position ? "bg-accent" : "bg-edge")}
            />
          ))}
        </span>
        <span className="min-w-0">
          <span className="flex items-center gap-1.5 font-[560] text-accent-strong text-xs">
            <Pin className="size-3.5!" />
            Pinned message
            {pins.length > 1 && (
              <span className="font-normal text-faint tabular-nums">{` ${position + 1} of ${pins.length}`}</span>
            )}
          </span>
          <span className="block truncate text-muted">{pinPreviewText(message)}</span>
        </span>
      </button>
    </section>
  );
}
