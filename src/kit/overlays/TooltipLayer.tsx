import { autoUpdate, flip, offset, shift, useFloating } from "@floating-ui/react";
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { classNames } from "../classNames";
import { LAYER } from "./layers";

const REST_MS = 350;

/** Over something wider, such as a table's row, the tooltip stands where the pointer is. */
const WIDE_PX = 480;

interface Tip {
  owner: Element;
  text: string;
}

/** Above the element; beside those of a narrow strip, whose neighbours it would cover (`data-tooltips-beside`). */
const placementOf = (owner: Element) => (owner.closest("[data-tooltips-beside]") ? "right" : "top");

/** Asked of the text itself: Persian and Hebrew stand out to the left, and `scrollWidth` may know of the right alone. */
function isTooWide(owner: Element): boolean {
  const text = document.createRange();
  text.selectNodeContents(owner);
  return text.getBoundingClientRect().width > owner.getBoundingClientRect().width + 0.1;
}

/** What an element has to say: `data-tooltip`, or, with `data-tooltip-clipped`, its own text where that is cut off. */
function tipOf(target: EventTarget | null): Tip | null {
  const owner = target instanceof Element ? target.closest<HTMLElement>("[data-tooltip]") : null;
  if (!owner) return null;
  const { tooltip = "", tooltipClipped } = owner.dataset;
  if (tooltipClipped === undefined) return tooltip ? { owner, text: tooltip } : null;
  const isCut = isTooWide(owner) || owner.scrollHeight > owner.clientHeight + 1;
  return isCut ? { owner, text: tooltip || (owner.textContent ?? "") } : null;
}

/**
 * The one tooltip of the window. It watches for `data-tooltip` itself, so that a table with hundreds of buttons costs
 * no more than one button.
 */
export function TooltipLayer() {
  const [tip, setTip] = useState<Tip | null>(null);
  const pointerX = useRef(0);
  const { refs, floatingStyles } = useFloating({
    open: tip !== null,
    elements: { reference: tip?.owner },
    placement: tip ? placementOf(tip.owner) : "top",
    strategy: "fixed",
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(({ rects: { reference } }) => ({
        mainAxis: 7,
        crossAxis: reference.width > WIDE_PX ? pointerX.current - reference.x - reference.width / 2 : 0,
      })),
      flip({ padding: 8 }),
      shift({ padding: 8 }),
    ],
  });

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let waitingFor: Element | undefined;
    const show = (next: Tip | null, delay: number) => {
      if (next?.owner === waitingFor) return;
      clearTimeout(timer);
      waitingFor = next?.owner;
      setTip(null);
      // Meanwhile the element may have gone, or have something else to say.
      if (next) timer = setTimeout(() => next.owner.isConnected && setTip(tipOf(next.owner)), delay);
    };
    const hide = () => show(null, 0);
    const listeners: [string, (event: Event) => void][] = [
      [
        "pointermove",
        (event) => {
          pointerX.current = (event as PointerEvent).clientX;
        },
      ],
      ["pointerover", (event) => show(tipOf(event.target), REST_MS)],
      [
        "focusin",
        (event) => {
          if (event.target instanceof Element && event.target.matches(":focus-visible")) {
            show(tipOf(event.target), 0);
          }
        },
      ],
      ["focusout", hide],
      ["pointerdown", hide],
      ["keydown", hide],
      ["scroll", hide],
    ];
    for (const [name, listener] of listeners) document.addEventListener(name, listener, true);
    return () => {
      clearTimeout(timer);
      for (const [name, listener] of listeners) document.removeEventListener(name, listener, true);
    };
  }, []);

  // An element that goes from under a resting pointer, as a table's row does, sends no event. It has no place any more.
  if (!tip?.owner.isConnected) return null;
  return createPortal(
    <div
      ref={refs.setFloating}
      style={floatingStyles}
      className={classNames("pointer-events-none", LAYER.tooltip)}
    >
      <div
        role="tooltip"
        className="max-w-80 animate-appear whitespace-pre-line break-words rounded-[8px] bg-text px-2.5 py-1.5 text-window text-xs shadow-float"
      >
        {tip.text}
      </div>
    </div>,
    document.body,
  );
}
