/** The solutions beside the conversation, as an editor would show them. It reads only; the files are the workspace's. */
import type { AnswerDisplayPayload, OverlayCodingFile, OverlayCodingSolution } from "#bridge";
import { codingTitle, countFollowUps, editorStatus, solutionsStatus } from "#lib/answers/codingTexts";
import { solutionEnvironmentTitle } from "#lib/answers/solutionEnvironment";
import { solutionEnvironmentIconHtml } from "#lib/answers/solutionEnvironmentIcons";
import { fileBaseName } from "#lib/coding/paths";
import { deviceStorage, readStoredText, removeStored, writeStoredText } from "#lib/storage";
import { createStore } from "#lib/store";
import { button, byId, div, fill, fromMarkup, span } from "../dom";
import { icon } from "../icons";
import { applyCodingInteractive, ask, bridge } from "../modes";
import { renderDiffPanel } from "./diffPanel";
import { forgetOpenDirectories, renderExplorerTree } from "./explorer";
import { renderFileContent } from "./fileContent";

const COLLAPSED_KEY = "copilot-assist-code-collapsed";
const EARLIER_COLLAPSED_KEY = "copilot-assist-answer-collapsed";
const NOTHING_YET = "// Generate a coding answer to create solution workspaces.";

function readCollapsed(): boolean {
  const storage = deviceStorage();
  if (readStoredText(EARLIER_COLLAPSED_KEY, storage) === "1") {
    removeStored(EARLIER_COLLAPSED_KEY, storage);
    writeStoredText(COLLAPSED_KEY, "0", storage);
  }
  return readStoredText(COLLAPSED_KEY, storage) !== "0";
}

export const codeCollapsed = createStore(readCollapsed());

const emptyView = () => ({
  solutions: [] as OverlayCodingSolution[],
  preview: "",
  /** The workspace has code to show. */
  hasCodingContent: false,
  /** Opened here or in the workspace, it is shown with or without code until it is collapsed. */
  isHeldOpen: false,
  activeSolutionId: null as string | null,
  activePath: null as string | null,
  /** The file last opened here, which the workspace then names as its own. */
  pickedPath: null as string | null,
  openTabs: [] as string[],
  signature: "",
});

let view = emptyView();
let wasShown: boolean | undefined;

function change(changes: Partial<typeof view>): void {
  Object.assign(view, changes);
  renderCodingWorkspace();
}

function openFile(path: string): void {
  void ask(bridge.setCodingActivePath({ path }));
  change({ activePath: path, pickedPath: path });
}

function closeTab(path: string): void {
  const openTabs = view.openTabs.filter((other) => other !== path);
  change({ openTabs, activePath: path === view.activePath ? (openTabs.at(-1) ?? null) : view.activePath });
}

function solutionButton(solution: OverlayCodingSolution, isOn: boolean): HTMLElement {
  const followUps = countFollowUps(solution.commits);
  const onClick = () => change({ activeSolutionId: solution.id, activePath: null, openTabs: [] });
  return button(
    "solution",
    { label: solutionEnvironmentTitle(solution), isOn, onClick },
    fromMarkup(solutionEnvironmentIconHtml(solution, isOn)),
    followUps > 0 && span("count", String(followUps)),
  );
}

function tabOf(path: string): HTMLElement {
  const name = fileBaseName(path);
  return div(
    "tab",
    button("tab-name clipped", { isOn: path === view.activePath, onClick: () => openFile(path) }, name),
    button("tab-close", { label: `Close ${name}`, onClick: () => closeTab(path) }, "×"),
  );
}

function filesOf(solution: OverlayCodingSolution | undefined): OverlayCodingFile[] {
  if (!solution) return [];
  if (solution.files.length > 0 || !view.preview) return solution.files;
  return [{ path: "draft.ts", language: "typescript", content: view.preview }];
}

const getActiveSolution = () =>
  view.solutions.find(({ id }) => id === view.activeSolutionId) ?? view.solutions.at(-1);

