import { existsSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from "node:fs";
import { basename } from "node:path";
import { describe, expect, it, vi } from "vitest";
import { inHome, startApplication, textOf } from "../testApplication";

describe("dragging out", () => {
  it("drags a copy under the clean name, each in its own folder, which a form can still read when it is sent", async () => {
    mkdirSync(inHome("temp"));
    writeFileSync(inHome("abc.pdf"), "pdf");
    const { bridge, page } = startApplication();
    for (const name of ["Senior Engineer Resume.pdf", "Offer.PDF", "Offer.PDF"])
      bridge.startDrag(inHome("abc.pdf"), name);
    bridge.startDrag(inHome("none.pdf"), "None.pdf");
    const copies = page.startDrag.mock.calls.map(([{ file }]) => file as string);
    expect(copies.map((copy) => basename(copy))).toEqual([
      "Senior Engineer Resume.pdf",
      "Offer.PDF.pdf",
      "Offer.PDF.pdf",
    ]);
    expect(new Set(copies).size).toBe(3);
    expect(copies.map(textOf)).toEqual(["pdf", "pdf", "pdf"]);

    const [old, ...kept] = readdirSync(inHome("temp"));
    const yesterday = Date.now() / 1000 - 25 * 60 * 60;
    utimesSync(inHome("temp", old), yesterday, yesterday);
    startApplication();
    await expect.poll(() => existsSync(inHome("temp", old))).toBe(false);
    expect(readdirSync(inHome("temp"))).toEqual(kept);
  });

  it("drags the file itself when it cannot be copied", () => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    writeFileSync(inHome("abc.pdf"), "pdf");
    const { bridge, page } = startApplication();
    bridge.startDrag(inHome("abc.pdf"), "Resume.pdf");
    expect(page.startDrag).toHaveBeenCalledWith({ file: inHome("abc.pdf"), icon: "/assets/docs.ico" });
  });
});
