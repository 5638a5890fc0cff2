import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { loadEnvironmentFile } from "./environmentFile";

let base: string;
beforeEach(() => {
  base = mkdtempSync(join(tmpdir(), "kestrova-env-"));
});
afterEach(() => rmSync(base, { recursive: true }));

it.each([
  { installed: false, files: ["app", "work", "resources"], read: "app" },
  { installed: false, files: ["work", "resources"], read: "work" },
  { installed: true, files: ["app", "work", "resources"], read: "resources" },
  { installed: true, files: ["work"], read: undefined },
  { installed: false, files: ["resources/app.asar"], read: "resources/app.asar" },
])(
  "of the files in $files an installed ($installed) application reads $read",
  ({ installed, files, read }) => {
    for (const folder of files) {
      mkdirSync(join(base, folder), { recursive: true });
      writeFileSync(join(base, folder, ".env"), `FOUND_IN=${folder}\nnonsense\nALREADY_SET=no\n`);
    }
    const environment = { ALREADY_SET: "" } as NodeJS.ProcessEnv;
    const [appDir, workingDir, resourcesDir] = ["app", "work", "resources"].map((name) => join(base, name));
    loadEnvironmentFile({ installed, appDir, workingDir, resourcesDir }, environment);
    expect(environment).toEqual({ ALREADY_SET: "", ...(read && { FOUND_IN: read }) });
  },
);

it("looks no further than the first file, even when that cannot be read", () => {
  mkdirSync(join(base, "app", ".env"), { recursive: true });
  writeFileSync(join(base, ".env"), "FOUND_IN=work");
  const environment = {} as NodeJS.ProcessEnv;
  loadEnvironmentFile({ installed: false, appDir: join(base, "app"), workingDir: base }, environment);
  expect(environment).toEqual({});
});
