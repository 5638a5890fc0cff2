import type { SerializedAXNode } from "puppeteer-core";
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

test("a screen reader finds a name for every control of every screen", async () => {
  const { page, sampleOwner } = application.current;
  const nameless: Record<string, string[]> = {};
  for (const [name, open] of Object.values(rooms).flatMap(Object.entries)) {
    const settle = await open(page, sampleOwner, application.current);
    if (settle) await settle();
    const tree = await page.accessibility.snapshot();
    const found = namelessIn(tree!);
    if (found.length > 0) nameless[name] = found;
  }
  expect(nameless).toEqual({});
});
