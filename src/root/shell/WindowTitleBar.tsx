import packageInfo from "../../../package.json";

/** In place of the system's frame, which the window does not have. */
export function WindowTitleBar() {
  return (
    <div className="flex h-8 shrink-0 items-center pl-3.75 text-faint text-xs tabular-nums">
      Kestrova v{packageInfo.version}
    </div>
  );
}
