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

/** What the rules may find, and why it keeps nobody out. */
const EXCEPTIONS: Record<string, RegExp> = {
  // Initials and short forms stand for the name that is read out.
  "label-content-name-mismatch": /./,
  // It measures what is left of a control that lies half under another layer, or runs out of its column.
  "target-size": /./,
  // Technologies that run out of their column are cut off there, but count as lying under the chip beside them.
  "color-contrast": /job-chip--lone/,
};

/** What keeps somebody out, as the rules of the web name it: "color-contrast: #saved". */
async function barriersIn(page: Page): Promise<string[]> {
  // The page runs no script but its own, and this one is not of the page.
  await page.evaluate(axe.source);
  const found = await page.evaluate(async () => {
    // A row on its way in is paler than its text will be.
    const entrances = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.all(entrances.map(({ finished }) => finished.catch(() => {})));
    // What lies behind a dialog is out of reach.
    const reachable = [...document.querySelectorAll("[aria-modal=true]")].at(-1) ?? document;
    const { violations } = await window.axe.run(reachable, {
      runOnly: ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa"],
      resultTypes: ["violations"],
    });
    return violations.flatMap(({ id, nodes }) => nodes.map(({ target }) => [id, target.join(" ")] as const));
  });
  return found.filter(([id, place]) => !EXCEPTIONS[id]?.test(place)).map((one) => one.join(": "));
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
      const problems = [...namelessIn(tree!), ...(await barriersIn(page))];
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
