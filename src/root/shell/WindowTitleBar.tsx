import { Copy, Minus, Square, X } from "lucide-react";
import { useEffect, useLayoutEffect, useState } from "react";
import { createPortal } from "react-dom";
import { classNames, LAYER } from "#kit";
import packageInfo from "../../../package.json";
import { outside } from "../outside";

const WINDOW_BUTTON_CLASS =
  "grid h-full w-11 place-items-center text-muted outline-offset-[-2px] [-webkit-app-region:no-drag] [&>svg]:size-4";

/** On macOS the system lays its three buttons over the page, and leaves it to us where the window can be taken hold of. */
const hasSystemButtons = () => /macintosh/i.test(navigator.userAgent);

/** Stands beside the page, which may be blocked: the window itself can always be moved and closed. */
export function WindowTitleBar() {
  // Said outright: a style that looked for the bar would look again with every element that is added anywhere.
  useLayoutEffect(() => {
    const root = document.documentElement;
    root.toggleAttribute("data-title-bar", Boolean(outside.bridge.windowMinimize));
    return () => root.removeAttribute("data-title-bar");
  }, []);
  if (!outside.bridge.windowMinimize) return null;
  return (
    <>
      <div className="h-(--title-bar) shrink-0" />
      {createPortal(
        <header
          className={classNames(
            "fixed inset-x-0 top-0 flex h-(--title-bar) select-none items-center pl-3.75 [-webkit-app-region:drag]",
            LAYER.notice,
          )}
        >
          {!hasSystemButtons() && <TitleBar />}
        </header>,
        document.body,
      )}
    </>
  );
}

function TitleBar() {
  const { bridge } = outside;
  const isMaximized = useMaximized();
  const buttons = [
    { label: "Minimize window", tooltip: "Minimize", icon: <Minus />, press: bridge.windowMinimize },
    isMaximized
      ? {
          label: "Restore window",
          tooltip: "Restore",
          icon: <Copy className="-scale-x-100" />,
          press: bridge.windowToggleMaximize,
        }
      : {
          label: "Maximize window",
          tooltip: "Maximize",
          icon: <Square />,
          press: bridge.windowToggleMaximize,
        },
    { label: "Close window", tooltip: "Close", icon: <X />, press: bridge.windowClose },
  ];
  return (
    <>
      <span className="text-faint text-xs tabular-nums">Kestrova v{packageInfo.version}</span>
      <div className="ml-auto flex h-full">
        {buttons.map(({ label, tooltip, icon, press }) => (
          <button
            key={label}
            type="button"
            aria-label={label}
            data-tooltip={tooltip}
            onClick={() => void press?.()}
            className={classNames(
              WINDOW_BUTTON_CLASS,
              tooltip === "Close" ? "hover:bg-danger hover:text-panel" : "hover:bg-hover hover:text-text",
            )}
          >
            {icon}
          </button>
        ))}
      </div>
    </>
  );
}

/** The system maximizes the window too, by a double click on the bar for one. */
function useMaximized(): boolean {
  const [isMaximized, setMaximized] = useState(false);
  useEffect(() => {
    const { windowIsMaximized, onWindowMaximizedChanged } = outside.bridge;
    let isShown = true;
    void windowIsMaximized?.().then((answer) => isShown && setMaximized(Boolean(answer)));
    const end = onWindowMaximizedChanged?.(setMaximized);
    return () => {
      isShown = false;
      end?.();
    };
  }, []);
  return isMaximized;
}
