import { chmodSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Puts a script in the place of an installed Linux application's program. Wayland lets no window stay above a call, or know
 * its place, so X11 is taken where there is one; and that is decided before any code of ours runs.
 */
const script = (program) => `#!/bin/sh
folder="$(dirname "$(readlink -f "$0")")"
[ -n "$DISPLAY" ] && set -- --ozone-platform=x11 "$@"
exec "$folder/${program}" "$@"
`;

/** Called by electron-builder before it wraps the folder. */
export default function afterPack({ appOutDir, electronPlatformName, packager }) {
  if (electronPlatformName !== "linux") return;
  const name = packager.executableName;
  const program = `${name}-electron`;
  renameSync(join(appOutDir, name), join(appOutDir, program));
  writeFileSync(join(appOutDir, name), script(program));
  chmodSync(join(appOutDir, name), 0o755);
}
