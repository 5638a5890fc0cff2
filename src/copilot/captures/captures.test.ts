import { expect, test, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { createStore } from "#lib/store";
import { createContext } from "../context";
import type { CopilotInputs } from "../copilotInputs";
import { captureRegionLabel, createCaptures } from "./captures";
import { downscaledSize, parseImageDataUrl } from "./images";

const display = {
  id: "1",
  label: "Display 1 (primary)",
  isPrimary: true,
  x: 0,
  y: 0,
  width: 1280,
  height: 800,
  anchorMinX: 0,
  anchorMinY: 0,
};

async function openCaptures() {
  let taken = 0;
  const bridge = {
    listScreenDisplays: async () => [display],
    pickScreenRegion: vi.fn(async () => null),
    captureScreenRegion: async () => ({ dataUrl: `data:image/png;base64,${++taken}` }),
  };
  const inputs = { interviews: createStore({}), profiles: createStore([]) } as unknown as CopilotInputs;
  const context = createContext(inputs, bridge as unknown as KestrovaBridge);
  const captures = createCaptures(context);
  await vi.waitFor(() => expect(context.state.captures.get().codingCaptureRegion).not.toBeNull());
  const staged = () => context.state.captures.get().interviewCaptures.map(({ image }) => image.base64);
  return { captures, context, bridge, staged, status: () => context.state.session.get().status };
}

test("six captures are staged, newest first, and go out once", async () => {
  const { captures, staged, status } = await openCaptures();
  void captures.takeScreenCapture();
  await captures.capturesTaken();
  expect(staged()).toEqual(["1"]);
  for (let count = 0; count < 6; count++) await captures.takeScreenCapture();
  expect(staged()).toEqual(["6", "5", "4", "3", "2", "1"]);
  expect(status()).toBe("Maximum 6 captures reached. Remove one to add more.");
  expect([captures.takeStagedCaptures().length, staged()]).toEqual([6, []]);
  await captures.takeScreenCapture();
  expect(status()).toBe("Screen capture added for the next reply.");
  captures.takeStagedCaptures();
  expect(status()).toBe("");
});

test("nothing is staged for an interview that has ended, or when no region is picked", async () => {
  const { captures, context, bridge, staged, status } = await openCaptures();
  const late = captures.takeScreenCapture();
  context.abortInterview();
  await late;
  captures.forgetRegion();
  await captures.takeScreenCapture();
  expect(bridge.pickScreenRegion).toHaveBeenCalledExactlyOnceWith({ mode: "capture" });
  expect([staged(), status()]).toEqual([[], "Screen region selection cancelled."]);
});

test("a region is named after the display that it covers", () => {
  const regions = [{ x: 0, y: 0, width: 1280, height: 800 }, { ...display, width: 1279 }, null];
  expect(regions.map((region) => captureRegionLabel(region, [display]))).toEqual([
    "Display 1 (primary) · 1280×800",
    "Custom · 1279×800",
    "No region",
  ]);
});

test("pictures are made smaller, never larger, and only whole ones are read", () => {
  expect([downscaledSize(3000, 1000), downscaledSize(640, 480)]).toEqual([
    { width: 1280, height: 427 },
    { width: 640, height: 480 },
  ]);
  expect(parseImageDataUrl("data:image/png;base64,AA\nBB")).toBeNull();
});
