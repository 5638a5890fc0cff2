/*
 * Maps the column keys to the components that draw them, so that a row can walk its columns and
 * look up the cell for each. All cells are given the same props, and a component that needs just
 * the view leaves the rest aside.
 */
import type { ComponentType } from "react";
import type { JobColumnKey } from "#lib/jobs/list/columns";
import type { JobRowView } from "../rowView";
import type { ShownTechStack } from "../TechStackDialog";
import { LocationCell, RequirementsCell, SalaryCell, SegmentCell, TagsCell } from "./chips";
import { CompanyCell, DateCell, LinkCell, OwnerCell, PlatformCell, PostingCell } from "./posting";
import { ActionsCell, AppliedCell, FormatCell, ResultCell } from "./settings";
import { TechStackCell } from "./TechStackCell";

/**
 * What a row hands to its cells. The callback lets a cell ask for a tech stack to be shown without
 * holding that dialog itself.
 */
export interface JobRowCellContext {
  view: JobRowView;
  showTechStack: (stack: ShownTechStack) => void;
}

/** What stands in each column. The row draws its number and its box itself: they change without the rest. */
export const jobCells: Record<
  Exclude<JobColumnKey, "rowNumber" | "batch">,
  ComponentType<JobRowCellContext>
> = {
  createdAt: DateCell,
  url: LinkCell,
  posting: PostingCell,
  company: CompanyCell,
  tags: TagsCell,
  techStack: TechStackCell,
  engineeringSegment: SegmentCell,
  jobRequirements: RequirementsCell,
  platform: PlatformCell,
  owner: OwnerCell,
  salary: SalaryCell,
  location: LocationCell,
  exportFormat: FormatCell,
  applied: AppliedCell,
  exportAts: ResultCell,
  actions: ActionsCell,
};
