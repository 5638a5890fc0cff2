import { type ReactNode, useId } from "react";
import { classNames } from "../classNames";
import { ModalFooter, ModalHeader, ModalLayer } from "./ModalLayer";

interface DrawerProps {
  open: boolean;
  title: string;
  /** Read out in place of the title. */
  label?: string;
  subtitle?: ReactNode;
  children: ReactNode;
  /** Stays at the foot while the content scrolls. */
  footer?: ReactNode;
  side?: "left" | "right";
  onClose: () => void;
  className?: string;
}

/** A panel along the window's edge, for what accompanies the view behind it. */
export function Drawer({
  open,
  title,
  label,
  subtitle,
  children,
  footer,
  side = "right",
  onClose,
  className = "w-110",
}: DrawerProps) {
  const titleId = useId();
  if (!open) return null;
  return (
    <ModalLayer
      onClose={onClose}
      labelledBy={titleId}
      label={label}
      backdropClass="flex overflow-hidden"
      panelClass={classNames(
        "flex h-full flex-col",
        side === "right" ? "ml-auto animate-enter-right" : "animate-enter-left",
        className,
      )}
    >
      <ModalHeader titleId={titleId} title={title} onClose={onClose}>
        {subtitle}
      </ModalHeader>
      {/* What gets the focus comes out from under tabs that stay at the top. */}
      <div className="min-h-0 flex-1 scroll-pt-15 overflow-y-auto pr-3.5 pb-6 pl-6 [scrollbar-gutter:stable]">
        {children}
      </div>
      {footer && <ModalFooter>{footer}</ModalFooter>}
    </ModalLayer>
  );
}
