import type { CodingFile } from "./codingRecords";

const SLUG_MAX_CHARS = 28;

/** The first that fits names the solution: a known problem comes before its language. */
const SLUGS: readonly [RegExp, string][] = [
  [/\bfibonacci\b/, "fibonacci"],
  [/\btwo[\s-]?sum\b/, "two-sum"],
  [/\bspring[\s-]?boot\b/, "springboot"],
  [/\bnode\.?js\b|package\.json/, "nodejs"],
  [/\bc#|csharp|\.csproj|\.cs\b/, "dotnet"],
  [/\bruby\b|\brails\b|\.rb\b/, "ruby"],
  [/\bpython\b|\.py\b/, "python"],
  [/\bjava\b(?!\s*script)|\.java\b/, "java"],
  [/\btypescript\b|\.tsx?\b/, "typescript"],
  [/\bjavascript\b|\.jsx?\b/, "javascript"],
  [/\bgo\.mod\b|\.go\b/, "go"],
  [/\brust\b|cargo\.toml/, "rust"],
  [/\bsystem\s+design\b|high[\s-]?level\s+design|architecture\s+diagram/, "system-design"],
];

const FILLER_WORDS = ["write", "implement", "solve", "please", "would", "could"];

const slugify = (words: readonly string[]) => words.join("-").slice(0, SLUG_MAX_CHARS);

export function deriveSolutionSlug(
  question: string,
  artifactText: string,
  files: readonly CodingFile[],
): string {
  const text = [question, artifactText, files.map(({ path }) => path).join(" ")].join("\n").toLowerCase();
  const known = SLUGS.find(([pattern]) => pattern.test(text));
  if (known) return known[1];
  const words = (question.toLowerCase().match(/[a-z0-9]{5,}/g) ?? []).filter(
    (word) => !FILLER_WORDS.includes(word),
  );
  return slugify(words.slice(0, 3)) || "coding-task";
}

export const solutionFolderName = (earlierSolutions: number, slug: string) =>
  `solution${earlierSolutions + 1}-${slug}`;
