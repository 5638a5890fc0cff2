import { describe, expect, test, vi } from "vitest";
import type { CopilotShortcutSettings, ShortcutBinding } from "#bridge";
import { openTestWindow } from "#client/backend/testWindow";
import { DEFAULT_COPILOT_SHORTCUTS } from "#lib/copilotShortcuts";
import { createStore } from "#lib/store";
import type { CopilotContext } from "../context";
import {
  acceleratorFromKeyEvent,
  formatAcceleratorLabel,
  keyEventMatchesAccelerator,
  resolveCopilotShortcuts,
  shortcutActionForGlobalKey,
} from "./accelerators";
import { createShortcuts } from "./shortcuts";
import { initialShortcuts } from "./shortcutsState";

const pressOf = (key: string, ...held: string[]) => ({
  key,
  code: "",
  ctrlKey: held.includes("ctrl"),
  metaKey: held.includes("meta"),
  altKey: held.includes("alt"),
  shiftKey: held.includes("shift"),
});

describe("accelerators", () => {
  test.each([
    [pressOf("k", "meta", "shift"), "Control+Shift+K"],
    [pressOf(" ", "alt"), "Alt+Space"],
    [pressOf("ArrowUp", "ctrl"), "Control+Up"],
    [pressOf("+", "ctrl"), "Control+Plus"],
    [pressOf("F5", "shift"), "Shift+F5"],
    [{ ...pressOf("ش", "ctrl"), code: "KeyA" }, "Control+A"],
    [{ ...pressOf("۱", "ctrl"), code: "Digit1" }, "Control+1"],
    [{ ...pressOf("ö", "ctrl"), code: "Semicolon" }, "Control+Ö"],
  ])(
    "what is pressed matches what it is stored as, and only with the same modifiers (%#)",
    (press, accelerator) => {
      expect(acceleratorFromKeyEvent(press)).toBe(accelerator);
      expect(keyEventMatchesAccelerator(press, accelerator)).toBe(true);
      expect(keyEventMatchesAccelerator({ ...press, altKey: !press.altKey }, accelerator)).toBe(false);
    },
  );

  test("stored and older names are understood", () => {
    expect(
      resolveCopilotShortcuts({
        helpMe: " Shift+Alt+Ctrl+P ",
        noteTake: " ",
        analyzeContext: "Option+N",
        clearCaptures: 4,
      }),
    ).toEqual({
      ...DEFAULT_COPILOT_SHORTCUTS,
      helpMe: "Control+Alt+Shift+P",
      noteTake: "Alt+N",
    });
    expect(formatAcceleratorLabel("CommandOrControl+Shift+K")).toBe("Ctrl+Shift+K");
    expect([" Space ", "shift", "nothing"].map(shortcutActionForGlobalKey)).toEqual([
      "processCaption",
      "noteTake",
      null,
    ]);
  });
});

describe("changing a shortcut", () => {
  /** "Help me" is being listened for, on a desktop where other programs hold some keys. */
  async function listen({ held = [] as string[], canSave = true } = {}) {
    const desktop = { file: DEFAULT_COPILOT_SHORTCUTS, registered: [] as string[] };
    const bridge = {
      async saveCopilotShortcuts(settings: CopilotShortcutSettings) {
        if (canSave) desktop.file = settings;
        return canSave ? { ok: true } : { ok: false, error: "The disk is full." };
      },
      async updateCopilotGlobalShortcuts(bindings: ShortcutBinding[]) {
        const wanted = bindings.map(({ accelerator }) => accelerator);
        const refused = wanted.filter((accelerator) => held.includes(accelerator));
        desktop.registered = wanted.filter((accelerator) => !held.includes(accelerator));
        return refused.length > 0
          ? { ok: false, error: `Could not register: ${refused.join(", ")}` }
          : { ok: true };
      },
    };
    const { storage } = openTestWindow();
    const store = createStore(initialShortcuts);
    const session = createStore({ phase: "capturing" });
    const shortcuts = createShortcuts({
      bridge,
      state: { shortcuts: store, session },
      inputs: { answerOverlay: createStore({ enabled: true }) },
    } as unknown as CopilotContext<"shortcuts">);
    await shortcuts.listenFor("helpMe");
    const helpMe = () =>
      [store.get().settings, desktop.file, JSON.parse(storage.getItem("copilot-shortcuts-v2")!)].map(
        (settings) => settings.helpMe,
      );
    return { shortcuts, store, session, desktop, helpMe };
  }

  test.each([
    ["K", {}, "Help me must include at least one modifier (Ctrl, Alt, or Shift)."],
    ["Control+Shift+S", {}, "Each shortcut must be unique (Screen capture conflicts with another binding)."],
    ["Alt+H", { held: ["Alt+H"] }, "Could not register: Alt+H"],
    ["Alt+H", { canSave: false }, "The disk is full."],
  ])("%s is refused and the old keys stay (%o)", async (accelerator, options, error) => {
    const { shortcuts, store, desktop, helpMe } = await listen(options);
    await shortcuts.assign(accelerator);
    expect(store.get()).toMatchObject({ error, listeningFor: "helpMe" });
    expect(helpMe()).toEqual(Array(3).fill("Control+Shift+H"));
    expect(desktop.registered).toEqual([]);
    shortcuts.closeDialog();
    await vi.waitFor(() => expect(desktop.registered).toEqual(Object.values(DEFAULT_COPILOT_SHORTCUTS)));
  });

  test("keys that another program held all along are told, and stop no other change", async () => {
    const { shortcuts, store, desktop, helpMe } = await listen({ held: ["Control+Space"] });
    await shortcuts.assign("Alt+H");
    expect(store.get()).toMatchObject({
      status: "Help me updated.",
      error: "Could not register: Control+Space",
    });
    expect(helpMe()).toEqual(Array(3).fill("Alt+H"));
    expect(desktop.registered).toContain("Alt+H");
  });

  test("other programs keep the keys that do nothing here", async () => {
    const { shortcuts, session, desktop } = await listen();
    shortcuts.closeDialog();
    session.set({ phase: "ready" });
    await vi.waitFor(() => expect(desktop.registered).toContain("Control+Shift+H"));
    expect(desktop.registered).not.toContain("Shift+Space");
    session.set({ phase: "closed" });
    const left = ["Control+Shift+O", "Control+Shift+L", "Control+Shift+D"];
    await vi.waitFor(() => expect(desktop.registered).toEqual(left));
  });
});
