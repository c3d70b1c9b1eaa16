/*
 * Plays the app's menus without drawing them, so that tests can choose items as a person would. A
 * template becomes a tree: Menu makes a MenuItem of each entry, and an item with a submenu holds a
 * further Menu. An item is chosen by its click, or by press, which looks up the key in the tree
 * and passes on the focused window. It then runs its own handler, or else its role on the window
 * it was told. The application menu and the context menu last opened are static, so the whole
 * process shares them.
 */
import { EventEmitter } from "node:events";
import type {
  KeyboardEvent,
  Menu as ElectronMenu,
  MenuItem as ElectronItem,
  MenuItemConstructorOptions,
  PopupOptions,
} from "electron";
import { preventable } from "../event.ts";
import { focusedWindow, type ShownWindow } from "./focus.ts";

type Role = NonNullable<MenuItemConstructorOptions["role"]>;
type ItemMembers = "id" | "label" | "type" | "enabled" | "visible" | "checked" | "click" | "role";

/** Standard submenus, by role, as lists of roles. */
const submenus: Partial<Record<Role, readonly (Role | "separator")[]>> = {
  appMenu: [
    "about",
    "separator",
    "services",
    "separator",
    "hide",
    "hideOthers",
    "unhide",
    "separator",
    "quit",
  ],
  fileMenu: [process.platform === "darwin" ? "close" : "quit"],
  editMenu: ["undo", "redo", "separator", "cut", "copy", "paste", "delete", "selectAll"],
  viewMenu: ["reload", "toggleDevTools", "separator", "resetZoom", "zoomIn", "zoomOut", "togglefullscreen"],
  windowMenu: ["minimize", "zoom", "close"],
  help: [],
  services: [],
};

const labels: Partial<Record<Role, string>> = {
  fileMenu: "File",
  editMenu: "Edit",
  viewMenu: "View",
  windowMenu: "Window",
  selectAll: "Select All",
  hideOthers: "Hide Others",
  unhide: "Show All",
  resetZoom: "Actual Size",
  zoomIn: "Zoom In",
  zoomOut: "Zoom Out",
  togglefullscreen: "Toggle Full Screen",
  toggleDevTools: "Toggle Developer Tools",
  front: "Bring All to Front",
};

/** The keys of standard items on a Mac, next to Command. */
const commandKeys: Partial<Record<Role, string>> = {
  undo: "Z",
  redo: "Shift+Z",
  cut: "X",
  copy: "C",
  paste: "V",
  selectAll: "A",
  minimize: "M",
  close: "W",
  quit: "Q",
};

/** Tests choose items without holding a key. */
const keyboardEvent = { ...preventable(), shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };

/** A menu item that tests click. */
export class MenuItem implements Pick<ElectronItem, ItemMembers> {
  readonly id: string;
  label: string;
  readonly type: ElectronItem["type"];
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  readonly role?: ElectronItem["role"];
  readonly accelerator?: MenuItemConstructorOptions["accelerator"];
  readonly submenu?: Menu;
  /** Quits the app; set once by the app itself. */
  static quit: () => void = () => {};
  private readonly chosen: MenuItemConstructorOptions["click"];

  constructor(options: MenuItemConstructorOptions) {
    // A role such as editMenu brings its standard submenu unless the options name one; copy has
    // none and stays a plain item. An empty list, as for help, still counts as a submenu.
    const { role, submenu = role && submenus[role]?.map(standardItem) } = options;
    this.id = options.id ?? "";
    this.label = options.label ?? (role ? labelOf(role) : "");
    this.type = options.type ?? (submenu ? "submenu" : "normal");
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    this.chosen = options.click;
    if (role) this.role = role as NonNullable<ElectronItem["role"]>;
    if (options.accelerator) this.accelerator = options.accelerator;
    // An array is a template still to be built; anything else is taken for a finished Menu.
    if (submenu)
      this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as unknown as Menu);
  }

  /**
   * The key next to Command, in the form that press takes: “CommandOrControl+Shift+Z” gives
   * “Shift+Z”. An accelerator of the item's own goes before the standard key of its role.
   */
  get commandKey(): string | undefined {
    return (
      this.accelerator?.replace("CommandOrControl+", "") ?? (this.role && commandKeys[this.role as Role])
    );
  }

  /** What choosing the item does; a disabled or hidden one can't be chosen. It knows no window but the one it is told. */
  readonly click = (event: KeyboardEvent = keyboardEvent, window?: ShownWindow): void => {
    if (!this.enabled || !this.visible) return;
    // Switched before the handler runs, so that the handler sees the new state.
    if (this.type === "checkbox") this.checked = !this.checked;
    // An item with both a handler and a role runs the handler alone.
    if (this.chosen) this.chosen(this as unknown as ElectronItem, window as never, event);
    else if (this.role) runRole(this.role, window);
  };
}

export class Menu extends EventEmitter implements Pick<ElectronMenu, "popup" | "closePopup" | "insert"> {
  readonly items: MenuItem[] = [];
  /** For tests: the context menu last opened. */
  static opened: Menu | undefined;
  private static application: Menu | null = null;

  static buildFromTemplate(template: readonly (MenuItemConstructorOptions | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item));
    return menu;
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.application;
  }

  append(item: MenuItem): void {
    this.items.push(item);
  }

  insert(position: number, item: unknown): void {
    this.items.splice(position, 0, item as MenuItem);
  }

  /**
   * Searches depth first, an item before its submenu, so the first in menu order wins where ids
   * repeat. Items made without an id hold an empty one.
   */
  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id);
      if (found) return found;
    }
    return null;
  }

  /** Chooses the item whose key was pressed together with Command, such as "Shift+Z". */
  press(key: string): void {
    this.itemWith(key)?.click(keyboardEvent, focusedWindow() ?? undefined);
  }

  /** Stays open, for tests to choose from, until closed or replaced. */
  popup(_options?: PopupOptions): void {
    Menu.opened = this;
    this.emit("menu-will-show", preventable());
  }

  closePopup(): void {
    this.emit("menu-will-close", preventable());
  }

  /**
   * Where an item has a submenu, only the submenu is searched, not the item's own key. The first
   * match ends the search even if it is disabled, and then press does nothing.
   */
  private itemWith(key: string): MenuItem | undefined {
    for (const item of this.items) {
      const found = item.submenu ? item.submenu.itemWith(key) : item.commandKey === key ? item : undefined;
      if (found) return found;
    }
    return undefined;
  }
}

function standardItem(role: Role | "separator"): MenuItemConstructorOptions {
  return role === "separator" ? { type: "separator" } : { role };
}

/**
 * Falls back to the role with a capital first letter: undo gives “Undo”, while selectAll needs its
 * entry in labels to read “Select All”.
 */
function labelOf(role: Role): string {
  return labels[role] ?? role.charAt(0).toUpperCase() + role.slice(1);
}

/**
 * Quitting needs no window; the other roles do nothing without one. A role that has no case here,
 * such as copy, goes to the window's page as a command of the same name.
 */
function runRole(role: string, window: ShownWindow | undefined): void {
  switch (role) {
    case "quit":
      return MenuItem.quit();
    case "close":
      return window?.close();
    case "minimize":
      return window?.minimize();
    case "togglefullscreen":
      return window?.setFullScreen(!window.isFullScreen());
    default:
      return window?.runCommand(role);
  }
}
