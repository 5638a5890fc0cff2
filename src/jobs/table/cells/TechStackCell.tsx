/*
 * Shows a job's technologies as one line, with a button that opens them all. The click hands over
 * a copy of the title, company and items as they stand, which the dialog can show without the row.
 */
import type { JobRowCellContext } from ".";
import { InsightSpinner } from "./chips";
import { MaximizeLine } from "./icons";
import { MemoTechStackMarquee } from "./TechStackMarquee";

export function TechStackCell({ view, showTechStack }: JobRowCellContext) {
  // While the analysis runs, the spinner replaces everything, so an unfinished list cannot be
  // opened.
  if (view.jdInsightsLoading) return <InsightSpinner searched="tech stack" label="Analyzing tech stack" />;
  const { row, rowTechStack, normalizedJobTitle, normalizedCompanyName } = view;
  return (
    <>
      <MemoTechStackMarquee items={rowTechStack} />
      {rowTechStack.length > 0 && (
        <button
          type="button"
          aria-label="View full tech stack"
          data-tooltip="View full tech stack"
          onClick={() =>
            showTechStack({
              rowId: row.id,
              jobTitle: normalizedJobTitle || "Job",
              companyName: normalizedCompanyName,
              items: rowTechStack,
            })
          }
          className="job-more"
        >
          <MaximizeLine className="size-3!" />
        </button>
      )}
    </>
  );
}
