import type { DiffLine } from "./records";

export function parseUnifiedDiff(text: string): DiffLine[] {
  return text.split("\n").flatMap((line): DiffLine[] => {
    if (/^(?:@@|\+\+\+|---)/.test(line)) return [{ type: "hunk", text: line }];
    if (line.startsWith("+")) return [{ type: "add", text: line.slice(1) }];
    if (line.startsWith("-")) return [{ type: "remove", text: line.slice(1) }];
    if (line === "" || line.startsWith(" ")) return [{ type: "context", text: line.slice(1) }];
    return line.trim() ? [{ type: "context", text: line }] : [];
  });
}

/** What lies between the common beginning and the common end counts as replaced. */
export function diffLines(before: string, after: string): DiffLine[] {
  const old = before.split("\n");
  const next = after.split("\n");
  const shorter = Math.min(old.length, next.length);
  let head = 0;
  while (head < shorter && old[head] === next[head]) head++;
  let tail = 0;
  while (head + tail < shorter && old.at(-1 - tail) === next.at(-1 - tail)) tail++;

  const marked = (type: DiffLine["type"], lines: string[]) => lines.map((text) => ({ type, text }));
  return [
    ...marked("same", old.slice(0, head)),
    ...marked("remove", old.slice(head, old.length - tail)),
    ...marked("add", next.slice(head, next.length - tail)),
    ...marked("same", old.slice(old.length - tail)),
  ];
}
