/*
 * Pictures the answer overlay in one state after another, each over a dark and a light ground. The
 * payloads build on each other by spreading: `listening` goes into `answered`, and that into what
 * `coding` returns. The views share one overlay window, so locks, opacity and the code view carry
 * over from one to the next until a later view undoes them. `drawOverlay` switches the overlay on,
 * fixes its size and runs the views in order.
 */
import type { Page } from "puppeteer-core";
import type { AnswerDisplayPayload } from "#bridge";
import type { Application } from "../application";
import { overlayPage, showInOverlay, solutionOf } from "../overlay";
import { press, see } from "../user";

/**
 * Serves twice: as the interviewer's line that is still pending, and as the question that is
 * answered.
 */
const QUESTION = "Tell me about a time you made a slow system fast.";
const ANSWER = `At Lumen Pay our settlement run took six hours and kept missing the bank's cut-off.
I profiled it first, and three things made the difference:
1. One query per batch instead of one per payment
2. Partitioning by merchant, so that workers never waited for each other
3. A dashboard that showed a slow run while it was still running

It now takes eleven minutes, and we have not missed a cut-off since.`;

/**
 * The minute makes both the id and the time, so two lines of one transcript need different
 * minutes. Months count from 0: `said(2, …)` is `line-2`, at 14:02 on 12 March in local time.
 */
const said = (minute: number, speaker: "candidate" | "interviewer", text: string, sonioxSpeaker = "1") => ({
  id: `line-${minute}`,
  ts: new Date(2026, 2, 12, 14, minute).getTime(),
  speaker,
  sonioxSpeaker,
  text,
  pending: false,
});

const listening: Partial<AnswerDisplayPayload> = {
  statusLabel: "Listening",
  interviewerName: "Dana",
  candidateName: "Mara",
  autoNotesEnabled: true,
  transcriptBubbles: [
    said(2, "interviewer", "Thanks for making the time. Could you walk us through your current role?"),
    said(
      3,
      "candidate",
      "Of course. I lead the payments platform team, five engineers, mostly Go and PostgreSQL.",
    ),
    { ...said(5, "interviewer", QUESTION, "2"), pending: true },
  ],
  contextSections: [
    { label: "Notes", text: "They care about measuring before changing things.", color: "#7dd3fc" },
    { label: "Likely next", text: "How did you roll it out safely?", color: "#fde68a" },
  ],
};

const answered: Partial<AnswerDisplayPayload> = {
  ...listening,
  question: QUESTION,
  questionTypeChip: "Behavioral",
  answer: ANSWER,
  previousAnswer: "",
  answerStreaming: false,
  keywords: ["profiling", "batching", "6 h to 11 min"],
  alternate: { question: "How do you find a bottleneck?", answer: "I measure first." },
};

/**
 * Used as a file of its own and inside the fenced block of `design.md`, so both views draw the
 * same chart.
 */
const DIAGRAM =
  "flowchart LR\n  Client --> Gateway\n  Gateway -->|check| Limiter\n  Limiter --> Counters[(Counters)]\n  Gateway --> Service";

const solutions = [
  solutionOf(
    "solution1-two-sum",
    {
      "src/two_sum.py":
        'def two_sum(numbers, target):\n    """The places of the two numbers that add up to the target."""\n    seen = {}\n    for place, number in enumerate(numbers):\n        if target - number in seen:\n            return seen[target - number], place\n        seen[number] = place\n    raise ValueError("no pair")',
      "tests/test_two_sum.py": "assert two_sum([2, 7, 11], 9) == (0, 1)",
    },
    [
      {
        message: "Say so when there is no pair",
        files: [
          {
            path: "src/two_sum.py",
            language: "python",
            unifiedDiff:
              '@@ -7,2 +7,2 @@\n         seen[number] = place\n-    return None\n+    raise ValueError("no pair")',
            before: "",
            after: "",
          },
        ],
      },
    ],
  ),
  solutionOf("solution2-rate-limiter", {
    "design.md": `# Rate limiter\n## Requirements\n- **100 requests** a minute for each key\n- Under 5 ms added to a request\n### Approach\nA token bucket for each key, kept in \`Counters\`.\n\`\`\`mermaid\n${DIAGRAM}\n\`\`\``,
    "diagram.mmd": DIAGRAM,
  }),
];

/**
 * Both numbers are places in a list, counted from 0: `coding(1, 0)` opens the first file of the
 * second solution. A place that does not exist throws here, before anything is shown.
 */
const coding = (solution: number, file: number): Partial<AnswerDisplayPayload> => ({
  ...answered,
  codingExpanded: true,
  codingSolutions: solutions,
  codingActiveSolutionId: solutions[solution].id,
  codingActivePath: solutions[solution].files[file].path,
});

/**
 * Moves the pointer away in the page as well as on the desktop, then waits until the root has lost
 * its `interaction-active` class. A picture taken earlier could still show the overlay as it looks
 * under a pointer.
 */
