import type { CodingSolution } from "#lib/coding/codingRecords";

/** The tabs as the user left them, and the solution as it was then. */
export interface KeptTabs {
  solution: CodingSolution;
  paths: string[];
}

/** Every change of a solution gives each of its files a tab again. */
export function openTabsOf(solution: CodingSolution, kept: KeptTabs | undefined): string[] {
  if (kept?.solution === solution) return kept.paths;
  const paths = solution.files.map(({ path }) => path);
  return [...new Set([...(kept?.paths.filter((path) => paths.includes(path)) ?? []), ...paths])];
}

/** One tab always stays: in place of the last comes the active file's, else the first file's. */
export function closeTab(
  solution: CodingSolution,
  tabs: string[],
  closed: string,
  activePath: string | null,
) {
  const paths = tabs.filter((path) => path !== closed);
  const active = closed === activePath ? (paths.at(-1) ?? null) : activePath;
  if (paths.length > 0) return { paths, activePath: active };
  const { path } = solution.files.find((file) => file.path === active) ?? solution.files[0]!;
  return { paths: [path], activePath: active ?? path };
}
