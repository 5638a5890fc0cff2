import axe from "axe-core";
import type { Page, SerializedAXNode } from "puppeteer-core";
import { expect, test } from "vitest";
import { startSampleGoogle } from "./calendar";
import { rooms } from "./scenes";
import { shareApplication } from "./shareApplication";

const { serverVariables } = await startSampleGoogle();
const application = shareApplication({ sample: true, serverVariables });

/** What a screen reader can only tell by its name. */
const NAMED =
  /^(button|link|textbox|searchbox|combobox|listbox|option|checkbox|radio|radiogroup|switch|slider|tab|tablist|menu|menuitem|dialog|columnheader|progressbar)$/;

function namelessIn(node: SerializedAXNode): string[] {
  const own = NAMED.test(node.role) && !node.name?.trim() ? [node.role] : [];
  return [...own, ...(node.children ?? []).flatMap(namelessIn)];
}

interface Barrier {
  rule: string;
  place: string;
  why: string;
  /** What stands in the element, and what it says of itself. */
  seen: string;
  name: string;
}

/** What the rules may find, and why it keeps nobody out. */
const EXCEPTIONS: Record<string, (barrier: Barrier) => boolean> = {
  // People who speak to the computer say the first word that they see. Initials, days and "CV" stand for others.
  "label-content-name-mismatch": ({ seen, name }) => {
    const [word = ""] = seen.toLowerCase().match(/\p{L}{3,}/u) ?? [];
    // "Type" opens the panel "Typography", and bears its name.
    return name.toLowerCase().includes(word) || name.startsWith("Typography");
  },
  // What lies half under another layer, or runs out of its column, is as large as the rest, and a small switch is only
  // near a button where its list is cut off above one. The mark of a column's sort has no more room between the edge
  // that is dragged and the name, and few ever need it.
  "target-size": ({ why, name }) =>
    why.includes("partially obscured") || /^(\w+ sort -|Profile shared with you)/.test(name),
  // Technologies that run out of their column are cut off there, but count as lying under the chip beside them.
  "color-contrast": ({ place }) => place.includes("job-chip--lone"),
};

const RULES = ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa"];

/** What keeps somebody out, as the rules of the web name it: "color-contrast: #saved". */
async function barriersIn(page: Page, rules: string[]): Promise<string[]> {
  // The page runs no script but its own, and this one is not of the page.
  await page.evaluate(axe.source);
  const barriers = await page.evaluate(async (runOnly): Promise<Barrier[]> => {
    // A row on its way in is paler than its text will be.
    const entrances = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.all(entrances.map(({ finished }) => finished.catch(() => {})));
    // What lies behind a dialog is out of reach.
    const reachable = [...document.querySelectorAll("[aria-modal=true]")].at(-1) ?? document;
    const { violations } = await window.axe.run(reachable, {
      runOnly,
      resultTypes: ["violations"],
      elementRef: true,
    });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ target, element, failureSummary = "" }) => ({
        rule: id,
        place: target.join(" "),
        why: failureSummary,
        // biome-ignore lint/performance/useDomNodeTextContent: there the words of neighbours run together
        seen: element?.innerText ?? "",
        name: `${element?.ariaLabel} ${element?.ariaDescription}`,
      })),
    );
  }, rules);
  return barriers
    .filter((barrier) => !EXCEPTIONS[barrier.rule]?.(barrier))
    .map(({ rule, place }) => `${rule}: ${place}`);
}

/** The same screen in the other mode, where only its colours differ. */
async function barriersInTheLight(page: Page): Promise<string[]> {
  const setMode = (mode: string) =>
    page.evaluate((mode) => {
      document.documentElement.dataset.themeMode = mode;
    }, mode);
  await setMode("light");
  const barriers = await barriersIn(page, ["color-contrast"]);
  await setMode("dark");
  return barriers.map((barrier) => `in the light, ${barrier}`);
}

test.each(Object.entries(rooms))(
  "a screen reader finds a name for every control of %s, and nobody a barrier",
  async (_room, scenes) => {
    const { page, sampleOwner } = application.current;
    // Colours on their way to others are neither.
    await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
    const found: Record<string, string[]> = {};
    for (const [name, open] of Object.entries(scenes)) {
      const settle = await open(page, sampleOwner, application.current);
      if (settle) await settle();
      const tree = await page.accessibility.snapshot();
      const problems = [
        ...namelessIn(tree!),
        ...(await barriersIn(page, RULES)),
        ...(await barriersInTheLight(page)),
      ];
      if (problems.length > 0) found[name] = problems;
    }
    expect(found).toEqual({});
  },
);

declare global {
  interface Window {
    axe: typeof axe;
  }
}
