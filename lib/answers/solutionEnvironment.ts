/** The language or framework of a solution, by which it is told from the others. */

import { fileBaseName } from "../coding/paths";
import { ownEntry } from "../values";

const ENVIRONMENT_LABELS = {
  python: "Python",
  javascript: "JavaScript",
  typescript: "TypeScript",
  java: "Java",
  go: "Go",
  rust: "Rust",
  ruby: "Ruby",
  dotnet: "C# / .NET",
  nodejs: "Node.js",
  springboot: "Spring Boot",
  "system-design": "System design",
  generic: "Code",
};

export type SolutionEnvironment = keyof typeof ENVIRONMENT_LABELS;

export interface SolutionOutline {
  slug: string;
  folderName: string;
  files: readonly { path: string }[];
  /** Only the overlay is told this. */
  kind?: "design" | "code";
}

type Environments = Readonly<Record<string, SolutionEnvironment>>;

const SLUG_TO_ENV: Environments = {
  ...Object.fromEntries(
    Object.keys(ENVIRONMENT_LABELS)
      .filter((id) => id !== "generic")
      .map((id) => [id, id as SolutionEnvironment]),
  ),
  fibonacci: "python",
  "two-sum": "python",
  "coding-task": "generic",
};

const EXT_TO_ENV: Environments = {
  py: "python",
  js: "javascript",
  jsx: "javascript",
  mjs: "javascript",
  cjs: "javascript",
  ts: "typescript",
  tsx: "typescript",
  java: "java",
  go: "go",
  rs: "rust",
  rb: "ruby",
  cs: "dotnet",
  md: "system-design",
  mmd: "system-design",
};

const MARKER_FILES: Environments = {
  "package.json": "nodejs",
  "package-lock.json": "nodejs",
  "go.mod": "go",
  "Cargo.toml": "rust",
  Gemfile: "ruby",
  "pom.xml": "java",
};

/** A project's own file says more than one of its sources. */
function voteOf(path: string): [environment: SolutionEnvironment | undefined, points: number] {
  const name = fileBaseName(path);
  const extension = name.match(/\.([^.]*)$/)?.[1]?.toLowerCase() ?? "";
  const marked = ["csproj", "sln"].includes(extension) ? "dotnet" : ownEntry(MARKER_FILES, name);
  return marked ? [marked, 2] : [ownEntry(EXT_TO_ENV, extension), 1];
}

export function detectSolutionEnvironment(solution: SolutionOutline): SolutionEnvironment {
  const key = (solution.slug || solution.folderName).toLowerCase().replace(/[^a-z0-9-]+/g, "-");
  const named = ownEntry(SLUG_TO_ENV, key);
  if (named) return named;
  if (solution.kind === "design") return "system-design";
  const scores = new Map<SolutionEnvironment, number>();
  for (const { path } of solution.files) {
    const [environment, points] = voteOf(path);
    if (environment) scores.set(environment, (scores.get(environment) ?? 0) + points);
  }
  // Equal scores stay in the order in which they were first met.
  return [...scores].sort(([, a], [, b]) => b - a)[0]?.[0] ?? "generic";
}

export function solutionEnvironmentTitle(solution: SolutionOutline): string {
  return `${solution.folderName} - ${ENVIRONMENT_LABELS[detectSolutionEnvironment(solution)]}`;
}
