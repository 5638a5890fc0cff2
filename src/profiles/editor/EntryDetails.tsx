import { MapPin } from "lucide-react";

/** Where, when and in which place, on one line under an entry's title. */
export function EntryDetails({
  subtitle,
  dates,
  location,
}: {
  subtitle: string;
  dates: string;
  location: string;
}) {
  const place = location.trim();
  return (
    <span className="flex flex-wrap items-center gap-x-1.5">
      <span className="text-text">{subtitle}</span>
      <span aria-hidden>·</span>
      <span className="tabular-nums">{dates}</span>
      {place && (
        <>
          <span aria-hidden>·</span>
          <MapPin className="size-3.5!" />
          <span>{place}</span>
        </>
      )}
    </span>
  );
}
