import { LoaderCircle } from "lucide-react";
import { classNames } from "../classNames";

/** Turns while something runs. The text beside it says what; alone, it needs a label. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
  return (
    <LoaderCircle
      className={classNames("animate-spin", className)}
      role={label && "img"}
      aria-label={label}
      aria-hidden={!label}
    />
  );
}
