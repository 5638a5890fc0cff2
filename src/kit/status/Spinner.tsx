import { LoaderCircle } from "lucide-react";

/** Turns while something runs. The text beside it says what; alone, it needs a label. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
  return (
    // In a zoomed window, as ours is, a drawing that turns by itself keeps the page's thread at work in every frame.
    <span className="grid size-fit flex-none animate-spin">
      <LoaderCircle className={className} role={label && "img"} aria-label={label} aria-hidden={!label} />
    </span>
  );
}
