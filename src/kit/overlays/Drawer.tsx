import { X } from "lucide-react";
import { type ReactNode, useId, useRef } from "react";
import { createPortal } from "react-dom";
import { IconButton } from "../actions/Button";
import { classNames } from "../classNames";
import { LAYER, useLayer } from "./layers";
import { useDialogFocus, useScrollLock } from "./useDialogBehavior";

export interface DrawerProps {
  open: boolean;
  title: string;
  subtitle?: ReactNode;
  children: ReactNode;
  /** Stays at the foot while the content scrolls. */
  footer?: ReactNode;
  side?: "left" | "right";
  onClose: () => void;
  className?: string;
}

/** A panel along the window's edge, for what accompanies the view behind it. */
export function Drawer(props: DrawerProps) {
  return props.open ? createPortal(<OpenDrawer {...props} />, document.body) : null;
}

function OpenDrawer({
  title,
  subtitle,
  children,
  footer,
  side = "right",
  onClose,
  className = "w-110",
}: DrawerProps) {
  const titleId = useId();
  const panel = useRef<HTMLElement>(null);
  const isTopLayer = useLayer(true, onClose);
  useDialogFocus(panel);
  useScrollLock();

  return (
    // The keyboard's way out is Escape, which closes the top layer.
    <div
      className={classNames("fixed inset-0 flex overflow-hidden bg-scrim", LAYER.dialog)}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget && isTopLayer()) onClose();
      }}
    >
      <aside
        ref={panel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        className={classNames(
          "flex h-full max-w-full flex-col bg-panel shadow-float outline-none",
          side === "right" ? "ml-auto animate-enter-right" : "animate-enter-left",
          className,
        )}
      >
        <header className="flex items-start gap-3 px-6 pt-5 pb-4">
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="truncate font-semibold font-title text-[18px] leading-tight">
              {title}
            </h2>
            {subtitle && <p className="mt-1 text-faint text-xs">{subtitle}</p>}
          </div>
          <IconButton label="Close" icon={<X />} size="s" onClick={onClose} className="-mt-1 -mr-2" />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-6 pb-6">{children}</div>
        {footer && (
          <footer className="flex justify-end gap-2 border-line border-t px-6 py-4">{footer}</footer>
        )}
      </aside>
    </div>
  );
}
