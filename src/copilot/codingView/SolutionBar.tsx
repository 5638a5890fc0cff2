import { countFollowUps } from "#lib/answers/codingTexts";
import { solutionEnvironmentTitle } from "#lib/answers/solutionEnvironment";
import { solutionEnvironmentIconHtml } from "#lib/answers/solutionEnvironmentIcons";
import type { CodingSolution } from "#lib/coding/codingRecords";

interface SolutionBarProps {
  solutions: readonly CodingSolution[];
  shown: CodingSolution | null;
  onPick: (solution: CodingSolution) => void;
}

function CopilotSolutionEnvironmentIcon({ solution, active }: { solution: CodingSolution; active: boolean }) {
  // biome-ignore lint/security/noDangerouslySetInnerHtml: one of our own drawings, which the overlay shows too.
  return <span dangerouslySetInnerHTML={{ __html: solutionEnvironmentIconHtml(solution, active) }} />;
}

/** One icon for each problem of the interview. */
export function SolutionBar({ solutions, shown, onPick }: SolutionBarProps) {
  return (
    <nav aria-label="Solutions" className="w-12 shrink-0 overflow-y-auto bg-surface [scrollbar-width:none]">
      {solutions.length === 0 && <p className="py-3 text-center text-faint">-</p>}
      {solutions.map((solution) => {
        const title = solutionEnvironmentTitle(solution);
        const followUps = countFollowUps(solution.commitHistory);
        return (
          <button
            key={solution.id}
            type="button"
            aria-label={title}
            aria-pressed={solution === shown}
            data-tooltip={title}
            onClick={() => onPick(solution)}
            className="relative grid h-11 w-full place-items-center -outline-offset-2 hover:bg-hover aria-pressed:shadow-[inset_2px_0_var(--accent)]"
          >
            <CopilotSolutionEnvironmentIcon solution={solution} active={solution === shown} />
            {followUps > 0 && (
              <span className="absolute top-0.5 right-0.5 min-w-4 rounded-full bg-accent px-1 font-semibold text-on-accent text-xs leading-4">
                {followUps}
              </span>
            )}
          </button>
        );
      })}
    </nav>
  );
}
