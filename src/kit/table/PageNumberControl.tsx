import { type KeyboardEvent, useState } from "react";
import { classNames } from "../classNames";
import { isEnter } from "../keys";

export interface PageNumberControlProps {
  page: number;
  totalPages: number;
  onPageChange: (page: number) => void;
  className?: string;
}

/** The page that a typed text means; null when it is no number. */
export function typedPage(text: string, totalPages: number): number | null {
  const page = Number.parseInt(text.trim(), 10);
  return Number.isNaN(page) ? null : Math.min(Math.max(page, 1), Math.max(totalPages, 1));
}

/** The pointer may only be passing by: whoever is typing elsewhere keeps the focus. */
function focusField(field: HTMLInputElement | null): void {
  if (!document.activeElement?.matches("input, textarea, [contenteditable]")) field?.focus();
}

/** "Page 3 / 12", whose number becomes a field to type in. */
export function PageNumberControl({ page, totalPages, onPageChange, className }: PageNumberControlProps) {
  /** What is typed; null while nobody edits. */
  const [typed, setTyped] = useState<string | null>(null);
  const isEditing = typed !== null;
  const lastPage = Math.max(totalPages, 1);

  const edit = () => setTyped((text) => text ?? String(page));
  const cancel = () => setTyped(null);
  const commit = () => {
    const chosen = typedPage(typed ?? "", totalPages);
    cancel();
    if (chosen !== null) onPageChange(chosen);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isEnter(event) && event.key !== "Escape") return;
    // The key ends the editing and nothing else around it.
    event.preventDefault();
    if (event.key === "Enter") commit();
    else cancel();
  };

  return (
    <span
      className={classNames(
        "page-number-control inline-flex items-center gap-1.5 text-muted text-xs tabular-nums",
        isEditing && "is-editing",
        className,
      )}
      onPointerLeave={(event) => {
        if (!event.currentTarget.contains(document.activeElement)) cancel();
      }}
    >
      Page
      {isEditing ? (
        <input
          ref={focusField}
          type="number"
          aria-label="Go to page"
          min={1}
          max={lastPage}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
          onFocus={(event) => event.target.select()}
          onBlur={commit}
          onKeyDown={onKeyDown}
          className="h-8 w-12 appearance-none rounded-[9px] bg-surface text-center text-text outline-none ring-2 ring-accent [&::-webkit-inner-spin-button]:appearance-none"
        />
      ) : (
        <button
          type="button"
          data-tooltip="Click or hover to jump to a page"
          onClick={edit}
          onPointerEnter={edit}
          className="h-8 min-w-8 rounded-[9px] bg-surface px-2 font-semibold text-text"
        >
          {page}
        </button>
      )}
      / {lastPage}
    </span>
  );
}
