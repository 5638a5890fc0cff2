/*
 * Draws one heading of the jobs table from its column key. A table of looks supplies the hue, the
 * filter, the name for the resize handle and, for two narrow columns, a control in place of the
 * label. The shared column catalogue supplies the label and whether the column sorts. The filters
 * and controls placed here are bare elements that read their stores when they are drawn, so the
 * heading passes them no state. Sorting, filters and the page selection thus reach a heading
 * through the jobs context and not through its props.
 */
import { Bookmark } from "lucide-react";
import type { CSSProperties, MouseEvent, ReactElement, ReactNode } from "react";
import { REQUIREMENTS_HEADER_LABEL_STYLE, SEGMENT_HEADER_LABEL_STYLE } from "#client/jobs/colors";
import { jobRegionFilterOptions } from "#client/jobs/posting/regions";
import {
  classNames,
  companyLabelStyle,
  dateLabelStyle,
  jobLinkLabelStyle,
  postingLabelStyle,
  ResizableHeaderCell,
  TableCheckbox,
  tagsLabelStyle,
  techLabelStyle,
  useStore,
} from "#kit";
import { JOB_COLUMNS, type JobColumnKey } from "#lib/jobs/list/columns";
import { DAY_FILTER_PLACEHOLDER } from "#lib/jobs/list/dayFilters";
import { useJobs } from "../../context";
import {
  appliedFilterOptions,
  exportFormatFilterOptions,
  platformFilterOptions,
  requirementFilterOptions,
  segmentFilterOptions,
} from "./filterOptions";
import { ChoiceFilter, OwnerFilter, TagFilter, TechFilter, TextFilter, TierFilterSelect } from "./filters";
import { SortableColumnHeader } from "./SortableColumnHeader";

/**
 * All parts are optional: a column without a filter, such as the row actions, simply has a heading
 * with less in it.
 */
interface HeaderLook {
  /** The column's own hue. */
  headerLabelStyle?: CSSProperties;
  /**
   * An element and not a component, made once when the module loads. It can be reused between
   * drawings because it holds nothing but its props.
   */
  filter?: ReactElement;
  /** For the handle at its edge, where the column's label does not say it. */
  resizeName?: string;
  /**
   * A flex alignment class for the stacked label and filter. Without it they stand at the start.
   */
  align?: string;
  /** In place of the sortable label. */
  content?: ReactNode;
}

/**
 * The full record makes a column without an entry a compile error. The two controls used in it are
 * declared further down, which works because function declarations are hoisted. As constants they
 * would not yet exist when this table is built.
 */
const headers: Record<JobColumnKey, HeaderLook> = {
  rowNumber: { resizeName: "row number", align: "items-center", content: <NewJobsToggle /> },
  batch: { resizeName: "batch selection", align: "items-center", content: <PageCheckbox /> },
  createdAt: {
    headerLabelStyle: dateLabelStyle,
    filter: <TextFilter field="createdAt" label="Filter by date" placeholder={DAY_FILTER_PLACEHOLDER} />,
  },
  url: { headerLabelStyle: jobLinkLabelStyle, filter: <TextFilter field="url" label="Filter by job link" /> },
  posting: {
    headerLabelStyle: postingLabelStyle,
    filter: <TextFilter field="posting" label="Filter by posting" />,
  },
  company: {
    headerLabelStyle: companyLabelStyle,
    filter: <TextFilter field="company" label="Filter by company" />,
  },
  tags: { headerLabelStyle: tagsLabelStyle, filter: <TagFilter /> },
  techStack: { headerLabelStyle: techLabelStyle, filter: <TechFilter /> },
  engineeringSegment: {
    headerLabelStyle: SEGMENT_HEADER_LABEL_STYLE,
    filter: (
      <ChoiceFilter
        field="engineeringSegment"
        label="Filter by engineering segment"
        options={segmentFilterOptions}
        panelMinWidth={168}
      />
    ),
  },
  jobRequirements: {
    headerLabelStyle: REQUIREMENTS_HEADER_LABEL_STYLE,
    filter: (
      <ChoiceFilter
        field="jobRequirement"
        label="Filter by job requirement"
        options={requirementFilterOptions}
        panelMinWidth={168}
      />
    ),
  },
  platform: {
    filter: (
      <ChoiceFilter
        field="platform"
        label="Filter by job platform"
        options={platformFilterOptions}
        panelMinWidth={148}
      />
    ),
  },
  owner: { filter: <OwnerFilter /> },
  salary: { filter: <TierFilterSelect columnKey="salaryTier" /> },
  location: {
    filter: <ChoiceFilter field="location" label="Filter by job location" options={jobRegionFilterOptions} />,
  },
  exportFormat: {
    filter: (
      <ChoiceFilter
        field="exportFormat"
        label="Filter by export format"
        options={exportFormatFilterOptions}
      />
    ),
  },
  applied: {
    resizeName: "applied",
    align: "items-center",
    filter: (
      <ChoiceFilter
        field="applied"
        label="Filter by applied status"
        options={appliedFilterOptions}
        panelMinWidth={112}
      />
    ),
  },
  exportAts: { resizeName: "export and ATS", filter: <TierFilterSelect columnKey="atsTier" /> },
  actions: { resizeName: "row actions" },
};

