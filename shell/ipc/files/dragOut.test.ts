import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { afterEach, describe, expect, it, vi } from "vitest";
import { inHome, startApplication, textOf } from "../testApplication";

afterEach(() => void vi.useRealTimers());

describe("dragging out", () => {
  it("drags a copy under the clean name, each in its own folder, and removes it later", () => {
    vi.useFakeTimers();
    mkdirSync(inHome("temp"));
    writeFileSync(inHome("abc.pdf"), "pdf");
    const { bridge, page } = startApplication();
    for (const name of ["Senior Engineer Resume.pdf", "Offer.PDF", "Offer.PDF"])
      bridge.startDrag(inHome("abc.pdf"), name);
    bridge.startDrag(inHome("none.pdf"), "None.pdf");
    const copies = page.startDrag.mock.calls.map(([{ file }]) => file as string);
    expect(copies.map((copy) => copy.split("/").at(-1))).toEqual([
      "Senior Engineer Resume.pdf",
      "Offer.PDF.pdf",
      "Offer.PDF.pdf",
    ]);
    expect(new Set(copies).size).toBe(3);
    expect(copies.map(textOf)).toEqual(["pdf", "pdf", "pdf"]);
    vi.advanceTimersByTime(30_000);
    expect(readdirSync(inHome("temp"))).toEqual([]);
  });

  it("drags the file itself when it cannot be copied", () => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    writeFileSync(inHome("abc.pdf"), "pdf");
    const { bridge, page } = startApplication();
    bridge.startDrag(inHome("abc.pdf"), "Resume.pdf");
    expect(page.startDrag).toHaveBeenCalledWith({ file: inHome("abc.pdf"), icon: "/assets/docs.ico" });
  });
});
