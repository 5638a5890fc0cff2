import {
  cloneElement,
  type FocusEvent,
  type HTMLAttributes,
  isValidElement,
  type PointerEvent,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  useId,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { classNames } from "../classNames";
import { chainHandlers, mergeRefs } from "../mergeRefs";
import { isFocusReturning } from "../overlays/focus";
import { LAYER, useLayer } from "../overlays/layers";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import { HoverCardPanel } from "./pieces";

const HOVER_CARD_WIDTH = 264;
const GAP = 10;
/** With more room than this above the element, or more than below it, the card opens there. */
const ROOM_ABOVE = 190;

interface HoverCardPosition {
  x: number;
  y: number;
  showAbove: boolean;
}

/** `x` is the card's centre; `y` its bottom edge above the element, else its top edge below. */
export function placeHoverCard(
  element: Pick<DOMRect, "top" | "bottom" | "left" | "width">,
  view: { width: number; height: number },
  width: number,
  roomAbove = ROOM_ABOVE,
): HoverCardPosition {
  const margin = width / 2 + GAP;
  const centre = element.left + element.width / 2;
  const showAbove = element.top > roomAbove || element.top > view.height - element.bottom;
  return {
    x: Math.max(margin, Math.min(centre, view.width - margin)),
    y: showAbove ? element.top - GAP : element.bottom + GAP,
    showAbove,
  };
}

export function useHoverCardPosition(
  open: boolean,
  element: RefObject<Element | null>,
  width = HOVER_CARD_WIDTH,
  roomAbove?: number,
): HoverCardPosition {
  const position = usePlaceBeside(open, element, (box, view) => placeHoverCard(box, view, width, roomAbove));
  return position ?? { x: 0, y: 0, showAbove: true };
}

type HoverTarget = HTMLAttributes<HTMLElement> & { ref?: Ref<HTMLElement> };

interface HoverCardProps {
  /** One element; anything else is shown without a card. */
  children: ReactNode;
  content: ReactNode;
  width?: number;
  /** For a tall card: the room that it needs above the element. */
  roomAbove?: number;
  disabled?: boolean;
  /** Then the card is dark in the light mode too. */
  alwaysDark?: boolean;
  className?: string;
}

const placeOf = ({ clientX, clientY }: PointerEvent) => `${clientX} ${clientY}`;

/** For what the card covers: Escape takes it away from there. */
function DismissalByKey({ onDismiss }: { onDismiss(): void }) {
  useLayer(true, onDismiss);
  return null;
}

/** Explains an element while the pointer rests on it or it has the focus. */
export function HoverCard({ children, ...card }: HoverCardProps) {
  if (!isValidElement<HoverTarget>(children)) return children;
  return <ElementWithCard {...card} element={children} />;
}

function ElementWithCard({
  element,
  content,
  width = HOVER_CARD_WIDTH,
  roomAbove,
  disabled = false,
  alwaysDark,
  className,
}: Omit<HoverCardProps, "children"> & { element: ReactElement<HoverTarget> }) {
  const cardId = useId();
  const target = useRef<HTMLElement>(null);
  const [open, setOpen] = useState(false);
  const isShown = open && !disabled;
  const { x, y, showAbove } = useHoverCardPosition(isShown, target, width, roomAbove);
  const { props } = element;
  const show = () => setOpen(!disabled);
  const hide = () => setOpen(false);

  // Neither a pointer that rests where a dialog came and went nor the focus that is given back has come to read the card.
  const leftAt = useRef("");
  const isDismissed = useRef(false);
  const onPointerEnter = (event: PointerEvent) => placeOf(event) !== leftAt.current && show();
  const onPointerLeave = (event: PointerEvent) => {
    leftAt.current = placeOf(event);
    isDismissed.current = false;
    hide();
  };
  const onFocus = () => !isDismissed.current && !isFocusReturning() && show();
  const onBlur = ({ currentTarget }: FocusEvent) => {
    // While another window is in front, the element keeps its place.
    if (document.activeElement !== currentTarget) isDismissed.current = false;
    hide();
  };
  const dismiss = () => {
    isDismissed.current = true;
    hide();
  };

  return (
    <>
      {cloneElement(element, {
        ref: mergeRefs(props.ref, target),
        className: classNames(className, props.className),
        "aria-describedby": isShown ? cardId : props["aria-describedby"],
        onPointerEnter: chainHandlers<[PointerEvent<HTMLElement>]>(props.onPointerEnter, onPointerEnter),
        onPointerLeave: chainHandlers<[PointerEvent<HTMLElement>]>(props.onPointerLeave, onPointerLeave),
        onFocus: chainHandlers<[FocusEvent<HTMLElement>]>(props.onFocus, onFocus),
        onBlur: chainHandlers<[FocusEvent<HTMLElement>]>(props.onBlur, onBlur),
      })}
      {isShown &&
        createPortal(
          <div
            id={cardId}
            role="tooltip"
            style={{ left: x }}
            className={classNames(
              "pointer-events-none fixed inset-y-0 flex -translate-x-1/2 flex-col",
              showAbove && "flex-col-reverse",
              alwaysDark && "always-dark text-text",
              LAYER.notice,
            )}
          >
            {/* Keeps the card off the element, as far as the window is high enough for both. */}
            <span aria-hidden style={{ flexBasis: showAbove ? `calc(100% - ${y}px)` : y }} />
            <HoverCardPanel width={width} className="shrink-0">
              {content}
            </HoverCardPanel>
            <DismissalByKey onDismiss={dismiss} />
          </div>,
          document.body,
        )}
    </>
  );
}
