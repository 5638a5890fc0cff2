/*
 * Shows all technologies of one job in a modal dialog, or a line saying that none were detected.
 * It draws from the `ShownTechStack` it is given and reads no store, so it stays complete when the
 * row is no longer on the page.
 */
import { X } from "lucide-react";
import { useId } from "react";
import { IconButton, ModalDialog } from "#kit";
import { TechChip } from "./cells/chips";

/** What the row said when it was asked; it may leave the page meanwhile. */
export interface ShownTechStack {
  rowId: string;
  jobTitle: string;
  companyName: string;
  /**
   * Each item is also the React key of its chip, so the names must differ from one another.
   */
  items: readonly string[];
}

export function TechStackDialog({ stack, onClose }: { stack: ShownTechStack; onClose: () => void }) {
  // Ties the heading to the dialog, which takes its accessible name from it.
  const titleId = useId();
  // Empty parts drop out, so no separator is left over: a title without a company gives just the
  // title.
  const posting = [stack.jobTitle, stack.companyName].filter(Boolean).join(" · ");
  return (
    <ModalDialog open onClose={onClose} ariaLabelledBy={titleId} className="w-120">
      <div className="flex items-start gap-3 px-6 pt-5 pb-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold font-title text-[18px] leading-tight">
            Tech stack
          </h2>
          <p className="mt-1.5 truncate text-muted" data-tooltip="" data-tooltip-clipped="">
            {posting}
          </p>
        </div>
        <IconButton
          label="Close tech stack"
          icon={<X />}
          size="s"
          onClick={onClose}
          className="-mt-1 -mr-2"
        />
      </div>
      <div className="px-6 pb-6">
        {stack.items.length === 0 ? (
          <p className="text-muted">No technologies detected for this job yet.</p>
        ) : (
          <>
            <div className="flex max-h-[min(50vh,20rem)] flex-wrap gap-2 overflow-y-auto p-px">
              {stack.items.map((item) => (
                <TechChip key={item} name={item} />
              ))}
            </div>
            <p className="mt-4 text-faint text-xs">
              Click a technology to filter the job list. Close to keep browsing.
            </p>
          </>
        )}
      </div>
    </ModalDialog>
  );
}
