import { type ReactNode, useId } from "react";
import { classNames } from "../classNames";

export interface Choice<Value extends string> {
  value: Value;
  label: string;
  helper?: string;
}

interface ChoiceGroupProps<Value extends string, Option extends Choice<Value>> {
  /** What is chosen: "Theme mode". */
  label: string;
  value: Value;
  choices: readonly Option[];
  onChange: (value: Value) => void;
  className?: string;
}

interface RadioProps {
  group: string;
  label: string;
  checked: boolean;
  onChoose: () => void;
  tooltip?: string;
  children: ReactNode;
  className?: string;
}

/** A native radio button under whatever is drawn for it: the arrow keys go from one to the next. */
function Radio({ group, label, checked, onChoose, tooltip, children, className }: RadioProps) {
  return (
    <span data-tooltip={tooltip} className={classNames("relative", className)}>
      <input
        type="radio"
        name={group}
        aria-label={label}
        checked={checked}
        onChange={onChoose}
        className="absolute inset-0 z-1 size-full appearance-none rounded-m"
      />
      {children}
    </span>
  );
}

/** One of a few, each with a word on what it means. */
export function ChoiceCards<Value extends string>({
  label,
  value,
  choices,
  onChange,
  className = "grid-cols-2",
}: ChoiceGroupProps<Value, Choice<Value>>) {
  const group = useId();
  return (
    <div role="radiogroup" aria-label={label} className={classNames("grid gap-2", className)}>
      {choices.map((choice) => {
        const isChosen = choice.value === value;
        return (
          <Radio
            key={choice.value}
            group={group}
            label={choice.label}
            checked={isChosen}
            onChoose={() => onChange(choice.value)}
            className={classNames(
              "flex flex-col gap-0.5 rounded-m px-3.5 py-3 transition-colors duration-150",
              isChosen ? "bg-accent-soft" : "bg-surface hover:bg-hover",
            )}
          >
            <span className={classNames("font-[560]", isChosen && "text-accent-strong")}>{choice.label}</span>
            {choice.helper && <span className="text-muted text-xs">{choice.helper}</span>}
          </Radio>
        );
      })}
    </div>
  );
}

export interface ColorChoice<Value extends string> extends Choice<Value> {
  /** A colour or a gradient, as a CSS background. */
  sample: string;
}

export function ColorSwatches<Value extends string>({
  label,
  value,
  choices,
  onChange,
  className,
}: ChoiceGroupProps<Value, ColorChoice<Value>>) {
  const group = useId();
  return (
    <div role="radiogroup" aria-label={label} className={classNames("flex flex-wrap gap-2", className)}>
      {choices.map((choice) => {
        const isChosen = choice.value === value;
        return (
          <Radio
            key={choice.value}
            group={group}
            label={choice.label}
            checked={isChosen}
            onChoose={() => onChange(choice.value)}
            tooltip={choice.label}
            className="flex w-14 flex-col items-center gap-2 py-1"
          >
            <span
              style={{ background: choice.sample }}
              className={classNames(
                "size-8 rounded-full transition-transform duration-150",
                isChosen && "scale-110 outline-2 outline-accent outline-offset-3",
              )}
            />
            <span className={classNames("text-xs", isChosen ? "font-[560] text-text" : "text-muted")}>
              {choice.label}
            </span>
          </Radio>
        );
      })}
    </div>
  );
}
