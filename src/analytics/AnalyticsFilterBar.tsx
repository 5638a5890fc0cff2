import type { ReactNode } from "react";
import { dayKeyInZone, formatDayKeyLabel } from "#client/time/zones";
import {
  CalendarDateField,
  classNames,
  JobLocationRegionSelect,
  ProfilePickerSelect,
  SegmentedControl,
  useAppTimeZone,
} from "#kit";
import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import { analyticsProfiles } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import {
  type AnalyticsPeriod,
  analyticsPeriodOptions,
  defaultAnalyticsCustomRange,
} from "#lib/time/analyticsPeriods";
import type { Board, BoardScope } from "./board/boardState";

const analyticsDateTriggerClassName =
  "flex h-control w-full items-center justify-between gap-2 rounded-m px-3 text-s transition-colors";

const PERIODS = analyticsPeriodOptions.map(({ key, label, shortLabel }) => ({
  value: key,
  label: shortLabel,
  tooltip: label,
}));

interface AnalyticsFilterBarProps {
  scope: BoardScope;
  /** What the figures on the board cover. */
  covered: AnalyticsDashboard["period"] | undefined;
  board: Board;
  profiles: readonly ResumeProfile[];
  currentClientId: string;
  ownershipReady: boolean;
}

export function AnalyticsFilterBar({
  scope,
  covered,
  board,
  profiles,
  currentClientId,
  ownershipReady,
}: AnalyticsFilterBarProps) {
  return (
    <div className="flex shrink-0 gap-x-4 gap-y-2.5 px-5.5 pb-3.5 max-sm:flex-col sm:flex-wrap sm:items-center">
      <FilterGroup label="Period">
        <SegmentedControl<AnalyticsPeriod>
          label="Time period"
          value={scope.period}
          segments={PERIODS}
          onChange={board.setPeriod}
          className="max-sm:w-full [&>button]:px-2.5 max-sm:[&>button]:px-0"
        />
      </FilterGroup>
      <FilterGroup label="Custom range">
        <CustomRange scope={scope} covered={covered} onChange={board.setCustomRange} />
      </FilterGroup>
      <FilterGroup label="Profile">
        <ProfilePickerSelect
          profiles={profiles}
          resolveSelectableProfiles={analyticsProfiles}
          currentClientId={currentClientId}
          syncEnabled
          ownershipReady={ownershipReady}
          selectedIds={scope.profileId ? [scope.profileId] : []}
          // It also reports a profile that it cannot offer, and before the profiles have come it offers none.
          onChange={([id = ""]) => ownershipReady && board.setProfileId(id)}
          allowEmpty
          className="sm:w-52"
        />
      </FilterGroup>
      <FilterGroup label="Location">
        <JobLocationRegionSelect
          value={scope.locations}
          onChange={board.setLocations}
          allowEmpty
          ariaLabel="Filter analytics by job location (US, LA, EU, AS)"
        />
      </FilterGroup>
    </div>
  );
}

function FilterGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1 font-[560] text-faint text-xs sm:sr-only">{label}</legend>
      {children}
    </fieldset>
  );
}

interface CustomRangeProps extends Pick<AnalyticsFilterBarProps, "scope" | "covered"> {
  onChange(from: string, to: string): void;
}

function CustomRange({ scope, covered, onChange }: CustomRangeProps) {
  const { timeZone } = useAppTimeZone();
  const isActive = scope.period === "custom";
  const usual = defaultAnalyticsCustomRange(timeZone, Date.now());
  const dayOf = (ms?: number | null) => ms && covered && dayKeyInZone(ms, covered.timeZone);
  const from = (isActive && scope.customFrom) || dayOf(covered?.fromMs) || usual.from;
  const to = (isActive && scope.customTo) || dayOf(covered?.toMs) || usual.to;

  const field = (label: string, value: string, otherEnd: string) => (
    <div className="flex min-w-0 flex-1 items-center gap-2 sm:flex-none">
      <span aria-hidden>{label}</span>
      <CalendarDateField
        ariaLabel={`${label} ${formatDayKeyLabel(value)}`}
        value={value}
        onChange={(day) => day && (day < otherEnd ? onChange(day, otherEnd) : onChange(otherEnd, day))}
        isDateDisabled={(day) => dayKeyInZone(day, timeZone) > usual.to}
        popupAlign="center"
        className="flex-1"
        triggerClassName={classNames(
          analyticsDateTriggerClassName,
          isActive ? "bg-accent-soft text-accent-strong" : "bg-surface text-muted hover:bg-hover",
        )}
      />
    </div>
  );

  return (
    <div className="flex items-center gap-2 text-faint text-xs">
      {field("From", from, to)}
      <span aria-hidden>–</span>
      {field("To", to, from)}
    </div>
  );
}
