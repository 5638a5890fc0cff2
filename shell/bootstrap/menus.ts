/*
 * Builds the templates of the application menu and the tray menu as plain data, without creating a
 * menu. The first leaves its actions to Electron's roles, the second calls the handlers it is
 * given.
 */
import type { MenuItemConstructorOptions } from "electron";

type MenuRole = NonNullable<MenuItemConstructorOptions["role"]>;

const separator: MenuItemConstructorOptions = { type: "separator" };

/** The standard menus of macOS; the system gives each action its label and keys. */
const nativeMenus: [label: string, items: (MenuRole | "-")[]][] = [
  ["File", ["quit"]],
  ["Edit", ["undo", "redo", "-", "cut", "copy", "paste", "selectAll"]],
  [
    "View",
    [
      "reload",
      "forceReload",
      "toggleDevTools",
      "-",
      "resetZoom",
      "zoomIn",
      "zoomOut",
      "-",
      "togglefullscreen",
    ],
  ],
  ["Window", ["minimize", "close"]],
];

export function buildNativeAppMenu(appName: string): MenuItemConstructorOptions[] {
  // The application's own menu comes first because macOS shows the first one under the
  // application's name. The cast keeps the entry a pair of label and items.
  return [[appName, ["about", "-", "quit"]] as (typeof nativeMenus)[number], ...nativeMenus].map(
    ([label, items]) => ({
      label,
      submenu: items.map((role) => (role === "-" ? separator : { role })),
    }),
  );
}

export interface TrayMenuActions {
  showApp: () => void;
  /** Left out while no batch runs. */
  stopBatch?: () => void;
  quit: () => void;
}

/**
 * Whether "Stop batch" appears is settled at the call, so a batch that starts or ends needs a
 * newly built menu.
 */
export function buildTrayMenu({ showApp, stopBatch, quit }: TrayMenuActions): MenuItemConstructorOptions[] {
  return [
    { label: "Show App", click: showApp },
    ...(stopBatch ? [{ label: "Stop batch", click: stopBatch }] : []),
    separator,
    { label: "Quit", click: quit },
  ];
}
