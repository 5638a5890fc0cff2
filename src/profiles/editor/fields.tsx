import type { ComponentProps, ReactNode } from "react";
import { classNames, TextArea, TextInput } from "#kit";

/** A small caption over one control of the editor. */
export function ProfileField({
  label,
  children,
  className,
}: {
  label: string;
  children: ReactNode;
  className?: string;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
    <label className={classNames("flex min-w-0 flex-col gap-1.5", className)}>
      <span className="font-medium text-[12px] text-muted">{label}</span>
      {children}
    </label>
  );
}

export function ProfileTextArea({ className, ...area }: ComponentProps<"textarea">) {
  return <TextArea {...area} className={classNames("max-h-[60vh] leading-relaxed!", className)} />;
}

/** Six columns where there is room, else two. */
export const FIELD_GRID_CLASS = "grid grid-cols-2 gap-x-3 gap-y-3.5 @2xl:grid-cols-6";

const WIDTHS = {
  /** Two stand side by side in a narrow window too. */
  short: "@2xl:col-span-2",
  third: "col-span-2 @2xl:col-span-2",
  half: "col-span-2 @2xl:col-span-3",
  long: "col-span-2 @2xl:col-span-4",
  full: "col-span-2 @2xl:col-span-6",
};
export type FieldWidth = keyof typeof WIDTHS;

export const widthClass = (width: FieldWidth = "full") => WIDTHS[width];

/** One text of an entry. */
export interface EntryField {
  key: string;
  label: string;
  placeholder: string;
  width?: FieldWidth;
  isMultiline?: boolean;
}

/** A text of an entry as its table describes it. */
export function EntryTextField({
  field,
  value,
  onChange,
}: {
  field: EntryField;
  value: string;
  onChange: (text: string) => void;
}) {
  const { label, placeholder, isMultiline } = field;
  const text = { value, placeholder };
  return (
    <ProfileField label={label} className={widthClass(field.width)}>
      {isMultiline ? (
        <ProfileTextArea rows={3} {...text} onChange={(event) => onChange(event.target.value)} />
      ) : (
        <TextInput {...text} onChange={(event) => onChange(event.target.value)} />
      )}
    </ProfileField>
  );
}
