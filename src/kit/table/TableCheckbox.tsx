import { useRef } from "react";
import { CheckboxControl, type CheckboxControlProps } from "../forms/CheckboxControl";

export interface TableCheckboxProps
  extends Pick<CheckboxControlProps, "checked" | "indeterminate" | "title" | "ariaLabel"> {
  /** With Shift held, the rows between this one and the last take part. */
  onChange: (checked: boolean, press: { shiftKey: boolean }) => void;
}

/** Selects a row without opening it. */
export function TableCheckbox({ onChange, ...box }: TableCheckboxProps) {
  const shiftKey = useRef(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keeps presses from the row around it
    // biome-ignore lint/a11y/useKeyWithClickEvents: the check box takes the keys
    <span
      data-row-interactive=""
      className="inline-grid align-middle"
      onClick={(event) => {
        event.stopPropagation();
        shiftKey.current = event.shiftKey;
      }}
    >
      <CheckboxControl
        {...box}
        onChange={(checked) => {
          onChange(checked, { shiftKey: shiftKey.current });
          shiftKey.current = false;
        }}
      />
    </span>
  );
}
