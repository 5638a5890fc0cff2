import { expect, test } from "vitest";
import type { AnswerDisplayStatus, AnswerDisplayStyle } from "#bridge";
import { openRoot, until } from "../testing";
import {
  answerOverlay,
  pickAnswerOverlayRegion,
  setAnswerOverlayEnabled,
  setAnswerOverlayOpacity,
} from "./answerOverlay";

const DEFAULT_STYLE = { width: 1168, minHeight: 520, opacity: 1 } as AnswerDisplayStyle;

/** An overlay window as the desktop keeps it. */
function createDesktopOverlay() {
  const status: AnswerDisplayStatus = {
    enabled: false,
    draggable: false,
    style: DEFAULT_STYLE,
    bounds: null,
  };
  const asked: string[] = [];
  const heard = { bounds: (_: unknown) => {}, closed: () => {} };
  const answer = <Result>(name: string, result: Result) => {
    asked.push(name);
    return Promise.resolve(result);
  };
  const bridge = {
    copilotAnswerDisplayGetStatus: () => answer("status", structuredClone(status)),
    copilotAnswerDisplaySetEnabled({ enabled }: { enabled: boolean }) {
      status.enabled = enabled;
      return answer(enabled ? "on" : "off", { enabled });
    },
    copilotAnswerDisplayToggleDraggable({ draggable } = { draggable: true }) {
      status.draggable = draggable;
      return answer("lock", true);
    },
    copilotAnswerDisplayUpdateStyle(style: Partial<AnswerDisplayStyle>) {
      status.style = { ...DEFAULT_STYLE, ...status.style, ...style };
      return answer("style", status.style);
    },
    copilotAnswerDisplayGetBounds: () => answer("where", status.bounds),
    copilotAnswerDisplaySetBounds(bounds: object) {
      status.bounds = bounds as AnswerDisplayStatus["bounds"];
      return answer("place", true);
    },
    onCopilotAnswerDisplayBoundsChanged(listener: (bounds: never) => void) {
      heard.bounds = listener as typeof heard.bounds;
      return () => {};
    },
    onCopilotAnswerDisplayUserClosed(listener: () => void) {
      heard.closed = listener;
      return () => {};
    },
    pickScreenRegion: () =>
      Promise.resolve({
        x: 10,
        y: 20,
        width: 800,
        height: 400,
        anchorMinX: -1920,
        anchorMinY: 0,
        referenceWidth: 0,
        referenceHeight: 0,
      }),
  };
  return { status, asked, heard, bridge };
}

test("the account's overlay is shown as it was left, wherever the person signs in", async () => {
  const { status, asked, heard, bridge } = createDesktopOverlay();
  const { signUp, signIn, enter, clock } = await openRoot({ bridge });
  const mara = await signUp("Mara Lind");
  const bounds = { x: 5, y: 5, width: 700, height: 300 };
  const copilotAnswerDisplay = { enabled: true, opacity: 0.5, width: 700, minHeight: 300, bounds };
  await mara.ask("PATCH /api/auth/settings", { copilotAnswerDisplay });
  signIn(mara);
  await until(answerOverlay, ({ enabled }) => enabled);
  expect(asked).toEqual([]);

  await enter();
  await expect
    .poll(() => status)
    .toMatchObject({ enabled: true, bounds, style: { width: 700, opacity: 0.5 } });
  await expect.poll(() => asked.at(-1)).toBe("status");
  expect(answerOverlay.get()).toMatchObject(copilotAnswerDisplay);

  asked.length = 0;
  heard.bounds({ ...bounds, x: 7 });
  expect(answerOverlay.get().bounds).toEqual(bounds);
  heard.bounds({ ...bounds, x: 90.4 });
  expect(answerOverlay.get().bounds).toEqual({ ...bounds, x: 90 });
  heard.closed();
  expect(asked).toEqual([]);
  clock.pass(700);
  const saved = async () => (await mara.ask("GET /api/auth/settings")).settings.copilotAnswerDisplay;
  await expect.poll(async () => (await saved()).enabled).toBe(false);
});

test("a region picked on another display becomes the overlay's place", async () => {
  const { status, bridge } = createDesktopOverlay();
  const { signUp, signIn, enter } = await openRoot({ bridge });
  signIn(await signUp("Mara Lind"));
  await enter();
  await pickAnswerOverlayRegion();
  expect(status).toMatchObject({ enabled: true, draggable: false, bounds: { x: -1910, y: 20, width: 800 } });
  setAnswerOverlayOpacity(0);
  await expect.poll(() => status.style?.opacity).toBe(0.05);
  setAnswerOverlayEnabled(false);
  await expect.poll(() => status.enabled).toBe(false);
  expect(answerOverlay.get().bounds).toMatchObject({ x: -1910, width: 800 });
});
