import { wantsLessMotion } from "#kit";
/**
 * The table is wider than most windows, so whoever starts a resume is taken to the column that shows its progress.
 * Sideways only, and no further than needed.
 */
export function showResults(area: Element | null): void {
  const results = area?.querySelector(".job-heading--results")?.getBoundingClientRect();
  const actions = area?.querySelector(".job-heading--pinned")?.getBoundingClientRect();
  if (!area || !results || !actions) return;
  const { left } = area.getBoundingClientRect();
  const hidden = Math.max(0, results.right - (left + area.clientWidth - actions.width));
  const isStill = wantsLessMotion();
  area.scrollBy({ left: Math.min(hidden, results.left - left), behavior: isStill ? "instant" : "smooth" });
}
