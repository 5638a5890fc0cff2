/*
 * Builds a message's toolbar from the callbacks it is given: a missing one takes its button or
 * menu entry away, and with none of them nothing is drawn. A quick reaction and an emoji from the
 * picker both go through `react`, which closes the picker and then hands the emoji on. Whether the
 * picker is open is the one state kept here; what is pinned, reacting or saving comes from the
 * caller.
 */
import { Ellipsis, MessageSquareText, Pencil, Pin, PinOff, SmilePlus, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { IconButton, Menu, type MenuEntry, useLayer, useOutsidePress } from "#kit";
import { QUICK_REACTIONS } from "#lib/chat/emoji";
import { EmojiPickerPopover } from "../composer/EmojiPicker";
import { ToolbarDivider } from "../composer/FormattingToolbar";

/** What the person may not do is missing. */
interface MessageActionsProps {
  isPinned: boolean;
  isReacting: boolean;
  /**
   * Blocks the pin and delete entries of the menu; editing stays open to the person meanwhile.
   */
  isSaving: boolean;
  onReact?(emoji: string): void;
  onOpenThread?(): void;
  onEdit?(): void;
  onTogglePin?(): void;
  onDelete?(): void;
}

/** The bar at the corner of the message under the pointer. */
export function MessageActions({
  isPinned,
  isReacting,
  isSaving,
  onReact,
  onOpenThread,
  onEdit,
  onTogglePin,
  onDelete,
}: MessageActionsProps) {
  const [isPicking, setPicking] = useState(false);
  const pickButton = useRef<HTMLButtonElement>(null);
  // The result has to be spread on the toolbar, so that a press on the bar itself, such as on the
  // picker's own button, counts as inside.
  const inside = useOutsidePress(isPicking, () => setPicking(false));
  // Closing this way hands the focus back to the button that opened the picker. A press outside
  // only closes it and leaves the focus alone.
  useLayer(isPicking, () => {
    setPicking(false);
    pickButton.current?.focus();
  });

  const react = (emoji: string) => {
    setPicking(false);
    onReact?.(emoji);
  };
  // A missing callback leaves `undefined` in its entry's place.
  const entries: (MenuEntry | undefined)[] = [
    onEdit && { label: "Edit message", icon: <Pencil />, onSelect: onEdit },
    onTogglePin && {
      label: isPinned ? "Unpin message" : "Pin message",
      icon: isPinned ? <PinOff /> : <Pin />,
      disabled: isSaving,
      onSelect: onTogglePin,
    },
    onDelete && {
      label: "Delete message",
      icon: <Trash2 />,
      danger: true,
      disabled: isSaving,
      onSelect: onDelete,
    },
  ];
  // With only `onEdit` given, three places shrink to one entry; with none, the menu button goes
  // too.
  const allowed = entries.filter((entry) => entry !== undefined);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!onReact && !onOpenThread && allowed.length === 0) return null;

  return (
    <div
      role="toolbar"
      aria-label="Message actions"
      {...inside}
      className="chat-message-actions absolute -top-4 right-4 z-10 flex items-center rounded-[12px] bg-raised p-0.5 shadow-float"
    >
      {onReact && (
        <>
          {QUICK_REACTIONS.map((emoji) => (
            <IconButton
              key={emoji}
              label={`React with ${emoji}`}
              icon={<span className="text-m">{emoji}</span>}
              size="s"
              disabled={isReacting}
              onClick={() => react(emoji)}
            />
          ))}
          <ToolbarDivider />
          <IconButton
            ref={pickButton}
            label="Add reaction"
            icon={<SmilePlus />}
            size="s"
            aria-expanded={isPicking}
            disabled={isReacting}
            onClick={() => setPicking(!isPicking)}
          />
          {isPicking && <EmojiPickerPopover anchorRef={pickButton} onPick={react} />}
        </>
      )}
      {onOpenThread && (
        <IconButton label="Reply in thread" icon={<MessageSquareText />} size="s" onClick={onOpenThread} />
      )}
      {allowed.length > 0 && (
        <Menu
          label="More actions"
          placement="bottom-end"
          entries={allowed}
          trigger={<IconButton label="More actions" icon={<Ellipsis />} size="s" />}
        />
      )}
    </div>
  );
}
