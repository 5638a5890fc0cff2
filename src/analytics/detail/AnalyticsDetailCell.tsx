/*
 * Draws one cell of the detail table, choosing by the kind of column: a company with its logo, a
 * list of region chips, or formatted text. The special kinds return first, and what is left falls
 * through to text, which becomes a button where it can open a job. A cell may draw on other fields
 * of its row, not only on the one its column names.
 */
import { jobRegions, knownRegionCodes } from "#client/jobs/posting/regions";
import { Chip, Clipped, CompanyLogo, companyLabelStyle, useAppTimeZone } from "#kit";
import type { AnalyticsDetailColumn, AnalyticsDetailRow } from "#lib/analytics/analyticsRecords";
import { asText } from "#lib/values";
import type { AnalyticsInputs } from "../analyticsInputs";
import { formatDetailValue, NO_VALUE } from "./detailRows";

/** What the cells need of the workspace. */
export interface CellInputs extends Pick<AnalyticsInputs, "openJob"> {
  serverUrl: string;
}

interface AnalyticsDetailCellProps extends CellInputs {
  column: AnalyticsDetailColumn;
  row: AnalyticsDetailRow;
}

export function AnalyticsDetailCell({ column, row, serverUrl, openJob }: AnalyticsDetailCellProps) {
  const { timeZone } = useAppTimeZone();
  const value = row[column.key];

  if (column.cell === "company") {
    // The row's companyName goes before the column's own value. Only null or undefined gives way,
    // so an empty companyName leads to the placeholder.
    const name = String(row.companyName ?? value ?? "").trim();
    if (!name) return NO_VALUE;
    return (
      <span className="flex min-w-0 items-center gap-2">
        <CompanyLogo
          company={name}
          domain={asText(row.companyDomain)}
          size="xs"
          serverUrl={serverUrl}
          jobRowDomainOnly
        />
        <Clipped style={companyLabelStyle}>{name}</Clipped>
      </span>
    );
  }

  if (column.cell === "location") {
    // Without a value of its own the column uses the row's jobLocations. A code with no entry in
    // jobRegions yields no chip, and if none is left the placeholder is shown.
    const regions = knownRegionCodes(value ?? row.jobLocations).flatMap((code) =>
      jobRegions.filter((region) => region.value === code),
    );
    if (regions.length === 0) return NO_VALUE;
    return (
      <span className="flex gap-1">
        {regions.map(({ value: code, label, iconSrc }) => (
          <Chip
            key={code}
            tooltip={label}
            icon={<img src={iconSrc} alt="" className="size-3 rounded-full" />}
          >
            {label}
          </Chip>
        ))}
      </span>
    );
  }

  const text = formatDetailValue(value, column.format, timeZone);
  const jobId = asText(row.jobId);
  // Only a job title can open something, and only if its row has a job id; a title without one
  // stays plain text.
  if (column.key !== "jobTitle" || !jobId) {
    return <Clipped className={column.format && "tabular-nums"}>{text}</Clipped>;
  }
  return (
    <button
      type="button"
      aria-description="Opens the job"
      onClick={() => openJob(jobId, asText(row.profileId))}
      className="block max-w-full cursor-pointer rounded-s text-left font-[550] underline-offset-3 hover:underline"
    >
      <Clipped>{text}</Clipped>
    </button>
  );
}
