import type { MenuItem, MenuItemConstructorOptions } from "electron";

export interface MenuEntry
  extends Pick<MenuItemConstructorOptions, "label" | "type" | "click" | "enabled" | "id"> {
  submenu?: Menu;
}

/** A menu is a list here. The windows show none; the tray's is used through the control. */
export class Menu {
  constructor(readonly items: MenuEntry[] = []) {}

  static buildFromTemplate = (template: (MenuItemConstructorOptions | MenuItem)[]): Menu =>
    new Menu(
      template.map(({ submenu, ...item }) => ({
        ...(item as MenuEntry),
        ...(Array.isArray(submenu) && { submenu: Menu.buildFromTemplate(submenu) }),
      })),
    );
  static setApplicationMenu = (): void => {};
}
