/** The person's own lines, in a letter or an answer: listed as they were written, so that they need no grammar. */
import type { Career, Position } from "./career/career";

export interface OwnLine {
  text: string;
  /** Null for what they say of themselves. */
  position: Position | null;
  /** Not meant for others' ears. */
  isPrivate?: boolean;
}

/** What they did, the newest position first. */
export const workOf = ({ positions }: Career): OwnLine[] =>
  positions.flatMap((position) => position.lines.map((text) => ({ text, position })));

export const sayingsOf = ({ summary }: Career): OwnLine[] =>
  summary.map((text) => ({ text, position: null }));

/** "Staff Engineer, Acme" */
export const nameOf = ({ role, company }: Position) => [role, company].filter(Boolean).join(", ");

/** Each job on a line, with its dates. */
export const jobsOf = ({ positions }: Career): string[] =>
  positions
    .filter((position) => position.isJob && nameOf(position))
    .map((position) => nameOf(position) + (position.dates && ` (${position.dates})`));

export const listOfLines = (lines: readonly string[]) => lines.map((line) => `- ${line}`).join("\n");

/** A list for each employer, and one for what stands under none. */
export function asLists(lines: readonly OwnLine[]): string[] {
  const told = lines.filter(({ isPrivate }) => !isPrivate);
  const headingOf = ({ position }: OwnLine) => (position ? nameOf(position) : "");
  const lists = [...new Set(told.map(headingOf))].flatMap((heading) => {
    const texts = new Set(told.filter((line) => headingOf(line) === heading).map(({ text }) => text));
    // A section that is quoted as printed has its own lines.
    const quoted = [...texts].filter((text) => text.includes("\n"));
    const list = listOfLines([...texts].filter((text) => !quoted.includes(text)));
    return [heading ? `${heading}:\n${list}` : list, ...quoted].filter(Boolean);
  });
  const notes = lines.filter(({ isPrivate }) => isPrivate).map(({ text }) => withFullStop(text));
  return [...lists, ...notes.map((text) => `(Your own note: ${text})`)];
}

/** Chinese and Japanese lines do without. */
export const withFullStop = (text: string) =>
  /(?:[.!?。！？]["')]?|\p{sc=Han}|\p{sc=Hira}|\p{sc=Kana})$/u.test(text) ? text : `${text}.`;
