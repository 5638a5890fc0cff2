/*
 * Draws the grid of emoji and, for use beside a button, places it in the window. The composer uses
 * the palette directly and positions it by class. The popover instead measures its anchor, works
 * out fixed coordinates and draws the same palette at the end of the document body.
 */
import type { CSSProperties, RefObject } from "react";
import { createPortal } from "react-dom";
import { classNames, LAYER } from "#kit";
import { CHAT_EMOJI_PALETTE } from "#lib/chat/emoji";
import { usePlaceBeside } from "../../kit/overlays/usePlaceBeside";
import { keepFocus } from "../pieces";

/**
 * The palette is drawn at this width and height and the placing counts on them, so both uses have
 * to share the same numbers.
 */
const EMOJI_POPOVER_WIDTH = 224;
const EMOJI_POPOVER_HEIGHT = 132;
const WINDOW_MARGIN = 8;
const GAP = 6;

/** Below the anchor where there is room, else above; never out of the window. */
export function placeEmojiPicker(
  anchor: Pick<DOMRect, "top" | "right" | "bottom">,
  view: { width: number; height: number },
): { top: number; left: number } {
  const roomBelow = view.height - anchor.bottom;
  // Also opens below when neither side has enough room but the lower one is no smaller. In a
  // window 700 high, an anchor from 500 to 530 leaves 170, more than the 140 needed, and the top
  // becomes 536. An anchor from 620 to 650 leaves only 50, so the palette goes above, at 482.
  const opensBelow = roomBelow >= EMOJI_POPOVER_HEIGHT + WINDOW_MARGIN || roomBelow >= anchor.top;
  return {
    left: Math.min(
      Math.max(WINDOW_MARGIN, anchor.right - EMOJI_POPOVER_WIDTH),
      view.width - EMOJI_POPOVER_WIDTH - WINDOW_MARGIN,
    ),
    top: opensBelow
      ? Math.min(anchor.bottom + GAP, view.height - EMOJI_POPOVER_HEIGHT - WINDOW_MARGIN)
      : Math.max(WINDOW_MARGIN, anchor.top - EMOJI_POPOVER_HEIGHT - GAP),
  };
}

const useFloatingEmojiPickerPosition = (anchor: RefObject<Element | null>) =>
  usePlaceBeside(true, anchor, placeEmojiPicker);

interface EmojiPaletteProps {
  onPick(emoji: string): void;
  className: string;
  style?: CSSProperties;
  /**
   * Puts the focus on the first emoji when the palette appears.
   */
  takesFocus?: boolean;
}

export function EmojiPalette({ onPick, className, style, takesFocus }: EmojiPaletteProps) {
  return (
    <fieldset
      aria-label="Emoji"
      data-chat-emoji-picker
      style={{ width: EMOJI_POPOVER_WIDTH, height: EMOJI_POPOVER_HEIGHT, ...style }}
      className={classNames(
        "grid animate-appear grid-cols-6 rounded-[12px] bg-raised p-1.5 shadow-float",
        className,
      )}
    >
      {CHAT_EMOJI_PALETTE.map((emoji, index) => (
        <button
          key={emoji}
          type="button"
          // biome-ignore lint/a11y/noAutofocus: it stands at the end of the document, where no key would lead
          autoFocus={takesFocus && index === 0}
          onMouseDown={keepFocus}
          onClick={() => onPick(emoji)}
          className="rounded-s text-[17px] leading-none! -outline-offset-2 hover:bg-hover"
        >
          {emoji}
        </button>
      ))}
    </fieldset>
  );
}

/** The palette beside a button, where no list that scrolls cuts it off. */
export function EmojiPickerPopover({
  anchorRef,
  onPick,
}: {
  anchorRef: RefObject<Element | null>;
  onPick(emoji: string): void;
}) {
  const place = useFloatingEmojiPickerPosition(anchorRef);
  // Nothing is drawn until there is a position.
  if (!place) return null;
  return createPortal(
    <EmojiPalette takesFocus onPick={onPick} style={place} className={`fixed ${LAYER.timeZones}`} />,
    document.body,
  );
}
