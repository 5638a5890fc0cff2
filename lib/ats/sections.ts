export interface ResumeSections {
  headline: string;
  summary: string;
  experience: string;
  skills: string;
  education: string;
  /** Certifications, and whatever stands before the first heading. */
  rest: string;
}

const SECTION_OF_HEADING: Readonly<Record<string, keyof ResumeSections>> = {
  summary: "summary",
  experience: "experience",
  skills: "skills",
  education: "education",
  certification: "rest",
  certifications: "rest",
};

/** Takes the plain text of a resume apart again at the headings it was written with. */
export function splitResumeSections(text: string): ResumeSections {
  const lines: Record<keyof ResumeSections, string[]> = {
    headline: [],
    summary: [],
    experience: [],
    skills: [],
    education: [],
    rest: [],
  };
  let current: keyof ResumeSections = "rest";
  for (const rawLine of text.split("\n")) {
    const line = rawLine.trim();
    const lower = line.toLowerCase();
    if (!line || lower.startsWith("name:")) continue;
    if (lower.startsWith("headline:") && lower !== "headline:") {
      lines.headline.push(line.slice("headline:".length).trim());
      current = "rest";
    } else if (Object.hasOwn(SECTION_OF_HEADING, lower)) {
      current = SECTION_OF_HEADING[lower]!;
    } else {
      lines[current].push(rawLine.trimEnd());
    }
  }
  const section = (key: keyof ResumeSections) => lines[key].join("\n").trim();
  return {
    headline: section("headline"),
    summary: section("summary"),
    experience: section("experience"),
    skills: section("skills"),
    education: section("education"),
    rest: section("rest"),
  };
}
