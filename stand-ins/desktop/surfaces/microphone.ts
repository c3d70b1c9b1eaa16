import type { SystemPreferences } from "electron";

/** What macOS lets the app hear. Tests set the access, and answer the question that an undecided one raises. */
export const microphone = {
  access: "granted" as ReturnType<SystemPreferences["getMediaAccessStatus"]>,
  waiting: [] as ((allowed: boolean) => void)[],

  ask(): Promise<boolean> {
    if (microphone.access !== "not-determined") return Promise.resolve(microphone.access === "granted");
    return new Promise((resolve) => microphone.waiting.push(resolve));
  },
  answer(allowed: boolean): void {
    microphone.access = allowed ? "granted" : "denied";
    for (const resolve of microphone.waiting.splice(0)) resolve(allowed);
  },
};
