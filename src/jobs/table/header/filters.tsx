/*
 * Provides the filter controls that stand in the column headings. Text fields keep two values in
 * the list store, the typed one and the one in force, and need a commit to turn the first into the
 * second. Select menus show the value in force directly and write a choice straight to the store.
 * The tag, tech, owner and tier filters are thin covers that supply the select menu with a field
 * and its options.
 */
import { X } from "lucide-react";
import type { KeyboardEvent } from "react";
import {
  classNames,
  headerFilterInputClassName,
  headerSelectTriggerClassName,
  isEnter,
  SelectMenu,
  useStore,
} from "#kit";
import type { ColumnFilterKey } from "#lib/jobs/list/filterRules";
import { atsTierFilterOptions, salaryTierFilterOptions } from "#lib/jobs/list/tiers";
import { useJobs } from "../../context";
import { type FilterOption, ownerFilterOptions, tagFilterOptions, techFilterOptions } from "./filterOptions";

/** A column that leaves rows out shows it. */
const IN_FORCE_CLASS = "border-accent/60 bg-accent-soft text-accent-strong";

/** What is typed counts with Enter alone; whoever leaves the field before gets the filter in force back. */
export function TextFilter({
  field,
  label,
  placeholder = "Filter… (Enter)",
}: {
  /**
   * Names the entry that is read and written in both the typed values and the filters in force.
   */
  field: ColumnFilterKey;
  label: string;
  placeholder?: string;
}) {
  const { list } = useJobs();
  // The input shows the typed value, which may differ from the filter in force until Enter is
  // pressed.
  const typed = useStore(list, ({ columnFilterInput }) => columnFilterInput[field]);
  // Asks the filter in force and not the typed text, so the highlight and the clear button do not
  // appear while one is still typing.
  const isInForce = useStore(list, ({ columnFilters }) => columnFilters[field] !== "");
  const onKeyDown = (event: KeyboardEvent) => {
    // Other keys go on to the input as usual.
    if (!isEnter(event)) return;
    // Keeps the browser from doing its own work on Enter, such as submitting a form around the
    // field.
    event.preventDefault();
    list.commitColumnFilters();
  };

  return (
    <span className="relative block w-full">
      <input
        type="search"
        value={typed}
        placeholder={placeholder}
        aria-label={label}
        onChange={(event) => list.changeColumnFilter(field, event.target.value)}
        onKeyDown={onKeyDown}
        onBlur={() => list.revertColumnFilterField(field)}
        className={classNames(
          headerFilterInputClassName,
          "[&::-webkit-search-cancel-button]:hidden",
          isInForce && IN_FORCE_CLASS,
          isInForce && "pr-6",
        )}
      />
      {isInForce && (
        <button
          type="button"
          aria-label={`Clear: ${label}`}
          data-tooltip="Clear filter"
          onClick={() => {
            // Emptying the field changes just the typed text, so the commit has to follow, as
            // Enter would do. In the other order the old text would be committed and the filter
            // would stay.
            list.changeColumnFilter(field, "");
            list.commitColumnFilters();
          }}
          className="absolute inset-y-0 right-0 grid w-6 place-items-center rounded-s text-accent-strong"
        >
          <X className="size-3!" />
        </button>
      )}
    </span>
  );
}

export interface ChoiceFilterProps {
  field: ColumnFilterKey;
  /** Read out. */
  label: string;
  /**
   * Must contain an entry with the empty value, or there is no way back to an unfiltered list from
   * this menu.
   */
  options: readonly FilterOption[];
  panelMinWidth?: number;
  /**
   * Forces the panel downwards. Otherwise the menu picks the direction itself.
   */
  opensDown?: boolean;
}

/** What is chosen is in force at once. */
export function ChoiceFilter({ field, label, options, panelMinWidth, opensDown }: ChoiceFilterProps) {
  const { list } = useJobs();
  // The same value that the chips in the rows compare with, so a press on a chip also shows in
  // this menu. An empty value is falsy and leaves the highlight off.
  const value = useStore(list, ({ columnFilters }) => columnFilters[field]);
  return (
    <SelectMenu
      value={value}
      options={options}
      onChange={(chosen) => list.changeColumnFilter(field, chosen)}
      ariaLabel={label}
      panelMinWidth={panelMinWidth}
      dropdownDirection={opensDown ? "down" : "auto"}
      className="w-full"
      triggerClassName={classNames(headerSelectTriggerClassName, value && IN_FORCE_CLASS)}
    />
  );
}

/**
 * The choices come from the rows store and follow the tags known there.
 */
export function TagFilter() {
  const tags = useStore(useJobs().rows, ({ availableTags }) => availableTags);
  return <ChoiceFilter field="tags" label="Filter by tag" options={tagFilterOptions(tags)} />;
}

export function TechFilter() {
  const technologies = useStore(useJobs().rows, ({ availableTechStack }) => availableTechStack);
  return (
    <ChoiceFilter field="techStack" label="Filter by tech stack" options={techFilterOptions(technologies)} />
  );
}

/**
 * Takes the member list and one's own id from the workspace store. The id is needed to mark one's
 * own entry among the owners.
 */
export function OwnerFilter() {
  const { orgMembers, clientId } = useStore(useJobs().workspace);
  return (
    <ChoiceFilter
      field="owner"
      label="Filter by job publisher"
      options={ownerFilterOptions(orgMembers, clientId)}
      panelMinWidth={168}
    />
  );
}

/**
 * The options are built once, when the module loads. The keys are filter fields at the same time,
 * so a new tier needs a key that the column filters know.
 */
const TIERS = {
  salaryTier: { label: "Filter by salary tier", options: salaryTierFilterOptions(), panelMinWidth: 168 },
  atsTier: { label: "Filter by ATS tier", options: atsTierFilterOptions(), panelMinWidth: 132 },
};

/**
 * The key serves twice: it names the filter field and picks the label, options and width. The
 * spread comes last, so an opensDown in a tier's entry would win over the one given here.
 */
export function TierFilterSelect({ columnKey }: { columnKey: keyof typeof TIERS }) {
  return <ChoiceFilter field={columnKey} opensDown {...TIERS[columnKey]} />;
}
