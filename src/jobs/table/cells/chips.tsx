/*
 * Draws the table cells whose content is short labels: tags, segment, requirements, salary and
 * regions, along with the chip parts that other cells borrow. Each cell takes the prepared row
 * view and picks between a spinner, a placeholder and chips. The filter chips keep no state of
 * their own. They read the filter in force from the shared list store and write back to it, so the
 * same value looks pressed in any row that shows it. Rows of several chips sit in a line that
 * scrolls itself to whichever chip the keyboard reaches.
 */
import type { ComponentProps, CSSProperties, FocusEvent, ReactNode } from "react";
import { REQUIREMENT_CHIP_STYLE, segmentChipStyle, tagChipStyle } from "#client/jobs/colors";
import { classNames, Spinner, useStore } from "#kit";
import type { ColumnFilterKey } from "#lib/jobs/list/filterRules";
import {
  requirementChipKey,
  requirementChipLabel,
  requirementLabel,
  requirementTitle,
} from "#lib/jobs/posting/catalogue";
import { useJobs } from "../../context";
import type { JobRowView } from "../rowView";

/**
 * Stands in for a missing value, so that a cell is never blank. The dash gives way to whatever the
 * caller puts inside, such as "No regions".
 */
export function Nothing({ children = "-" }: { children?: ReactNode }) {
  return <span className="text-faint">{children}</span>;
}

/**
 * The keys reach chips behind the column's edge. The line moves to them, and back when they go on. Under the pointer it
 * stays, or a press would end on another chip.
 */
export const leadToFocus = {
  // React lets focus events rise from the chips, so one handler on the line serves them all:
  // currentTarget is the line, target the chip that got the focus.
  onFocus({ currentTarget: line, target: chip }: FocusEvent<HTMLElement>) {
    // A press with the pointer on a button does not normally match :focus-visible, which is what
    // keeps the line still under the mouse.
    if (!chip.matches(":focus-visible")) return;
    const [seen, wanted] = [line.getBoundingClientRect(), chip.getBoundingClientRect()];
    // Moves by the distance between the two middles. A line from 100 with width 200 has its middle
    // at 200, a chip from 320 with width 40 has it at 340, so the line scrolls on by 140. The
    // browser holds scrollLeft within its range, so the first and last chips may stay off centre.
    line.scrollLeft += wanted.left + wanted.width / 2 - (seen.left + seen.width / 2);
  },
  onBlur({ currentTarget: line, relatedTarget: next }: FocusEvent<HTMLElement>) {
    // A step from chip to chip stays inside the line and must not reset it. When the focus goes
    // nowhere, next is null, contains answers false, and the line returns to its start.
    if (!line.contains(next)) line.scrollLeft = 0;
  },
};

function ChipList({ children }: { children: ReactNode }) {
  return (
    <span {...leadToFocus} className="job-chips">
      {children}
    </span>
  );
}

/** A chip that has its column to itself. */
export function LoneChip({ tooltip, ...chip }: ComponentProps<"span"> & { tooltip: string }) {
  // The tooltip is taken out of the props because it becomes a data attribute. The rest is spread
  // last, so a className from the caller replaces these classes instead of adding to them.
  return <span data-tooltip={tooltip} className="job-chip job-chip--lone" {...chip} />;
}

export interface FilterChipProps {
  field: ColumnFilterKey;
  value: string;
  /** What a click does; the other one while the list is filtered by this chip. */
  showTitle: string;
  clearTitle: string;
  style: CSSProperties;
  children?: ReactNode;
  /** A copy that is there for the eye alone. */
  isCopy?: boolean;
  /** It has its column to itself. */
  isLone?: boolean;
}

/** Filters the list by what it says, and once more no longer. */
export function FilterChip({
  field,
  value,
  showTitle,
  clearTitle,
  style,
  children = value,
  isCopy = false,
  isLone = false,
}: FilterChipProps) {
  // The chip needs the jobs context around it, wherever it is drawn.
  const { list } = useJobs();
  // Compares with the whole filter value of the field, so at most one value per field is active,
  // and a press on another chip replaces the former choice.
  const isActive = useStore(list, ({ columnFilters }) => columnFilters[field] === value);
  return (
    <button
      type="button"
      data-row-interactive=""
      data-tooltip={isActive ? clearTitle : showTitle}
      aria-pressed={isActive}
      tabIndex={isCopy ? -1 : undefined}
      onClick={(event) => {
        // Without this the press would rise to the row, where a press opens the job.
        event.stopPropagation();
        // The empty value means no filter. With "react" in force, a press on the "react" chip
        // writes "", and a press on "vue" writes "vue".
        list.changeColumnFilter(field, isActive ? "" : value);
      }}
      style={style}
      className={classNames("job-chip", isLone && "job-chip--lone")}
    >
      {children}
    </button>
  );
}

