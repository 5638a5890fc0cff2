/*
 * Draws a group's members as overlapping avatars and its reputation as partly filled stars. Both
 * are exposed to assistive technology as a single image with a text label.
 */
import { Star } from "lucide-react";
import { UserAvatar } from "#kit";
import { counted } from "#lib/counted";
import type { Person } from "#lib/records/groups";

const MOST_TILES = 5;

/** The first members of a group, one over the other, and how many more there are. */
export function MemberStack({
  members,
  totalCount,
  orgId,
}: {
  /**
   * May be just a sample, shorter than totalCount.
   */
  members: readonly Person[];
  totalCount: number;
  orgId: string;
}) {
  // The total decides this, not the list: a group with users but no preview still gets its "+"
  // tile.
  if (totalCount <= 0) return <span className="text-faint text-xs">No users yet</span>;
  const shown = members.slice(0, MOST_TILES);
  // Counts those not drawn, whether cut off here or absent from members. Of 12 users with 8 given,
  // 5 are drawn and the tile says +7; with 3 given it says +9.
  const more = totalCount - shown.length;
  return (
    <span role="img" aria-label={counted(totalCount, "user")} className="flex">
      {shown.map((member) => (
        <UserAvatar key={member.clientId} {...member} orgId={orgId} shape="rounded" className="-mr-1.5" />
      ))}
      {more > 0 && (
        <span className="grid h-7 min-w-7 place-items-center rounded-[0.35rem] border-2 border-panel bg-hover px-1 font-[600] text-[11px] text-muted tabular-nums">
          +{more}
        </span>
      )}
    </span>
  );
}

/**
 * The label in ReputationStars spells out "out of 5", so it has to change along with this.
 */
const MOST_STARS = 5;

export function ReputationStars({ value }: { value: number }) {
  // Anything that is not a number becomes 0, and the rest is held between 0 and 5: 7 gives 5, -1
  // gives 0. A value of 3.5 fills 70% of the width.
  const stars = Math.min(MOST_STARS, Math.max(0, Number(value) || 0));
  const text = stars === 0 ? "0" : stars.toFixed(1);
  return (
    <span
      role="img"
      aria-label={`Reputation ${text} out of 5`}
      className="inline-flex items-center gap-1.5 text-muted text-xs tabular-nums"
    >
      <span className="relative">
        <Stars className="text-edge" />
        <span
          className="absolute inset-y-0 left-0 overflow-hidden"
          style={{ width: `${(stars / MOST_STARS) * 100}%` }}
        >
          <Stars className="fill-current text-star" />
        </span>
      </span>
      {text}
    </span>
  );
}

/**
 * Drawn twice, one copy over the other. The w-max width keeps the upper row at full size, so its
 * narrower wrapper cuts the stars off instead of squeezing them.
 */
function Stars({ className }: { className: string }) {
  return (
    <span className="flex w-max">
      {Array.from({ length: MOST_STARS }, (_, star) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the stars are alike
        <Star key={star} className={`size-3.5! ${className}`} />
      ))}
    </span>
  );
}
