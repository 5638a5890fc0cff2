/*
 * Draws the content of the hover card for an ATS score: the total as a badge, a small ring for
 * each listed category, and a list of tips. The maximum of each ring is derived from the same
 * breakdown as its points, so a ring shows the share of the points that could be had. The caller
 * passes in the function that words the tips, which lets a resume and a preset share one card.
 */
import { HoverCardBullets, HoverCardHeader } from "#kit";
import { atsMaxPoints } from "#lib/ats/weights";
import type { AtsBreakdown } from "#lib/records/ats";
import { atsScoreColor, atsScoreTextColor } from "./advice";

/**
 * Each key is read from both the breakdown and the maximum points, so it has to exist in both.
 * Points for other keywords get no ring, so the rings need not add up to the total.
 */
const CATEGORIES = [
  ["Hard", "hardSkillScore"],
  ["Exp", "experienceScore"],
  ["Title", "jobTitleScore"],
  ["Edu", "educationScore"],
  ["Soft", "softSkillScore"],
  ["ATS", "searchabilityScore"],
] as const;

interface AtsBreakdownCardProps {
  score: number;
  breakdown: AtsBreakdown;
  buildTips(breakdown: AtsBreakdown): string[];
}

/** What a score is made of, and what would raise it. */
export function AtsBreakdownCard({ score, breakdown, buildTips }: AtsBreakdownCardProps) {
  const maxPoints = atsMaxPoints(breakdown);
  return (
    <>
      <HoverCardHeader title="ATS Score" badge={`${score}/100`} badgeColor={atsScoreTextColor(score)} />
      <div className="mt-2 grid grid-cols-3 gap-1.5">
        {CATEGORIES.map(([label, category]) => (
          <AtsMiniRing key={label} label={label} value={breakdown[category]} max={maxPoints[category]} />
        ))}
      </div>
      <HoverCardBullets items={buildTips(breakdown)} />
    </>
  );
}

function AtsMiniRing({ label, value, max }: { label: string; value: number; max: number }) {
  // A maximum of zero or a NaN share becomes 0, and the share is held between 0 and 1. For
  // example, 12 of 65 gives 18, and 70 of 65 gives 100. Rounding comes last, so 99.6% already
  // shows the tick and 0.4% draws no arc.
  const percent = Math.round(Math.min(1, Math.max(0, (max > 0 && value / max) || 0)) * 100);
  // With pathLength at 100 the whole rim counts as 100 units whatever the radius, so the
  // percentage serves directly as the dash length.
  const circle = { cx: 13, cy: 13, r: 9, fill: "none", strokeWidth: 2, pathLength: 100 };
  return (
    <span className="flex items-center gap-1 rounded-s bg-text/5 px-1 py-0.5 text-[11px]">
      <svg
        width={26}
        height={26}
        role="img"
        aria-label={String(percent)}
        className="shrink-0"
        style={{ color: atsScoreTextColor(percent) }}
      >
        <circle {...circle} className="stroke-edge" />
        {percent > 0 && (
          <circle
            {...circle}
            transform="rotate(-90 13 13)"
            stroke={atsScoreColor(percent)}
            strokeLinecap="round"
            strokeDasharray={`${percent} 100`}
          />
        )}
        {percent === 100 ? (
          <path
            d="m10 13 2 2 4-4"
            fill="none"
            stroke="currentColor"
            strokeWidth={1.5}
            strokeLinecap="round"
          />
        ) : (
          // Text of the page snaps to whole pixels, and in so small a ring it would then touch the rim.
          <text
            x={13}
            y={16.6}
            textAnchor="middle"
            textLength={percent > 9 ? 11 : undefined}
            lengthAdjust="spacingAndGlyphs"
            textRendering="geometricPrecision"
            className="fill-current font-bold text-[10px]"
          >
            {percent}
          </text>
        )}
      </svg>
      {label}
    </span>
  );
}