async function leaveRail(overlay: Page, desktop: Application["desktop"]): Promise<void> {
  await overlay.mouse.move(0, 0);
  await desktop.movePointer({ x: 0, y: 0 });
  await overlay.waitForSelector(":root:not(.interaction-active)");
}

/**
 * Goes through the main page, whose bridge styles the overlay, and not through the overlay's own
 * page.
 */
const setOpacity = ({ page }: Application, opacity: number) =>
  page.evaluate((opacity) => window.kestrova!.copilotAnswerDisplayUpdateStyle({ opacity }), opacity);

/**
 * Hides the application from the views that need just a payload; `drawOverlay` binds it.
 */
type Show = (payload: Partial<AnswerDisplayPayload>) => Promise<void>;

/** Each entry brings the overlay to what its name says; they run in this order. */
const overlayViews: Record<
  string,
  (overlay: Page, show: Show, application: Application) => Promise<unknown>
> = {
  empty: (_overlay, show) => show({ statusLabel: "Ready" }),
  listening: (_overlay, show) => show(listening),
  answer: (_overlay, show) => show(answered),
  // Sends no payload, so the answer of the view before is what shows through.
  translucent: (_overlay, _show, application) => setOpacity(application, 0.68),
  streaming: async (_overlay, show, application) => {
    // Undoes the view before; otherwise all later pictures would be translucent.
    await setOpacity(application, 1);
    await show({
      ...answered,
      statusLabel: "Generating",
      question: "How did you roll it out safely?",
      keywords: [],
      alternate: null,
      answerStreaming: true,
      answerStreamKey: 2,
      previousAnswer: ANSWER,
      answer: "We ran the old and the new job side by side for two weeks, and compared every",
    });
  },
  // A picture of the main page stands in for a screen capture. Both captures carry the same image
  // and differ by their id alone.
  async unlocked(overlay, show, { page }) {
    const dataUrl = `data:image/png;base64,${await page.screenshot({ encoding: "base64" })}`;
    await show({ ...answered, captures: ["a", "b"].map((id) => ({ id, dataUrl, capturedAt: 0 })) });
    await press(overlay, "Unlock overlay to drag and interact");
  },
  // Needs the captures and the unlocked overlay of the view before, as a locked one lets clicks
  // through.
  capture: (overlay) => overlay.locator(".capture img").click(),
  async code(overlay, show, { desktop }) {
    // Closes the enlarged capture, then locks the overlay again, so that the code is pictured in
    // its usual state. The payload empties the list of captures as well.
    await press(overlay, "Close");
    await press(overlay, "Lock overlay (click-through)");
    await show({ ...coding(0, 0), captures: [] });
    await press(overlay, "Code view");
    await see(overlay, "Commit 1");
    await leaveRail(overlay, desktop);
  },
  async design(overlay, show) {
    await show(coding(1, 0));
    // The chart is drawn after the payload has arrived, so the picture waits for its SVG.
    await overlay.waitForSelector(".document .diagram-stage svg");
  },
  async diagram(overlay, show) {
    await show(coding(1, 1));
    await overlay.waitForSelector(".file > .diagram svg");
  },
  /** The least that a picked region leaves it. */
  async smallest(overlay, _show, { desktop }) {
    // A second press on the same button leaves the code view that `code` opened.
    await press(overlay, "Code view");
    await overlay.setViewport({ width: 420, height: 200 });
    await leaveRail(overlay, desktop);
  },
};

/** The overlay is a window of its own. It is pictured over the two grounds that a call may have. */
export async function drawOverlay(application: Application, folder: string): Promise<void> {
  // Comes first, since `overlayPage` needs an overlay to find.
  await application.page.evaluate(() => window.kestrova!.copilotAnswerDisplaySetEnabled({ enabled: true }));
  await setOpacity(application, 1);
  const overlay = await overlayPage(application);
  await overlay.setViewport({ width: 1168, height: 520 });
  // Transitions could otherwise be caught halfway.
  await overlay.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  // String keys keep the order they were written in, which the views rely on.
  for (const [name, open] of Object.entries(overlayViews)) {
    console.log(`  overlay-${name}`);
    // A view that fails ends the run here, as those after it would start from a wrong state.
    await open(overlay, (payload) => showInOverlay(application, payload), application);
    for (const [ground, color] of Object.entries({ dark: "#1b1c20", light: "#f6f6f4" })) {
      await overlay.evaluate(async (color) => {
        document.documentElement.style.background = color;
        await document.fonts.ready;
        // A frame's callback runs before that frame is painted. The second callback therefore
        // comes when the first frame, with the new ground, has been drawn.
        await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
      }, color);
      await overlay.screenshot({ path: `${folder}/overlay-${name}-${ground}.png` });
    }
  }
}
