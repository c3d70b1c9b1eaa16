import type { Menu, NativeImage } from "electron";
import { needsReady } from "../readiness.ts";
import { Surface } from "../surface.ts";

/** The menu-bar item: its looks and its menu, as the app last set them. */
export class Tray extends Surface {
  /** For tests: the items in the menu bar now. */
  static readonly shown = new Set<Tray>();
  image: NativeImage | string;
  toolTip = "";
  menu: Menu | null = null;
  private title = "";

  constructor(image: NativeImage | string) {
    needsReady("Tray");
    super("Tray");
    this.image = image;
    Tray.shown.add(this);
  }

  setImage(image: NativeImage | string): void {
    this.image = image;
  }

  setToolTip(text: string): void {
    this.toolTip = text;
  }

  setTitle(text: string): void {
    this.title = text;
  }

  getTitle(): string {
    return this.title;
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
  }

  isDestroyed(): boolean {
    return !Tray.shown.has(this);
  }

  destroy(): void {
    Tray.shown.delete(this);
  }
}
