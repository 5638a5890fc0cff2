/*
 * Wraps a text input in a box with a magnifier and, while there is text, a button that clears it.
 * The caller holds the text and gets plain strings instead of events. Beside it is the small
 * drawing of a key.
 */
import { Search, X } from "lucide-react";
import { type ComponentProps, type ReactNode, useRef } from "react";
import { classNames } from "../classNames";
import { mergeRefs } from "../mergeRefs";

interface SearchFieldProps extends Omit<ComponentProps<"input">, "onChange" | "value"> {
  value: string;
  onChange: (text: string) => void;
  /** Names the field; the placeholder does when there is none. */
  label?: string;
}

/**
 * `className` styles the box around the input; the remaining props go to the input itself, before
 * the field's own, so they cannot replace its class or value.
 */
export function SearchField({
  value,
  onChange,
  label,
  placeholder = "Search…",
  className,
  ref,
  ...input
}: SearchFieldProps) {
  // Clearing needs the element too, so this ref is merged with the caller's.
  const field = useRef<HTMLInputElement>(null);
  return (
    <div
      className={classNames(
        "flex h-control min-w-0 items-center gap-2 rounded-m bg-surface pr-1.5 pl-3 text-muted transition-shadow duration-150 focus-within:ring-2 focus-within:ring-accent",
        className,
      )}
    >
      <Search className="size-4!" />
      <input
        {...input}
        ref={mergeRefs(ref, field)}
        value={value}
        placeholder={placeholder}
        aria-label={label ?? placeholder}
        onChange={(event) => onChange(event.target.value)}
        className="h-full min-w-0 flex-1 bg-transparent text-text outline-none placeholder:text-faint"
      />
      {value && (
        <button
          type="button"
          aria-label="Clear"
          onClick={() => {
            // The button vanishes once the text is empty, and the focus would be lost with it, so
            // it goes to the input.
            onChange("");
            field.current?.focus();
          }}
          className="grid size-6 place-items-center rounded-s hover:bg-hover hover:text-text"
        >
          <X className="size-3.5!" />
        </button>
      )}
    </div>
  );
}

/** A key of the keyboard. */
export function Kbd({ children }: { children: ReactNode }) {
  return (
    <kbd className="rounded-[5px] border border-edge px-1.5 py-px font-[500] font-text text-[12px] text-faint">
      {children}
    </kbd>
  );
}
