import { Surface } from "./surface.ts";

/** Messages from pages. */
export const ipcMain = new Surface("ipcMain");
