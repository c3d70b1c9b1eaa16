import { Surface } from "./surface.ts";

type Handler = (...args: readonly unknown[]) => unknown;

/** Messages of pages arrive here as events. Questions have nobody to ask them: the app's bridge has none. */
class IpcMain extends Surface {
  private readonly handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler): void {
    if (this.handlers.has(channel)) throw new Error(`A second handler was given for '${channel}'`);
    this.handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel);
  }
}

export const ipcMain = new IpcMain("ipcMain");
