import type { ComponentProps } from "react";
import { classNames } from "../classNames";

export interface SliderProps extends Omit<ComponentProps<"input">, "value" | "onChange" | "type"> {
  value: number;
  onChange: (value: number) => void;
}

/** A number within bounds, for which the place says more than the figure. */
export function Slider({ value, onChange, className, ...input }: SliderProps) {
  return (
    <input
      {...input}
      type="range"
      value={value}
      onChange={(event) => onChange(event.target.valueAsNumber)}
      className={classNames("block h-5 w-full accent-accent", className)}
    />
  );
}
