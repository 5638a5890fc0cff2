/** The answer overlay, for tests, pictures and measurements, and what a call brings into it. */
import type { Page } from "puppeteer-core";
import type { AnswerDisplayPayload, OverlayCodingFile, OverlayCodingSolution, OverlayCommit } from "#bridge";
import { type Application, until } from "./application";

const isOverlay = (url: string) => url.endsWith("/copilot-assist-overlay.html");

/** Its window as the desktop sees it; undefined while it is off. */
export async function overlayWindow({ desktop }: Application) {
  return (await desktop.windows()).find(({ url }) => isOverlay(url));
}

/** Waits until it is on and shows something. */
export async function overlayPage({ browser }: Application): Promise<Page> {
  const target = await until("the overlay", () =>
    browser.targets().find((target) => isOverlay(target.url())),
  );
  const page = (await target.page())!;
  await page.waitForSelector(".bubble");
  return page;
}

/** As the workspace does. */
export async function showInOverlay(
  { page }: Application,
  payload: Partial<AnswerDisplayPayload>,
): Promise<void> {
  await page.evaluate((payload) => window.kestrova!.copilotAnswerDisplayUpdate(payload), payload);
}

export function solutionOf(
  folderName: string,
  contents: Record<string, string>,
  followUps: Pick<OverlayCommit, "message" | "files">[] = [],
): OverlayCodingSolution {
  const files = Object.entries(contents).map(
    ([name, content]): OverlayCodingFile => ({
      path: `${folderName}/${name}`,
      language: { py: "python", md: "markdown", mmd: "mermaid" }[name.split(".")[1]] ?? "text",
      content,
    }),
  );
  const commits = [{ message: "Initial", files: [] }, ...followUps].map((commit, index) => ({
    ...commit,
    id: `${folderName}-${index}`,
    index,
    isBaseline: index === 0,
    label: commit.message,
    summary: commit.message,
    filePaths: commit.files.map(({ path }) => path),
  }));
  const kind = files.some(({ language }) => language === "markdown") ? "design" : "code";
  const slug = folderName.replace(/^solution\d+-/, "");
  return { id: folderName, folderName, slug, title: slug, kind, files, commits };
}
