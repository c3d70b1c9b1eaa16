import type { Shell } from "electron";
import { complete } from "../complete.ts";
import { tellInTerminal } from "./terminal.ts";

const opened: string[] = [];

function open(address: string): void {
  opened.push(address);
  tellInTerminal(`Opened outside the app: ${address}`);
}

/** What would leave the app is noted instead. */
export const shell = complete("shell", {
  /** For tests: addresses and paths handed to the system. */
  opened,
  openExternal: async (url) => open(url),
} satisfies Partial<Shell> & { opened: string[] });
