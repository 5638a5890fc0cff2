/** What is wrong with the data's disk or folder, and what to do, by the code that the database or the system gives. */
const FAULTS = {
  full: "The disk of Kestrova's server is full. Make room there, then try again.",
  closed:
    "Kestrova's server may not write to its folder. Give it the right to, or name another in KESTROVA_SERVER_FOLDER.",
  damaged:
    "The database of Kestrova's server is damaged. Put a copy back, or name another folder in KESTROVA_SERVER_FOLDER.",
};

const CODES: readonly [pattern: RegExp, fault: keyof typeof FAULTS][] = [
  [/^(SQLITE_FULL|ENOSPC|EDQUOT)/, "full"],
  [/^(SQLITE_(READONLY|CANTOPEN|PERM)|EACCES|EPERM|EROFS)/, "closed"],
  [/^SQLITE_(CORRUPT|NOTADB)/, "damaged"],
];

/** Undefined for every other failure. */
export function storageFault(error: unknown): string | undefined {
  const { code = "" } = error as { code?: string };
  const [, fault] = CODES.find(([pattern]) => pattern.test(String(code))) ?? [];
  return fault && FAULTS[fault];
}
