import { type ComponentProps, useRef } from "react";
import { classNames } from "../classNames";
import { usePanelFocus } from "./useDialogBehavior";

/** A panel beside what it belongs to. Whoever opens it by keyboard goes on in it, and comes back to its button. */
export function SidePanel({ className, ...aside }: ComponentProps<"aside"> & { "aria-label": string }) {
  const panel = useRef<HTMLElement>(null);
  usePanelFocus(panel);
  return <aside {...aside} ref={panel} tabIndex={-1} className={classNames("outline-none", className)} />;
}
