import { useEffect, useRef, useState } from "react";

/** The focus goes into a new entry, and to the neighbour of one that was removed. */
export function useEntryFocus() {
  const container = useRef<HTMLDivElement>(null);
  const [wanted, setWanted] = useState<{ id: string } | null>(null);

  useEffect(() => {
    if (!wanted) return;
    const entry = container.current?.querySelector(`[data-entry="${CSS.escape(wanted.id)}"]`);
    // Without an entry left, the way to a new one.
    const control = entry?.querySelector("input") ?? container.current?.querySelector("button");
    control?.focus({ preventScroll: true });
    entry?.scrollIntoView({ block: "nearest" });
  }, [wanted]);

  return { container, focusEntry: (id: string) => setWanted({ id }) };
}
