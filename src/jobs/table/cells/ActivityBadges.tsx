/*
 * Draws small count badges that open a card with the profiles behind the number.
 * `RowActivityBadges` picks the buckets that its caller switched on, and `ActivityCountBadge`
 * turns each into a pill, with the card around it only if `buildHoverSection` has something to
 * tell.
 */
import { classNames, HoverCard, HoverCardHeader, HoverCardSections } from "#kit";
import type { JobProfileActivity, ProfileActivityBucket } from "#lib/records/jobs";
import { buildHoverSection } from "../activity";

/**
 * The keys are also the permitted values of `tone`, so a new colour needs only a new entry.
 */
const TONES = {
  violet: "bg-[oklch(0.55_0.17_295)]",
  sky: "bg-[oklch(0.55_0.13_235)]",
};

export interface ActivityCountBadgeProps {
  count: number;
  label: string;
  bucket: ProfileActivityBucket | undefined;
  tone: keyof typeof TONES;
}

export function ActivityCountBadge({ count, label, bucket, tone }: ActivityCountBadgeProps) {
  // Nobody at work means no badge at all, not a zero.
  if (count <= 0) return null;
  // Empty when the bucket is missing or its total is not above zero, even if `count` is positive.
  const sections = buildHoverSection(label, bucket);
  const pill = (
    <span
      role="img"
      aria-label={`${label}: ${count}`}
      // The card says it all: the row keeps its own tooltip to itself.
      data-tooltip=""
      className={classNames(
        "absolute -top-1 -right-1 h-4 min-w-4 rounded-full px-1 text-center font-bold text-[10px] text-on-tile leading-4 tabular-nums",
        TONES[tone],
        sections.length === 0 && "pointer-events-none",
      )}
    >
      {count}
    </span>
  );
  // With no card to open, the pill also lets the pointer through to what lies beneath it.
  if (sections.length === 0) return pill;
  return (
    <HoverCard
      width={240}
      content={
        <>
          <HoverCardHeader title={label} badge={String(count)} />
          <HoverCardSections sections={sections} />
        </>
      }
    >
      {pill}
    </HoverCard>
  );
}

export interface RowActivityBadgesProps {
  activity: JobProfileActivity | undefined;
  showInterviews?: boolean;
  showApplications?: boolean;
}

/** How many profiles are at work on the job, pinned to the corner of what they did. */
export function RowActivityBadges({
  activity,
  showInterviews = false,
  showApplications = false,
}: RowActivityBadgesProps) {
  // Missing activity counts as 0, which draws nothing even when its flag is set.
  return (
    <>
      {showInterviews && (
        <ActivityCountBadge
          count={activity?.interviews?.totalCount ?? 0}
          label="Interviews registered"
          bucket={activity?.interviews}
          tone="violet"
        />
      )}
      {showApplications && (
        <ActivityCountBadge
          count={activity?.applications?.totalCount ?? 0}
          label="Active applications"
          bucket={activity?.applications}
          tone="sky"
        />
      )}
    </>
  );
}
