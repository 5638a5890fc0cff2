import {
  autoUpdate,
  flip,
  type MiddlewareState,
  offset,
  type Placement,
  shift,
  size,
  useFloating,
} from "@floating-ui/react";
import {
  type ComponentProps,
  cloneElement,
  type ReactElement,
  type ReactNode,
  type RefObject,
  useId,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { classNames } from "../classNames";
import { mergeRefs } from "../mergeRefs";
import { LAYER, useLayer } from "./layers";
import { useDialogFocus } from "./useDialogBehavior";
import { useOutsidePress } from "./useOutsidePress";

const WINDOW_MARGIN = 8;

const PANEL_CLASS = "animate-drop rounded-[12px] bg-raised shadow-float outline-none";

interface PopoverProps {
  /** The button that opens and closes it. */
  trigger: ReactElement<ComponentProps<"button">>;
  /** As a function it gets `close`, for a choice that ends the popover. */
  children: ReactNode | ((close: () => void) => ReactNode);
  /** Read out as the panel's name. */
  label: string;
  placement?: Placement;
  /** Selects what around the trigger it stays inside of, where that is less than the window. */
  bounds?: string;
  className?: string;
  role?: "dialog" | "menu";
  onOpenChange?: (open: boolean) => void;
}

/** Anything that opens beside a button. Escape and a press outside close it. */
export function Popover({
  trigger,
  children,
  label,
  placement = "bottom-start",
  bounds,
  className = "w-80 p-4",
  role = "dialog",
  onOpenChange,
}: PopoverProps) {
  const [open, setOpen] = useState(false);
  const panelId = useId();
  const panel = useRef<HTMLDivElement>(null);
  const room = ({ elements: { reference } }: MiddlewareState) => ({
    padding: WINDOW_MARGIN,
    boundary: (bounds && (reference as Element).closest(bounds)) || undefined,
  });
  const { refs, floatingStyles } = useFloating({
    open,
    placement,
    strategy: "fixed",
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(6),
      flip(room),
      shift(room),
      size((state) => ({
        ...room(state),
        apply: ({ availableHeight }) =>
          panel.current?.style.setProperty("max-height", `${availableHeight}px`),
      })),
    ],
  });
  const change = (next: boolean) => {
    setOpen(next);
    onOpenChange?.(next);
  };
  const close = () => change(false);
  useLayer(open, close);
  const inside = useOutsidePress(open, close);

  return (
    <span className="contents" {...inside}>
      {cloneElement(trigger, {
        ref: mergeRefs(trigger.props.ref, refs.setReference),
        onClick: (event) => {
          trigger.props.onClick?.(event);
          change(!open);
        },
        "aria-expanded": open,
        "aria-haspopup": role,
        "aria-controls": open ? panelId : undefined,
      })}
      {open &&
        createPortal(
          <div ref={refs.setFloating} style={floatingStyles} className={LAYER.popup}>
            <PopoverPanel
              ref={panel}
              id={panelId}
              role={role}
              aria-label={label}
              className={classNames(PANEL_CLASS, "overflow-y-auto", className)}
            >
              {typeof children === "function" ? children(close) : children}
            </PopoverPanel>
          </div>,
          document.body,
        )}
    </span>
  );
}

function PopoverPanel({ ref, ...panel }: ComponentProps<"div"> & { ref: RefObject<HTMLDivElement | null> }) {
  useDialogFocus(ref);
  return <div ref={ref} tabIndex={-1} {...panel} />;
}
