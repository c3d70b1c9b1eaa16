import type { Shell } from "electron";
import { complete } from "../complete.ts";

const opened: string[] = [];

/** What would leave the app is noted instead. */
export const shell = complete("shell", {
  /** For tests: addresses and paths handed to the system. */
  opened,
  openExternal: async (url) => {
    opened.push(url);
  },
  openPath: async (path) => {
    opened.push(path);
    return "";
  },
  showItemInFolder(path) {
    opened.push(path);
  },
  beep() {},
} satisfies Partial<Shell> & { opened: string[] });
