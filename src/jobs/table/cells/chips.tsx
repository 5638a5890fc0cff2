import type { CSSProperties, ReactNode } from "react";
import { Chip, classNames, Spinner, useStore } from "../../../kit";
import { REQUIREMENT_CHIP_STYLE, segmentChipStyle, tagChipStyle } from "../../../lib/jobs/colors";
import type { ColumnFilterKey } from "../../../lib/jobs/list/filterRules";
import {
  requirementChipKey,
  requirementChipLabel,
  requirementLabel,
  requirementTitle,
} from "../../../lib/jobs/posting/catalogue";
import { useJobs } from "../../context";
import type { JobRowView } from "../rowView";

export function Nothing({ children = "-" }: { children?: ReactNode }) {
  return <span className="text-faint">{children}</span>;
}

/** Chips that run on behind the column's edge fade out there. */
export function ChipList({ children }: { children: ReactNode }) {
  return (
    <span className="flex w-full gap-1.5 overflow-hidden pr-4.5 mask-r-from-[calc(100%-18px)]">
      {children}
    </span>
  );
}

/** For a chip that has its column to itself: it reaches into the gap beside it before its text is cut. */
export const LONE_CHIP_CLASS = "-mr-1.75 min-w-0 max-w-none! shrink! px-1.25! tracking-tight";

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
  className?: string;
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
  className,
}: FilterChipProps) {
  const { list } = useJobs();
  const isActive = useStore(list, ({ columnFilters }) => columnFilters[field] === value);
  return (
    <button
      type="button"
      data-row-interactive=""
      data-tooltip={isActive ? clearTitle : showTitle}
      aria-pressed={isActive}
      tabIndex={isCopy ? -1 : undefined}
      onClick={(event) => {
        event.stopPropagation();
        list.changeColumnFilter(field, isActive ? "" : value);
      }}
      style={style}
      className={classNames(
        "-outline-offset-2 h-6 shrink-0 truncate rounded-[7px] border px-1.75 font-[520] text-xs transition-[filter] hover:brightness-115 light:hover:brightness-95",
        isActive && "ring-1 ring-accent",
        className,
      )}
    >
      {children}
    </button>
  );
}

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
      className={LONE_CHIP_CLASS}
    />
  );
}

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
  if (!view.salaryLabel) return <Nothing />;
  return (
    <Chip
      tooltip={`Suggested salary range: ${view.salaryLabel}`}
      className={`${LONE_CHIP_CLASS} text-text! tabular-nums`}
    >
      {view.salaryLabel}
    </Chip>
  );
}

export function LocationCell({ view }: { view: JobRowView }) {
  if (view.selectedLocations.length === 0) return <Nothing>No regions</Nothing>;
  return (
    <ChipList>
      {view.selectedLocations.map(({ value, label, iconSrc }) => (
        <Chip
          key={value}
          tooltip={label}
          icon={<img src={iconSrc} alt="" className="size-3.5" />}
          className="shrink-0 px-1.5!"
        >
          {label}
        </Chip>
      ))}
    </ChipList>
  );
}
