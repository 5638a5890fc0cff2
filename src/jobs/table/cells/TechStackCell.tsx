import { Maximize2 } from "lucide-react";
import type { JobCellProps } from ".";
import { InsightSpinner } from "./chips";
import { MemoTechStackMarquee } from "./TechStackMarquee";

export function TechStackCell({ view, showTechStack }: JobCellProps) {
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
          className="absolute right-1 grid size-6 place-items-center rounded-s bg-hover text-muted opacity-0 hover:text-text focus-visible:opacity-100 group-hover/row:opacity-100"
        >
          <Maximize2 className="size-3!" />
        </button>
      )}
    </>
  );
}
