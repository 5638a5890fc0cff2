import { useEffect, useRef, useState } from "react";

/** The focus goes into a new entry, and to the neighbour of one that was removed. */
export function useEntryFocus() {
  const container = useRef<HTMLDivElement>(null);
  const [wanted, setWanted] = useState<{ position: number } | null>(null);

  useEffect(() => {
    if (!wanted || !container.current) return;
    const entries = container.current.querySelectorAll("[data-entry]");
    const entry = entries[Math.min(wanted.position, entries.length - 1)];
    // Without an entry left, the way to a new one.
    const control =
      entry?.querySelector("input") ?? container.current.closest("section")?.querySelector("button");
    control?.focus({ preventScroll: true });
    entry?.scrollIntoView({ block: "nearest" });
  }, [wanted]);

  return { container, focusEntry: (position: number) => setWanted({ position }) };
}