function renderCodingWorkspace(): void {
  const { solutions } = view;
  const solution = getActiveSolution();
  const folderName = solution ? solution.folderName || solution.title : "";
  const files = filesOf(solution);
  const file = files.find(({ path }) => path === view.activePath) ?? files.at(0);
  const tabs = new Set([...view.openTabs, file?.path ?? ""]);
  view.activePath = file?.path ?? null;
  view.openTabs = [...tabs].filter((tab) => files.some(({ path }) => path === tab));
  const commits = solution?.commits ?? [];

  fill(
    byId("code-title"),
    icon("code"),
    codingTitle(solution?.kind === "design"),
    folderName && span("muted clipped", `- ${folderName}`),
  );
  fill(byId("solutions"), ...solutions.map((other) => solutionButton(other, other === solution)));
  renderExplorerTree({ folderName: folderName || "workspace", files, activePath: view.activePath, openFile });
  const tabElements = view.openTabs.map(tabOf);
  fill(byId("tabs"), ...tabElements);
  tabElements[view.openTabs.indexOf(file?.path ?? "")]?.scrollIntoView({
    block: "nearest",
    inline: "nearest",
  });
  fill(byId("breadcrumb"), file?.path);
  renderFileContent(file ?? { path: "", language: "", content: solution ? "" : NOTHING_YET });
  renderDiffPanel(commits);
  fill(
    byId("code-status"),
    span(
      "clipped",
      solution ? editorStatus(countFollowUps(commits), view.openTabs.length, file) : "Code workspace",
    ),
    solution && span("clipped", solutionsStatus(solutions.length, solution.slug || folderName)),
  );
}

function applyCodeCollapsedUi(hasChanged: boolean): void {
  const isShown = (view.hasCodingContent || view.isHeldOpen) && !codeCollapsed.get();
  byId("code-rail").hidden = !isShown;
  if (isShown && (hasChanged || !wasShown)) renderCodingWorkspace();
  if (isShown === wasShown) return;
  wasShown = isShown;
  applyCodingInteractive(isShown);
  void ask(bridge.setCodingInteractive(isShown));
}

export function toggleCodeView(): void {
  codeCollapsed.set((isCollapsed) => !isCollapsed);
  view.isHeldOpen = !codeCollapsed.get();
  writeStoredText(COLLAPSED_KEY, codeCollapsed.get() ? "1" : "0", deviceStorage());
  applyCodeCollapsedUi(false);
}

function buildCodingWorkspaceSignature(payload: Partial<AnswerDisplayPayload>): string {
  const { codingActivePath, codingActiveSolutionId, codingPreview, codingSolutions = [] } = payload;
  return JSON.stringify([
    codingActivePath,
    codingActiveSolutionId,
    codingPreview?.trim() ?? "",
    codingSolutions,
  ]);
}

/** Most updates bring a caption; they leave the view, and what was chosen in it, alone. */
export function showCoding(payload: Partial<AnswerDisplayPayload>): void {
  const { codingSolutions: solutions = [], codingActivePath = null, codingActiveSolutionId = null } = payload;
  const preview = payload.codingPreview?.trim() ?? "";
  const signature = buildCodingWorkspaceSignature(payload);
  const hasChanged = signature !== view.signature;
  if (hasChanged) {
    const isEcho = codingActivePath !== null && codingActivePath === view.pickedPath;
    if (!isEcho) view.activeSolutionId = codingActiveSolutionId;
    Object.assign(view, { signature, solutions, preview, activePath: codingActivePath, pickedPath: null });
  }
  view.hasCodingContent = Boolean(
    payload.codingExpanded || payload.codingFileCount || solutions.length || preview,
  );
  if (payload.codingPaneOpen) view.isHeldOpen = true;
  applyCodeCollapsedUi(hasChanged);
}

export function forgetCoding(): void {
  view = emptyView();
  forgetOpenDirectories();
  renderCodingWorkspace();
}
