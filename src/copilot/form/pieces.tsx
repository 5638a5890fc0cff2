import { type ReactNode, useId } from "react";
import { Button } from "#kit";
import { INTERVIEW_LANGUAGES } from "#lib/interviews/catalog";

interface PrepStepProps {
  step: number;
  title: string;
  description: string;
  children: ReactNode;
}

export function PrepStep({ step, title, description, children }: PrepStepProps) {
  const titleId = useId();
  return (
    <section
      aria-labelledby={titleId}
      className="grid min-w-0 grid-cols-[28px_minmax(0,1fr)] content-start gap-x-3 gap-y-4"
    >
      <span
        aria-hidden
        className="grid size-7 place-items-center rounded-full bg-surface font-semibold text-muted text-xs"
      >
        {step}
      </span>
      <header>
        <h2 id={titleId} className="font-[620] text-[15px]">
          {title}
        </h2>
        <p className="text-muted text-xs">{description}</p>
      </header>
      <div className="col-start-2 flex flex-col gap-4">{children}</div>
    </section>
  );
}

/** A caption over several controls that belong together. */
export function Choices({
  label,
  disabled,
  children,
}: {
  label: string;
  disabled?: boolean;
  children: ReactNode;
}) {
  return (
    <fieldset disabled={disabled} className="min-w-0">
      <legend className="mb-1.5 font-[520] text-muted">{label}</legend>
      <div className="flex flex-wrap gap-1.5">{children}</div>
    </fieldset>
  );
}

interface LanguagePillsProps {
  label: string;
  chosen: readonly string[];
  disabled: boolean;
  onPress(code: string): void;
}

export function LanguagePills({ label, chosen, disabled, onPress }: LanguagePillsProps) {
  return (
    <Choices label={label} disabled={disabled}>
      {INTERVIEW_LANGUAGES.map(({ value, label: name, shortLabel, flagUrl }) => (
        <Button
          key={value}
          size="s"
          kind={chosen.includes(value) ? "selected" : "plain"}
          aria-pressed={chosen.includes(value)}
          icon={<img src={flagUrl} alt={`${name} flag`} className="size-4 rounded-full object-cover" />}
          onClick={() => onPress(value)}
        >
          {shortLabel}
        </Button>
      ))}
    </Choices>
  );
}