export interface JobsHeaderCellProps {
  columnKey: JobColumnKey;
  width: number;
  /**
   * Told of the press that begins a resize, together with a key. The heading does not track the
   * drag itself and passes this on to the resizable cell.
   */
  onResizeStart: (key: string, press: MouseEvent) => void;
}

/**
 * Width and resize handler are not looked at here. They travel in the rest to the resizable cell.
 */
export function JobsHeaderCell({ columnKey, ...cell }: JobsHeaderCellProps) {
  // The presence of content also narrows the padding below, since a lone button or checkbox needs
  // less room at the sides than a label.
  const { headerLabelStyle, filter, resizeName, align = "items-start", content } = headers[columnKey];
  // The columns that cannot sort have no sortKey at all, so its presence in the rest is the test,
  // both for TypeScript and for drawing the sortable label.
  const { label, ...column } = JOB_COLUMNS[columnKey];
  const { list } = useJobs();
  // Gives false for a column that cannot sort or is not the one sorted by, and otherwise the
  // direction. If the list is sorted by another column's key, this heading gets false and the
  // other one the direction.
  const sorted = useStore(list, ({ sort }) => "sortKey" in column && sort.key === column.sortKey && sort.dir);
  return (
    <ResizableHeaderCell
      {...cell}
      columnKey={columnKey}
      name={label}
      sorted={sorted}
      ariaLabel={`Resize ${resizeName ?? label} column`}
      className={classNames(
        "overflow-x-clip px-0!",
        columnKey === "exportAts" && "job-heading--results",
        columnKey === "actions" && "job-heading--pinned",
      )}
    >
      <div
        className={classNames("flex min-w-0 flex-col gap-1.5", content ? "px-1" : "pr-1.75 pl-3.25", align)}
      >
        {"sortKey" in column && (
          <SortableColumnHeader label={label} sortKey={column.sortKey} headerLabelStyle={headerLabelStyle} />
        )}
        {content}
        {filter}
      </div>
    </ResizableHeaderCell>
  );
}

/**
 * Heads the row numbers: the sign "#" and below it the switch between new jobs and all jobs.
 */
function NewJobsToggle() {
  const { newJobs } = useJobs();
  // The flag lives in the store, so the press writes its opposite and the label, tooltip, fill and
  // colours follow from it.
  const isOn = useStore(newJobs, ({ showNewJobsOnly }) => showNewJobsOnly);
  return (
    <>
      #
      <button
        type="button"
        data-row-interactive=""
        aria-pressed={isOn}
        aria-label={isOn ? "Show all jobs" : "Show new jobs only"}
        data-tooltip={isOn ? "Showing new jobs only — click to show all" : "Show new jobs only"}
        onClick={() => newJobs.setShowNewJobsOnly(!isOn)}
        className={classNames(
          "grid size-7 place-items-center rounded-s transition-colors",
          isOn ? "bg-accent-soft text-accent-strong" : "text-faint hover:bg-surface hover:text-text",
        )}
      >
        <Bookmark className="size-3.5!" fill={isOn ? "currentColor" : "none"} />
      </button>
    </>
  );
}

/**
 * Its three states are worked out from the rows of the current page, so a selection on other pages
 * does not show here.
 */
function PageCheckbox() {
  const { page, batch } = useJobs();
  // Two counts are enough for all three states: the rows marked for the batch and the rows on the
  // page.
  const [selected, all] = useStore(page, ({ pageRows }) => [
    pageRows.filter((row) => row.includeInBatch).length,
    pageRows.length,
  ]);
  // The check for more than zero matters on an empty page, where 0 of 0 would otherwise count as
  // all selected.
  const allPageSelected = all > 0 && selected === all;
  // With 3 of 25 rows selected the box is in between and a press selects the page. With 25 of 25
  // it is checked and a press clears the page. With none it is empty and a press selects.
  const somePageSelected = selected > 0 && !allPageSelected;
  return (
    <TableCheckbox
      checked={allPageSelected}
      indeterminate={somePageSelected}
      onChange={() => batch.handleBatchAction(allPageSelected ? "clearPage" : "selectPage")}
      ariaLabel={allPageSelected ? "Clear page selection" : "Select page"}
      title={allPageSelected ? "Clear page" : "Select page"}
    />
  );
}
