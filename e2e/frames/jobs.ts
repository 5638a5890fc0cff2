import { choose, openView, press, see } from "../user";
import type { Bench } from "./measure";

/** A hundred jobs and every column. */
export async function measureJobs({ page, measure }: Bench): Promise<void> {
  await openView(page, "Kestrova");
  await see(page, "1-20 of");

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
  await measure(
    "a filter, or all jobs again",
    () => page.keyboard.press("Enter"),
    async (round) => {
      await page.locator('::-p-aria([name="Filter by applied status"])').click();
      await page.keyboard.type(round % 2 === 0 ? "Applied" : "All");
    },
  );
}
