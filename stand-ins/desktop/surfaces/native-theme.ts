/*
 * Decides whether the app looks dark: a themeSource of light or dark wins, and “system” follows
 * what setSystemDark last said. Both setters emit “updated”, even if the outcome stays the same.
 */
import type { NativeTheme } from "electron";
import { Surface } from "../surface.ts";

class Theme extends Surface implements Pick<NativeTheme, "themeSource" | "shouldUseDarkColors"> {
  private source: NativeTheme["themeSource"] = "system";
  private systemIsDark = false;

  get shouldUseDarkColors(): boolean {
    return this.source === "system" ? this.systemIsDark : this.source === "dark";
  }

  get themeSource(): NativeTheme["themeSource"] {
    return this.source;
  }

  set themeSource(source: NativeTheme["themeSource"]) {
    this.source = source;
    this.emit("updated");
  }

  /** For tests: the person switches the system between light and dark. */
  setSystemDark(dark: boolean): void {
    this.systemIsDark = dark;
    this.emit("updated");
  }
}

export const nativeTheme = new Theme("nativeTheme");
