import { rmSync, statfsSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** Thousands of sign-ins and deletions, and more than the database leaves to be folded in. */
export const RESERVE_BYTES = 8 * 1024 * 1024;

/** Room on the disk that is kept back, so that people still get in and can delete things when it is full. */
export function openReserve(folder: string) {
  const file = join(folder, "reserve");
  const fill = () => {
    if (statSync(file, { throwIfNoEntry: false })?.size === RESERVE_BYTES) return;
    try {
      writeFileSync(file, Buffer.alloc(RESERVE_BYTES, 1));
    } catch {
      // It has taken what there was.
    }
  };
  const { bavail, bsize } = statfsSync(folder);
  // The last room belongs to the start itself.
  if (bavail * bsize > 2 * RESERVE_BYTES) fill();
  return {
    /** Does the work with that room, and takes back what is left of it. */
    lend<T>(work: () => T): T {
      rmSync(file, { force: true });
      try {
        return work();
      } finally {
        fill();
      }
    },
  };
}
