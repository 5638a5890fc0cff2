import { useEffect, useState } from "react";

const PATIENCE_MS = 400;

/**
 * Whether this work is still under way after a moment, by which a notice is worth showing. Most is over sooner, and the
 * window must neither flash nor say so each time.
 */
export function useIsSlow(work: string | boolean | null): boolean {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    if (!work) return;
    const timer = setTimeout(() => setSlow(true), PATIENCE_MS);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [work]);
  return Boolean(work) && isSlow;
}
