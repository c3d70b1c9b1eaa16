import type { Dock as ElectronDock } from "electron";
import { complete } from "../complete.ts";

let visible = true;
let badge = "";
let icon: unknown;

/** The Dock icon as the app left it. */
export const dock = complete("app.dock", {
  show: async () => {
    visible = true;
  },
  hide() {
    visible = false;
  },
  isVisible: () => visible,
  setBadge(text) {
    badge = text;
  },
  getBadge: () => badge,
  setIcon(image) {
    icon = image;
  },
  /** For tests: the image last set. */
  icon: () => icon,
} satisfies Partial<ElectronDock> & { icon: () => unknown });
