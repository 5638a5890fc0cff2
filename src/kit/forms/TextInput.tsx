import type { ComponentProps } from "react";
import { classNames } from "../classNames";

/** The look of text inputs and text areas. The ring makes the border's change plain without an outline. */
export const TEXT_INPUT_CLASS =
  "w-full rounded-[12px] border border-edge bg-surface px-3 py-2 text-s text-text leading-4.5 outline-none transition-[border-color,box-shadow] duration-150 placeholder:text-faint focus:border-accent-strong focus:ring-1 focus:ring-accent-strong group-data-invalid/field:border-danger disabled:cursor-not-allowed disabled:opacity-45";

export function TextInput({ className, ...input }: ComponentProps<"input">) {
  return <input {...input} className={classNames(TEXT_INPUT_CLASS, className)} />;
}

/** Grows with its text, from `rows` on, until the class given limits it. */
export function TextArea({ className, rows = 4, ...area }: ComponentProps<"textarea">) {
  return (
    <textarea
      // A field that grows pays no heed to `rows`. The rest is its padding and border.
      style={{ minHeight: `calc(${rows}lh + 18px)` }}
      {...area}
      className={classNames(TEXT_INPUT_CLASS, "field-sizing-content resize-y leading-normal!", className)}
    />
  );
}
