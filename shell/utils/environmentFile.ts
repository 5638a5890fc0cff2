import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { parse } from "dotenv";

export interface EnvironmentFilePlaces {
  installed: boolean;
  /** The application's root folder. */
  appDir: string;
  workingDir: string;
  resourcesDir?: string;
}

/** Where an environment file may lie, the strongest place first. */
function environmentFileCandidates(places: EnvironmentFilePlaces): string[] {
  const { installed, appDir, workingDir, resourcesDir } = places;
  const folders = [
    installed && resourcesDir,
    appDir,
    // An installed application can be started from any folder, and the file can name programs to run.
    !installed && workingDir,
    resourcesDir,
    resourcesDir && join(resourcesDir, "app.asar"),
  ];
  return [...new Set(folders.flatMap((folder) => (folder ? [join(folder, ".env")] : [])))];
}

/** Adds the variables of the first file that exists; those already set keep their values. */
export function loadEnvironmentFile(
  places: EnvironmentFilePlaces,
  environment: NodeJS.ProcessEnv = process.env,
): void {
  const file = environmentFileCandidates(places).find((candidate) => existsSync(candidate));
  if (!file) return;
  try {
    for (const [name, value] of Object.entries(parse(readFileSync(file)))) environment[name] ??= value;
  } catch {
    // A file that cannot be read sets nothing.
  }
}
