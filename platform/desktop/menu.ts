import type { Menu as ElectronMenu, MenuItem, MenuItemConstructorOptions } from "electron";

export interface MenuEntry
  extends Pick<MenuItemConstructorOptions, "label" | "type" | "click" | "enabled" | "id"> {
  submenu?: Menu;
}

let applicationMenu: Menu | null = null;

/** A menu is a list here. The windows show none; the tray's is used through the control. */
export class Menu implements Partial<Pick<ElectronMenu, "closePopup" | "popup">> {
  constructor(readonly items: MenuEntry[] = []) {}

  static buildFromTemplate = (template: (MenuItemConstructorOptions | MenuItem)[]): Menu =>
    new Menu(
      template.map(({ submenu, ...item }) => ({
        ...(item as MenuEntry),
        ...(Array.isArray(submenu) && { submenu: Menu.buildFromTemplate(submenu) }),
      })),
    );
  static setApplicationMenu = (menu: Menu | null): void => {
    applicationMenu = menu;
  };
  static getApplicationMenu = () => applicationMenu;

  popup(): void {}
  closePopup(): void {}
}
