/*
 * Checks how the device's interface record survives damaged members, partial writes and a view
 * opened from a notification. The tests seed an in-memory storage and read it back through the
 * same loader that the window uses. Times are passed in as numbers, so no clock has to be faked.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import { LOCAL_UI_PREFS_KEY, loadLocalUiPrefs, patchLocalUiPrefs } from "./localUiState";
import { activeNavigationIntent, hasNavigationIntent, recordNavigationIntent } from "./navigationIntent";

/**
 * The spread comes after the version, so a case can put in another one.
 */
const stored = (prefs: object) => testStorage({ [LOCAL_UI_PREFS_KEY]: { version: 1, ...prefs } });

test("what cannot be read is left out, the rest is kept", () => {
  const prefs = {
    activeTab: "settings",
    jobTableColumnWidths: { url: 32, tags: 31.5, batch: "60", bogus: 90 },
    copilotReviewTableColumnWidths: { role: 20 },
    jobTableColumnLayout: "wide",
    gptPromptActivePresetId: null,
    gptPromptPresets: [{ id: "a", title: "A", text: "" }, { id: "b" }],
    exportPresetByProfileId: { " ann ": "summit", bob: "external-pdf", "": "summit" },
    hiddenSectionsByProfileId: { ann: [] },
    jobFilterFolders: [{ name: " " }],
  };
  // 31.5 is below the least width of 32, "60" is a text and "bogus" is no column. A member left
  // with nothing, like the Co-pilot's widths, goes entirely, while null stays as a choice of its
  // own.
  expect(loadLocalUiPrefs(stored(prefs))).toEqual({
    activeTab: "jobs",
    jobTableColumnWidths: { url: 32 },
    gptPromptActivePresetId: null,
    gptPromptPresets: [{ id: "a", title: "A", text: "" }],
    exportPresetByProfileId: { ann: "summit" },
  });
  for (const broken of [
    stored({ version: 2, activeTab: "chat" }),
    testStorage({ [LOCAL_UI_PREFS_KEY]: "{" }),
    null,
  ]) {
    expect(loadLocalUiPrefs(broken)).toEqual({});
  }
});

test("each writer changes its own members", () => {
  const storage = stored({ copilotReviewTableColumnWidths: { role: 200 } });
  patchLocalUiPrefs({ activeTab: "chat" }, storage);
  expect(loadLocalUiPrefs(storage)).toEqual({
    activeTab: "chat",
    copilotReviewTableColumnWidths: { role: 200 },
  });
});

test("a view opened from a notification holds for eight seconds, and is the next start's", () => {
  const storage = testStorage();
  recordNavigationIntent("interviews", 1000, storage);
  expect(activeNavigationIntent(8999)).toBe("interviews");
  // Recorded at 1000, the intent ends at 9000, and that moment itself no longer counts.
  expect(hasNavigationIntent(9000)).toBe(false);
  expect(loadLocalUiPrefs(storage).activeTab).toBe("interviews");
});
