/*
 * Measures the jobs table first with 20 rows and then with 100, through filters, typing, ticking
 * and a change made over HTTP. Each measurement starts from the state that the one before left:
 * the focus, the ticked rows and the page size carry over. At the end a bare copy takes the
 * table's place, to show what the browser alone needs for the same rows.
 */
import { choose, openView, press, see } from "../user";
import type { Bench } from "./measure";

/** The jobs table, with a hundred jobs on its page. */
export async function measureJobs({ page, measure }: Bench): Promise<void> {
  await openView(page, "Kestrova");
  await see(page, "1-20 of");

  // Opening the list and typing the choice are preparation, so only Enter and what follows are
  // counted. Even rounds choose "Applied" and odd ones "All". The 15 rounds end with round 14, on
  // "Applied", so one more pick with 1 brings all jobs back.
  const measureFilter = async (change: string) => {
    const pick = async (round: number) => {
      await page.locator('::-p-aria([name="Filter by applied status"])').click();
      await page.keyboard.type(round % 2 === 0 ? "Applied" : "All");
    };
    await measure(change, () => page.keyboard.press("Enter"), pick);
    await pick(1);
    await page.keyboard.press("Enter");
  };
  await measureFilter("a filter over 20 rows, or all jobs again");

  // The wait for the response starts together with the choice, because a fast answer could be
  // missed afterwards.
  const [loading] = await Promise.all([
    page.waitForResponse(
      (response) => response.url().includes("pageSize=100") && response.request().method() === "GET",
    ),
    choose(page, "Rows per page", "100"),
  ]);
  const { jobs } = await loading.json();
  await see(page, "1-100 of");

  await page.locator('::-p-aria([name="Search jobs… (Enter)"])').click();
  await measure("nothing: so much of each is the measuring itself", async () => {});
  await measure("a key in the search field", () => page.keyboard.press("a"));
  await page.locator('::-p-aria([name="Filter by company"])').click();
  await measure("a key in a column's filter", () => page.keyboard.press("a"));
  // Row 1 is pressed last and keeps the focus for Space, while row 2 stays ticked.
  await press(page, "Select row 2 for batch actions");
  await press(page, "Select row 1 for batch actions");
  await measure("a job ticked, or no longer", () => page.keyboard.press("Space"));
  // As another window of the same person would.
  await measure("a change that comes from elsewhere", (round) =>
    fetch(`${new URL(loading.url()).origin}/api/jobs/${jobs[round].id}`, {
      method: "PATCH",
      headers: { ...loading.request().headers(), "Content-Type": "application/json" },
      body: JSON.stringify({ patch: { tags: ["Seen"] } }),
    }),
  );
  await measureFilter("a filter over 100 rows, or all jobs again");

  // The bench asks for reduced motion from its start, and this lifts it.
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "no-preference" }]);
  await measureFilter("the same with motion");
  await page.evaluate(copyTable);
  await measure("its rows as plain DOM", () => page.evaluate(drawCopy));
}

/** In the place of the table, without anything behind it. */
function copyTable(): void {
  const table = document.querySelector(".job-table")!;
  const copy = table.cloneNode(true) as HTMLTableElement;
  // What moves when it is drawn for the first time would do so at each.
  for (const row of copy.querySelectorAll(".job-row--enters")) row.classList.remove("job-row--enters");
  for (const arc of copy.querySelectorAll("circle[style]")) arc.removeAttribute("class");
  copy.id = "copy";
  // The rows are kept as text, from which drawCopy builds the same ones in each round.
  copy.dataset.rows = copy.tBodies[0].innerHTML;
  table.before(copy);
  (table as HTMLElement).style.display = "none";
}

function drawCopy(): void {
  const copy = document.querySelector<HTMLTableElement>("#copy")!;
  copy.tBodies[0].innerHTML = copy.dataset.rows ?? "";
}
