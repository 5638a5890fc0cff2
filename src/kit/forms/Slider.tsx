import { type ComponentProps, type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import { classNames } from "../classNames";
import "./slider.css";

interface SliderProps extends Omit<ComponentProps<"input">, "value" | "onChange" | "type" | "ref"> {
  value: number;
  min: number;
  max: number;
  /** Told when the slider is let go, and after each key. */
  onChange: (value: number) => void;
}

/** A number within bounds, for which the place says more than the figure. */
export function Slider({ value, onChange, className, ...input }: SliderProps) {
  const slider = useRef<HTMLInputElement>(null);
  const [moved, setMoved] = useState<number | null>(null);
  const release = useEffectEvent((place: number) => {
    setMoved(null);
    onChange(place);
  });

  // React has no name for this event: its own "change" comes with every move.
  useEffect(() => {
    const element = slider.current;
    const finish = () => element && release(element.valueAsNumber);
    element?.addEventListener("change", finish);
    return () => element?.removeEventListener("change", finish);
  }, []);

  const shown = moved ?? value;
  return (
    <input
      {...input}
      ref={slider}
      type="range"
      value={shown}
      style={{ "--filled": `${((shown - input.min) / (input.max - input.min)) * 100}%` } as CSSProperties}
      onChange={(event) => setMoved(event.target.valueAsNumber)}
      className={classNames("slider block h-5 w-full", className)}
    />
  );
}
