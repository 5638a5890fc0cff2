/*
 * Checks what a stored profile entry becomes when it is loaded and when it is patched; loading
 * goes through a storage, patching needs only a plain store object.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import { getProfileAutoFillSettings, loadProfileAutoFillStore, patchProfileAutoFill } from "./fillSettings";

test("settings under the former key are taken over once, their filters as rules", () => {
  const storage = testStorage();
  const byProfileId = {
    p: { enabled: true, presetAtsThreshold: "high", columnFilters: { company: "Lumen" } },
    q: 5,
  };
  storage.setItem("kestrova.profile-auto-fill.v2", JSON.stringify({ byProfileId }));
  loadProfileAutoFillStore(storage);
  // The first load has written its result under the newer key, so emptying the older entry must
  // not lose the profile.
  storage.setItem("kestrova.profile-auto-fill.v2", "{}");
  const store = loadProfileAutoFillStore(storage);
  expect(Object.keys(store.byProfileId)).toEqual(["p"]);
  // "high" is no number, so the threshold falls back to 70; q is dropped because its entry is no
  // record.
  expect(store.byProfileId.p).toMatchObject({
    enabled: true,
    presetAtsThreshold: 70,
    filterExpression: { op: "and", rules: [{ field: "company", match: "contains", value: "Lumen" }] },
  });
});

test.each([
  [250, 100],
  [-5, 0],
  [72.6, 73],
])("a threshold of %d is kept as %d", (presetAtsThreshold, kept) => {
  const store = patchProfileAutoFill({ byProfileId: {} }, "p", { presetAtsThreshold });
  expect(getProfileAutoFillSettings(store, "p")).toMatchObject({ enabled: false, presetAtsThreshold: kept });
});
