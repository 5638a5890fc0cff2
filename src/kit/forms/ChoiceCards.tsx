/*
 * Offers one choice out of a few as native radio buttons with a custom drawing under them. The
 * shared group owns the inputs, their names and the test for what is chosen, and the two exported
 * forms give it a layout and a function that draws one choice. A press or an arrow key calls
 * `onChange` with the choice's value, and the drawing follows when the caller passes the new value
 * back.
 */
import { type ReactNode, useId } from "react";
import { classNames } from "../classNames";

export interface Choice<Value extends string> {
  /**
   * Must differ within a group: it is the React key and decides which choice is drawn as chosen.
   */
  value: Value;
  label: string;
  helper?: string;
}

/**
 * `Option` is a parameter of its own so that the drawing function sees fields beyond `Choice`,
 * such as the `sample` of a colour.
 */
interface ChoiceGroupProps<Value extends string, Option extends Choice<Value>> {
  /** What is chosen: "Theme mode". */
  label: string;
  value: Value;
  choices: readonly Option[];
  onChange: (value: Value) => void;
  className?: string;
}

interface RadioGroupProps<Value extends string, Option extends Choice<Value>>
  extends ChoiceGroupProps<Value, Option> {
  /**
   * Gets the whole choice and whether it is the current one. What it returns lies under the
   * transparent input, so a button or link in it would not get the press.
   */
  draw: (choice: Option, isChosen: boolean) => ReactNode;
  hasTooltips?: boolean;
}

/** A native radio button under whatever is drawn for each choice: the arrow keys go from one to the next. */
function RadioGroup<Value extends string, Option extends Choice<Value>>({
  label,
  value,
  choices,
  onChange,
  className,
  draw,
  hasTooltips,
}: RadioGroupProps<Value, Option>) {
  // Radio buttons with one name exclude one another, so two groups on a page need different names.
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={className}>
      {choices.map((choice) => (
        <span
          key={choice.value}
          data-tooltip={hasTooltips ? choice.label : undefined}
          className="relative grid"
        >
          <input
            type="radio"
            name={name}
            aria-label={choice.label}
            checked={choice.value === value}
            onChange={() => onChange(choice.value)}
            className="absolute inset-0 z-1 size-full appearance-none rounded-m"
          />
          {draw(choice, choice.value === value)}
        </span>
      ))}
    </div>
  );
}

/** One of a few, each with a word on what it means. */
export function ChoiceCards<Value extends string>({
  className = "grid-cols-2",
  ...group
}: ChoiceGroupProps<Value, Choice<Value>>) {
  // The hover colour hangs on the parent, `[:hover>&]`, because the input above the card takes the
  // pointer and the card itself is not hovered.
  return (
    <RadioGroup
      {...group}
      className={classNames("grid gap-2", className)}
      draw={({ label, helper }, isChosen) => (
        <span
          className={classNames(
            "flex flex-col gap-0.5 rounded-m px-3.5 py-3 transition-colors duration-150",
            isChosen ? "bg-accent-soft" : "bg-surface [:hover>&]:bg-hover",
          )}
        >
          <span className={classNames("font-[560]", isChosen && "text-accent-strong")}>{label}</span>
          {helper && <span className="text-muted text-xs">{helper}</span>}
        </span>
      )}
    />
  );
}

interface ColorChoice<Value extends string> extends Choice<Value> {
  /** A colour or a gradient, as a CSS background. */
  sample: string;
}

export function ColorSwatches<Value extends string>({
  className,
  ...group
}: ChoiceGroupProps<Value, ColorChoice<Value>>) {
  // Tooltips repeat the label over the whole swatch. `forced-color-adjust-none` keeps the samples
  // visible in high contrast mode, where the browser would otherwise replace their backgrounds.
  return (
    <RadioGroup
      {...group}
      hasTooltips
      className={classNames("flex flex-wrap gap-2", className)}
      draw={({ label, sample }, isChosen) => (
        <span className="flex w-14 flex-col items-center gap-2 py-1">
          <span
            style={{ background: sample }}
            className={classNames(
              "size-8 rounded-full transition-transform duration-150 forced-color-adjust-none",
              isChosen && "scale-110 outline-2 outline-accent outline-offset-3",
            )}
          />
          <span className={classNames("text-xs", isChosen ? "font-[560] text-text" : "text-muted")}>
            {label}
          </span>
        </span>
      )}
    />
  );
}
