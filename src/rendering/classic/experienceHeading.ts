import type { ResumeRole } from "../document";
import { joinTexts } from "../documentLines";
import type { ExperienceLayout } from "../presets";

/** One line above the bullets of a role: a text on the left and one at the right edge. */
export interface HeadingLine<Style> {
  left: string;
  right: string;
  style: Style;
}

/** What each line of the heading says, from top to bottom. */
const headingTexts: Record<ExperienceLayout, (entry: ResumeRole) => [left: string, right?: string][]> = {
  stackedTitle: (entry) => [
    [entry.roleTitle],
    [joinTexts([entry.companyName, entry.location], " · ")],
    [joinTexts([entry.workMode, entry.dateRange], " · ")],
  ],
  companyFirst: (entry) => [
    [entry.companyName],
    [entry.roleTitle],
    [joinTexts([entry.location, entry.workMode, entry.dateRange], " · ")],
  ],
  metaInline: (entry) => [
    [entry.roleTitle],
    [joinTexts([entry.companyName, entry.location, entry.workMode, entry.dateRange], " · ")],
  ],
  datesProminent: (entry) => {
    const place = joinTexts([entry.companyName, entry.location], " · ");
    return [
      [entry.roleTitle, entry.dateRange],
      [place, place && entry.workMode],
      [place ? "" : entry.workMode],
    ];
  },
  roleCompanyLine: ({ roleTitle, companyName, location, workMode, dateRange }) => {
    const title = joinTexts([roleTitle, companyName], " · ");
    // Dates with no other text on their line move up to the free place beside the title.
    return workMode
      ? [
          [title, location],
          [workMode, dateRange],
        ]
      : [[title, joinTexts([location, dateRange], " · ")]];
  },
};

/** The lines that have something to say, each with its own of the given styles. */
export function experienceHeadingLines<Style>(
  entry: ResumeRole,
  layout: ExperienceLayout,
  styles: Record<ExperienceLayout, readonly Style[]>,
): HeadingLine<Style>[] {
  return headingTexts[layout](entry)
    .map(([left, right = ""], index) => ({ left, right, style: styles[layout][index]! }))
    .filter(({ left, right }) => left || right);
}
