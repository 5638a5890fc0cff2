/*
 * Shows a button with the number of active rules, and in its popover the rule editor together with
 * the count of matching jobs. While no rules are stored, the editor is given the quick filters
 * turned into an expression. The first edit sends that expression, with the change in it, to the
 * list; from then on the stored rules are what is shown and edited.
 */
import { ListFilter } from "lucide-react";
import { useMemo } from "react";
import { Button, LinkButton, Popover, useStore } from "#kit";
import {
  columnFiltersToExpression,
  countActiveRules,
  emptyFilterExpression,
  isFilterExpressionEmpty,
} from "#lib/jobs/list/filterRules";
import { useJobs } from "../context";
import { FilterExpressionEditor } from "./FilterExpressionEditor";

/** Narrows the list by rules, for what the quick filters of the table cannot say. */
export function RulesMenu() {
  const expression = useStore(useJobs().list, (state) => state.jobFilterExpression);
  // At zero the button is quiet and reads just "Rules"; at 3 it is marked as selected and reads
  // "Rules (3)".
  const count = countActiveRules(expression);
  return (
    <Popover
      label="Filter rules"
      placement="bottom-start"
      className="w-176 max-w-[92vw] p-4"
      trigger={
        <Button
          size="s"
          kind={count > 0 ? "selected" : "quiet"}
          icon={<ListFilter />}
          tooltip="Filter by rules in AND/OR groups"
        >
          {count > 0 ? `Rules (${count})` : "Rules"}
        </Button>
      }
    >
      <Rules />
    </Popover>
  );
}

/** Whoever has set quick filters goes on from there. */
function Rules() {
  const { list, rows, workspace, page } = useJobs();
  // Takes the column filters that are in force, so text still being typed into a quick filter is
  // not carried over into the rules.
  const { jobFilterExpression, columnFilters } = useStore(list, (state) => ({
    jobFilterExpression: state.jobFilterExpression,
    columnFilters: state.columnFilters,
  }));
  const { availableTags, availableTechStack } = useStore(rows);
  const orgMembers = useStore(workspace, (state) => state.orgMembers);
  const { total, searched } = useStore(page, (state) => ({
    total: state.totalFiltered,
    searched: state.searched,
  }));
  // Asks whether anything is stored, even a rule without a value yet, so that a half-made rule
  // stays in the editor. When the last rule and group are removed the sum is 0, and the editor is
  // back to the quick filters' expression.
  const hasRules = jobFilterExpression.rules.length + jobFilterExpression.groups.length > 0;
  const isFiltering = !isFilterExpressionEmpty(jobFilterExpression);
  // Made anew only with the filters: another rule's id would close the list that is open in it.
  const ofQuickFilters = useMemo(() => columnFiltersToExpression(columnFilters), [columnFilters]);

  // With 12 matches and searched at "5000 of 48000", the line reads "12 jobs match so far,
  // searched 5000 of 48000"; with searched null it ends after "match".
  return (
    <>
      <FilterExpressionEditor
        expression={hasRules ? jobFilterExpression : ofQuickFilters}
        onChange={list.setFilterExpression}
        suggestions={{ tags: availableTags, techStack: availableTechStack, orgMembers }}
      />
      {isFiltering && (
        <p className="mt-3 flex justify-between border-line border-t pt-3 text-muted text-xs">
          <span role="status">
            {total} {total === 1 ? "job matches" : "jobs match"}
            {searched && ` so far, searched ${searched}`}
          </span>
          <LinkButton onClick={() => list.setFilterExpression(emptyFilterExpression())}>
            Clear rules
          </LinkButton>
        </p>
      )}
    </>
  );
}
