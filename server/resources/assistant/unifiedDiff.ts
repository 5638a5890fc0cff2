import { type DiffLine, diffLines } from "#lib/answers/diffLines";

const CONTEXT_LINES = 3;
/** Beyond so many pairs of lines the search would hold the server up, and what differs counts as replaced. */
const MOST_PAIRS = 1_000_000;
const MARKS: Readonly<Record<DiffLine["type"], string>> = { hunk: "", add: "+", remove: "-", context: " " };

/** Keeps as many lines as both texts have in the same order. */
function alignLines(before: string, after: string): DiffLine[] {
  const [old, next] = [before ? before.split("\n") : [], after.split("\n")];
  if (old.length * next.length > MOST_PAIRS) return diffLines(before, after);

  // How many lines can be kept from each pair of places on.
  const kept = Array.from({ length: old.length + 1 }, () => new Uint32Array(next.length + 1));
  for (let from = old.length - 1; from >= 0; from--) {
    for (let to = next.length - 1; to >= 0; to--) {
      kept[from]![to] =
        old[from] === next[to]
          ? kept[from + 1]![to + 1]! + 1
          : Math.max(kept[from + 1]![to]!, kept[from]![to + 1]!);
    }
  }

  const lines: DiffLine[] = [];
  for (let from = 0, to = 0; from < old.length || to < next.length; ) {
    if (old[from] === next[to]) {
      lines.push({ type: "context", text: old[from++]! });
      to++;
    } else if (from < old.length && kept[from + 1]![to] === kept[from]![to]) {
      lines.push({ type: "remove", text: old[from++]! });
    } else {
      lines.push({ type: "add", text: next[to++]! });
    }
  }
  return lines;
}

/** The changed lines with a few around them, as pairs of the first place and the one after the last. */
function hunksOf(lines: readonly DiffLine[]): [start: number, end: number][] {
  const hunks: [number, number][] = [];
  for (const [at, { type }] of lines.entries()) {
    if (type === "context") continue;
    const [start, end] = [Math.max(0, at - CONTEXT_LINES), at + CONTEXT_LINES + 1];
    const open = hunks.at(-1);
    if (open && start <= open[1]) open[1] = end;
    else hunks.push([start, end]);
  }
  return hunks;
}

/** Empty where a changed line would read as a file's header: the window then compares the two texts itself. */
export function unifiedDiff(before: string, after: string): string {
  const lines = alignLines(before, after);
  const marked = lines.map(({ type, text }) => MARKS[type] + text);
  if (marked.some((line) => /^(?:\+\+\+|---)/.test(line))) return "";

  return hunksOf(lines)
    .flatMap(([start, end]) => {
      const range = (without: DiffLine["type"]) => {
        const count = (from: number, to: number) =>
          lines.slice(from, to).filter(({ type }) => type !== without).length;
        const length = count(start, end);
        return `${count(0, start) + Math.sign(length)},${length}`;
      };
      return [`@@ -${range("add")} +${range("remove")} @@`, ...marked.slice(start, end)];
    })
    .join("\n");
}
