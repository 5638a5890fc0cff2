import { join } from "node:path";
import { applicationPrograms, build } from "./build.mjs";
import { root, run } from "./lib/run.mjs";
import { installPackages } from "./lib/setup.mjs";

/**
 * `npm run package` makes installers for the system it runs on, or for those it is given: `npm run package -- --win`.
 * `KESTROVA_UPDATE_FEED_URL` names the folder on the web in which installed applications look for newer ones.
 */
try {
  await installPackages();
  await build(applicationPrograms("electron"));
  const feed = process.env.KESTROVA_UPDATE_FEED_URL;
  if (!feed) console.warn("KESTROVA_UPDATE_FEED_URL is not set: this build will not find its updates.");
  const withoutFeed = feed ? [] : ["--config.publish=null"];
  const builder = join(root, "node_modules/electron-builder/cli.js");
  const args = ["--publish", "never", ...withoutFeed, ...process.argv.slice(2)];
  await run(process.execPath, [builder, ...args]);
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
