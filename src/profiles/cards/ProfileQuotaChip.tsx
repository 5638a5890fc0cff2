import { IdCard } from "lucide-react";
import { classNames } from "#kit";
import { counted } from "#lib/counted";
import type { ProfileQuota } from "#lib/records/profiles";

export function ProfileQuotaChip({ quota: { used, limit, remaining } }: { quota: ProfileQuota }) {
  const isExhausted = remaining <= 0;
  return (
    <span
      role="status"
      aria-label={`${used} of ${limit} profile slots used`}
      data-tooltip={
        isExhausted
          ? "Profile limit reached. Ask your group manager for more allowance."
          : `${counted(remaining, "profile slot")} remaining`
      }
      className={classNames(
        "inline-flex h-control items-center gap-2 rounded-m px-3.5",
        isExhausted ? "bg-warning/12 text-warning" : "bg-surface text-muted",
      )}
    >
      <IdCard />
      <span>
        <b className={classNames("font-[650] tabular-nums", !isExhausted && "text-text")}>
          {used}/{limit}
        </b>{" "}
        profiles
      </span>
    </span>
  );
}
