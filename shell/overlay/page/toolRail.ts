/** The buttons along the right edge: all of the overlay that takes the mouse while it is locked. */
import type { AnswerDisplayPayload, AnswerDisplayStyle } from "#bridge";
import { nextAnswerOverlayOpacity } from "#lib/ui/answerOverlayStyle";
import { clamp, isFiniteNumber } from "#lib/values";
import {
  DEFAULT_STYLE,
  mergeStyle,
  OVERLAY_FONT_SIZE_MAX,
  OVERLAY_FONT_SIZE_MIN,
  OVERLAY_FONT_SIZE_STEP,
} from "../style";
import { codeCollapsed, toggleCodeView } from "./coding/codingView";
import { button, byId, div, fill, setLook } from "./dom";
import { type IconName, icon } from "./icons";
import { applyLockUi, ask, bridge, engageToolRail, unlocked } from "./modes";
import { followGrowth, keepReading } from "./reading";

let style: AnswerDisplayStyle = DEFAULT_STYLE;

const tool = (name: IconName, label: string, onClick?: (event: MouseEvent) => void) =>
  button("tool", { label, onClick }, icon(name));

/** Shows its new state at once; the next update confirms it or takes it back. */
function flip(toggle: HTMLElement, request: Promise<unknown>): void {
  setLook(toggle, { isOn: toggle.ariaPressed !== "true" });
  void ask(request);
}

async function changeStyle(patch: Partial<AnswerDisplayStyle>): Promise<void> {
  const changed = await ask(bridge.updateStyle(patch));
  if (changed) applyStyle(changed);
}

const adjustOverlayFontSize = (steps: number) =>
  changeStyle({ fontSize: style.fontSize + steps * OVERLAY_FONT_SIZE_STEP });

const shownOpacity = () => (isFiniteNumber(style.opacity) ? clamp(style.opacity, 0.05, 1) : 1);

async function pickRegion(): Promise<void> {
  const region = await ask(bridge.pickScreenRegion({ mode: "assistant" }));
  if (!region) return;
  const { x, y, width, height, anchorMinX, anchorMinY } = region;
  await ask(bridge.setBounds({ x: x + (anchorMinX || 0), y: y + (anchorMinY || 0), width, height }));
}

async function toggleLock(): Promise<void> {
  applyLockUi(!unlocked.get());
  const isUnlocked = await ask(bridge.toggleDraggable());
  if (isUnlocked !== undefined) applyLockUi(isUnlocked);
}

const code = tool("code", "Code view", toggleCodeView);
const autoNotes = tool("textFile", "Automatic notes (Shift+click takes a note now)", ({ shiftKey }) => {
  if (shiftKey) void ask(bridge.requestNoteTake());
  else flip(autoNotes, bridge.toggleAutoPref({ key: "auto-notes" }));
});
const autoReply = tool("lightning", "Automatic reply", () => {
  flip(autoReply, bridge.toggleAutoPref({ key: "auto-reply" }));
});
const stealthLabels: Record<string, string> = {
  supported: "Stealth",
  partial: "Stealth (current sharing programs show this window all the same)",
  unsupported: "Stealth can't hide windows on this system",
};
const { stealth: stealthSupport = "unsupported" } = document.documentElement.dataset;
const canHide = stealthSupport !== "unsupported";
const stealth = tool("shield", stealthLabels[stealthSupport]!, () => {
  if (canHide) flip(stealth, bridge.toggleStealth());
});
const smaller = tool("minus", "Decrease font size", () => adjustOverlayFontSize(-1));
const larger = tool("plus", "Increase font size", () => adjustOverlayFontSize(1));
// The mouse acts as it goes down, see below; a click without one comes from the keyboard.
const lock = tool("lock", "", ({ detail }) => detail === 0 && toggleLock());

function applyStyle(patch: Partial<AnswerDisplayStyle>): void {
  style = mergeStyle(style, patch);
  const pane = byId("pane").style;
  pane.backgroundColor = style.backgroundColor || DEFAULT_STYLE.backgroundColor;
  pane.opacity = String(shownOpacity());
  keepReading(() => pane.setProperty("--font-size", `${style.fontSize}px`));
  followGrowth();
  smaller.disabled = style.fontSize <= OVERLAY_FONT_SIZE_MIN;
  larger.disabled = style.fontSize >= OVERLAY_FONT_SIZE_MAX;
}

function showLock(): void {
  const isLocked = !unlocked.get();
  fill(lock, icon(isLocked ? "lock" : "openLock"));
  const label = isLocked ? "Unlock overlay to drag and interact" : "Lock overlay (click-through)";
  setLook(lock, { label, isOn: isLocked });
}

const showCodeToggle = () => setLook(code, { isOn: !codeCollapsed.get() });

export function applyAutoPrefControls(payload: Partial<AnswerDisplayPayload>): void {
  setLook(autoNotes, { isOn: Boolean(payload.autoNotesEnabled) });
  setLook(autoReply, { isOn: Boolean(payload.autoReplyEnabled) });
  setLook(stealth, { isOn: Boolean(payload.stealthEnabled) });
}

export function setUpToolRail(): void {
  const rail = byId("tool-rail");
  autoNotes.classList.add("amber");
  // Not disabled outright, so that its tooltip says why.
  stealth.ariaDisabled = String(!canHide);
  fill(
    rail,
    div("tools", code, autoNotes, autoReply),
    div(
      "tools",
      tool("scan", "Choose the overlay's region", pickRegion),
      stealth,
      smaller,
      larger,
      tool("contrast", "Cycle transparency", () =>
        changeStyle({ opacity: nextAnswerOverlayOpacity(shownOpacity()) }),
      ),
      tool("keyboard", "Keyboard shortcuts", () => ask(bridge.openShortcuts())),
      lock,
      tool("close", "Close overlay", () => ask(bridge.setEnabled({ enabled: false }))),
    ),
  );
  rail.addEventListener("mousedown", (event) => {
    event.preventDefault();
    engageToolRail();
    if (event.button === 0 && lock.contains(event.target as Node)) void toggleLock();
  });
  // So the conversation can be scrolled while the overlay is locked.
  rail.addEventListener("wheel", (event) => {
    event.preventDefault();
    byId("conversation").scrollTop += event.deltaY;
  });

  applyStyle(DEFAULT_STYLE);
  bridge.onStyle(applyStyle);
  showLock();
  unlocked.subscribe(showLock);
  showCodeToggle();
  codeCollapsed.subscribe(showCodeToggle);
}
