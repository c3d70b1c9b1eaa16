// Small parts of the system that the app only asks or tells something.
import { readFile } from "node:fs/promises";
import { request as requestPlainly, type RequestOptions } from "node:http";
import { request as requestSecurely } from "node:https";
import { fileURLToPath } from "node:url";
import { complete } from "../complete.ts";
import { Surface } from "../surface.ts";
import { microphone } from "./microphone.ts";

export const systemPreferences = complete("systemPreferences", {
  getMediaAccessStatus: () => microphone.access,
  askForMediaAccess: () => microphone.ask(),
  /** For tests. */
  microphone,
  getUserDefault: () => undefined,
});

export const crashReporter = complete("crashReporter", {
  start() {},
  addExtraParameter() {},
  removeExtraParameter() {},
});

export const net = complete("net", {
  isOnline: () => true,
  request: (options: RequestOptions) =>
    (options.protocol === "https:" ? requestSecurely : requestPlainly)(options),
  fetch: async (input: string | Request, init?: RequestInit) => {
    const url = typeof input === "string" ? input : input.url;
    return url.startsWith("file:") ? new Response(await readFile(fileURLToPath(url))) : fetch(input, init);
  },
});

/** The app updates itself; the framework's own updater does nothing here. */
export const autoUpdater = new Surface("autoUpdater");