/**
 * The tag serves as key, filter value and source of the colour alike, so the tags of one row have
 * to be distinct.
 */
export function TagsCell({ view }: { view: JobRowView }) {
  if (view.rowTags.length === 0) return <Nothing />;
  return (
    <ChipList>
      {view.rowTags.map((tag) => (
        <FilterChip
          key={tag}
          field="tags"
          value={tag}
          style={tagChipStyle(tag)}
          showTitle={`Show jobs tagged ${tag}`}
          clearTitle={`Clear ${tag} tag filter`}
        />
      ))}
    </ChipList>
  );
}

/** Turns while the server reads the job's description for what this column shows. */
export function InsightSpinner({ searched, label }: { searched: string; label: string }) {
  return (
    <span data-tooltip={`Analyzing job description for ${searched}…`} className="text-faint">
      <Spinner label={label} className="size-4!" />
    </span>
  );
}

export function SegmentCell({ view }: { view: JobRowView }) {
  // Loading is asked first: until the insights are there, a missing segment does not yet mean that
  // there is none.
  if (view.jdInsightsLoading)
    return <InsightSpinner searched="engineering segment" label="Analyzing segment" />;
  const segment = view.rowSegment;
  if (!segment) return <Nothing />;
  return (
    <FilterChip
      field="engineeringSegment"
      value={segment}
      style={segmentChipStyle(segment)}
      showTitle={`Show ${segment} jobs`}
      clearTitle={`Clear ${segment} segment filter`}
      isLone
    />
  );
}

/**
 * The filter compares the code alone, while key, label and tooltip come from the whole
 * requirement. Two requirements that share a code would therefore light up together.
 */
export function RequirementsCell({ view }: { view: JobRowView }) {
  if (view.jdInsightsLoading) {
    return <InsightSpinner searched="hiring requirements" label="Analyzing requirements" />;
  }
  if (view.rowRequirements.length === 0) return <Nothing />;
  return (
    <ChipList>
      {view.rowRequirements.map((requirement) => (
        <FilterChip
          key={requirementChipKey(requirement)}
          field="jobRequirement"
          value={requirement.code}
          style={REQUIREMENT_CHIP_STYLE}
          showTitle={requirementTitle(requirement)}
          clearTitle={`Clear ${requirementLabel(requirement.code)} filter`}
        >
          {requirementChipLabel(requirement)}
        </FilterChip>
      ))}
    </ChipList>
  );
}

export function SalaryCell({ view }: { view: JobRowView }) {
  if (view.jdInsightsLoading) return <InsightSpinner searched="salary" label="Analyzing salary range" />;
  // An empty label counts as no salary and gives the dash.
  if (!view.salaryLabel) return <Nothing />;
  return (
    <LoneChip
      tooltip={`Suggested salary range: ${view.salaryLabel}`}
      style={{ color: "var(--text)", fontVariantNumeric: "tabular-nums" }}
    >
      {view.salaryLabel}
    </LoneChip>
  );
}

/**
 * These chips are plain spans that filter nothing. The image has an empty alt because the label
 * beside it already says the same.
 */
export function LocationCell({ view }: { view: JobRowView }) {
  if (view.selectedLocations.length === 0) return <Nothing>No regions</Nothing>;
  return (
    <ChipList>
      {view.selectedLocations.map(({ value, label, iconSrc }) => (
        <span key={value} data-tooltip={label} className="job-chip">
          <img src={iconSrc} alt="" className="size-3.5" />
          {label}
        </span>
      ))}
    </ChipList>
  );
}

/**
 * A copy passes isCopy on to the filter chip, which then leaves the Tab order, so the keys do not
 * meet the same technology twice. It can still be pressed with the pointer.
 */
export function TechChip({ name, isCopy }: { name: string } & Pick<FilterChipProps, "isCopy">) {
  return (
    <FilterChip
      field="techStack"
      value={name}
      style={tagChipStyle(name)}
      showTitle={`Show jobs with ${name}`}
      clearTitle={`Clear ${name} tech filter`}
      isCopy={isCopy}
    />
  );
}
