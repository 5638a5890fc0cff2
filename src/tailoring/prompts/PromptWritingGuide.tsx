/*
 * Renders a foldable help panel with advice on writing resume prompts, followed by a row of chips
 * for the placeholders a prompt may contain. The advice is fixed text kept here, while the chips
 * are drawn from the shared placeholder list, so a placeholder added there appears without a
 * change to this component. Whether the panel is open is local state, so it is closed again after
 * a remount.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { Button, Chip, classNames } from "#kit";
import { promptPlaceholders } from "#lib/profiles/prompts";

/**
 * Pairs of title and body, shown in this order. The title doubles as the React key, so two rules
 * must not share one, and the list adds a full stop after it, so titles are written without.
 */
const promptWritingRules = [
  [
    "You own the content rules",
    "Your preset controls headline style, bullet format, skills layout, tone, and section emphasis. The app only enforces JSON shape and fact safety in the system prompt.",
  ],
  [
    "Use placeholders or skip them",
    "Include <<PASTE …>> tokens where you want profile facts and the job description inserted. If you omit them, Kestrova prepends [CANDIDATE FACTS] and [TARGET JOB DESCRIPTION] before your text automatically.",
  ],
  [
    "Modular sections work well",
    "Split instructions by section (headline, summary, experience, skills) with clear inputs and output rules. The default Primary preset is a full modular example you can edit.",
  ],
  [
    "ATS platform rules apply on top",
    "When a job board is detected (Greenhouse, Lever, Ashby, etc.), platform-specific rules are appended and override your preset on conflict. Write your base style; let the app tune per board.",
  ],
  [
    "Stay factual",
    "Ask the model to use only supplied work history and skills. Do not instruct it to invent employers, dates, or credentials—the pipeline will reject or trim unsafe output.",
  ],
];

export function PromptWritingGuide() {
  // The same flag turns the chevron, sets aria-expanded and mounts the body. The body exists only
  // while open, so its appear animation plays at each opening.
  const [isOpen, setOpen] = useState(false);
  return (
    <section
      aria-label="Prompt writing rules"
      className="shrink-0 border-line border-t pt-3 [anchor-name:--view-foot]"
    >
      <Button
        kind="quiet"
        size="s"
        aria-expanded={isOpen}
        icon={<ChevronRight className={classNames("transition-transform", isOpen && "rotate-90")} />}
        onClick={() => setOpen(!isOpen)}
      >
        Resume prompt writing rules
      </Button>
      {isOpen && (
        <div className="mt-2 animate-appear px-3 text-muted text-xs">
          <ul className="grid gap-x-8 gap-y-2 lg:grid-cols-2">
            {promptWritingRules.map(([title, body]) => (
              <li key={title}>
                <b className="font-semibold text-text">{title}.</b> {body}
              </li>
            ))}
          </ul>
          <div className="mt-3 flex flex-wrap items-center gap-1.5">
            <span className="mr-1 font-semibold text-text">Optional placeholders</span>
            {promptPlaceholders.map(({ token, label }) => (
              <Chip key={token} tooltip={token}>
                {label}
              </Chip>
            ))}
          </div>
        </div>
      )}
    </section>
  );
}
