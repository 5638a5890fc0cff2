/*
 * Draws the row of formatting buttons over the message field. It changes no text itself: a click
 * passes the format's name to onFormat, and the composer applies it to the selection. The button
 * and divider are exported for use in other rows.
 */
import {
  Bold,
  Code,
  Italic,
  Link,
  List,
  ListOrdered,
  type LucideIcon,
  SquareCode,
  Strikethrough,
  TextQuote,
} from "lucide-react";
import { type ComponentProps, Fragment } from "react";
import { arrowKeys, IconButton } from "#kit";
import { keepFocus } from "../pieces";
import type { ComposerFormat } from "./editing";

/**
 * The order here is the order on screen, with a divider before each group but the first. The first
 * entry of the first group is also where the Tab key enters the toolbar.
 */
const GROUPS: [title: string, format: ComposerFormat, icon: LucideIcon][][] = [
  [
    ["Bold", "bold", Bold],
    ["Italic", "italic", Italic],
    ["Strikethrough", "strike", Strikethrough],
  ],
  [["Link", "link", Link]],
  [
    ["Numbered list", "ordered-list", ListOrdered],
    ["Bulleted list", "bullet-list", List],
  ],
  [
    ["Quote", "quote", TextQuote],
    ["Inline code", "code", Code],
    ["Code block", "code-block", SquareCode],
  ],
];

export function ToolbarButton(button: ComponentProps<typeof IconButton>) {
  // The caller's properties come last and so can replace the size or the mouse handler.
  return <IconButton size="s" onMouseDown={keepFocus} {...button} />;
}

export const ToolbarDivider = () => <span aria-hidden className="mx-1 h-4 w-px shrink-0 bg-edge" />;

const goByArrows = arrowKeys();

export function FormattingToolbar({
  disabled,
  onFormat,
}: {
  disabled: boolean;
  onFormat(format: ComposerFormat): void;
}) {
  // One button has tabIndex 0 and the others -1, so Tab stops at the toolbar once and the key
  // handler has to lead to the rest.
  return (
    <div
      role="toolbar"
      aria-label="Formatting"
      onKeyDown={goByArrows}
      className="flex flex-wrap items-center px-1.5 pt-1.5 max-[640px]:hidden"
    >
      {GROUPS.map((group, index) => (
        <Fragment key={group[0]![1]}>
          {index > 0 && <ToolbarDivider />}
          {group.map(([title, format, Icon]) => (
            <ToolbarButton
              key={format}
              label={title}
              icon={<Icon className="size-4!" />}
              disabled={disabled}
              tabIndex={format === GROUPS[0]![0]![1] ? 0 : -1}
              onClick={() => onFormat(format)}
            />
          ))}
        </Fragment>
      ))}
    </div>
  );
}
