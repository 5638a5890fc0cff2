/** What a follow-up changed in a file, line by line. Changes are only shown; nothing applies them. */

export interface DiffLine {
  type: "hunk" | "add" | "remove" | "context";
  text: string;
}

export const DIFF_LINE_PREFIXES: Readonly<Record<DiffLine["type"], string>> = {
  hunk: "",
  add: "+ ",
  remove: "- ",
  context: "  ",
};

const linesOf = (type: DiffLine["type"], texts: string[]): DiffLine[] =>
  texts.map((text) => ({ type, text }));

/** `headers` is what the lines that name the file, "---" and "+++", count as. */
export function parseUnifiedDiff(diff: string, headers: "hunk" | "context" = "hunk"): DiffLine[] {
  return diff.split("\n").flatMap((line): DiffLine | [] => {
    if (line.startsWith("@@")) return { type: "hunk", text: line };
    if (/^(\+\+\+|---)/.test(line)) return { type: headers, text: line };
    if (line.startsWith("+")) return { type: "add", text: line.slice(1) };
    if (line.startsWith("-")) return { type: "remove", text: line.slice(1) };
    if (line === "" || line.startsWith(" ")) return { type: "context", text: line.slice(1) };
    return line.trim() ? { type: "context", text: line } : [];
  });
}

/** The whole text: what both have at the start and at the end, and the rest as replaced. */
export function diffLines(before: string, after: string): DiffLine[] {
  const [old, next] = [before.split("\n"), after.split("\n")];
  const shorter = Math.min(old.length, next.length);
  let start = 0;
  while (start < shorter && old[start] === next[start]) start += 1;
  let end = 0;
  while (end < shorter - start && old.at(-1 - end) === next.at(-1 - end)) end += 1;
  return [
    ...linesOf("context", old.slice(0, start)),
    ...linesOf("remove", old.slice(start, old.length - end)),
    ...linesOf("add", next.slice(start, next.length - end)),
    ...linesOf("context", old.slice(old.length - end)),
  ];
}

/** Only the lines that differ at their place, for where there is little room. */
export function changedLines(before: string, after: string): DiffLine[] {
  const linesIn = (text: string) => (text ? text.split("\n") : []);
  const [old, next] = [linesIn(before), linesIn(after)];
  return Array.from({ length: Math.max(old.length, next.length) }, (_, at) =>
    old[at] === next[at]
      ? []
      : [...linesOf("remove", old.slice(at, at + 1)), ...linesOf("add", next.slice(at, at + 1))],
  ).flat();
}
