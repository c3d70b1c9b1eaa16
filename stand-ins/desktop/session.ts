import type { Session as ElectronSession } from "electron";
import { toBrowser } from "./addresses.ts";
import { complete } from "./complete.ts";
import type { Devtools } from "./devtools.ts";
import { Surface } from "./surface.ts";
import { net } from "./surfaces/system.ts";

type RequestHandler = Parameters<ElectronSession["setPermissionRequestHandler"]>[0];

const pageOrigin = "app://zumo";

/** Chromium's names, with what the app is asked for each. */
const permissions = [
  { name: "microphone", asked: "media", mediaTypes: ["audio"] },
  { name: "camera", asked: "media", mediaTypes: ["video"] },
  { name: "notifications", asked: "notifications" },
  { name: "clipboard-write", asked: "clipboard-sanitized-write" },
  { name: "clipboard-read", asked: "clipboard-read" },
  { name: "geolocation", asked: "geolocation" },
  { name: "midi", asked: "midi" },
] as const;

class Session extends Surface {
  /** For tests: words the person taught the spell checker. */
  readonly learnedWords: string[] = [];
  private devtools: Devtools | undefined;
  private request: RequestHandler = null;

  /** Chromium doesn't ask as it goes: the app answers once for each permission, and the answers are set. */
  setPermissionRequestHandler(handler: RequestHandler): void {
    this.request = handler;
    void this.apply();
  }

  /** Chromium checks the answers that were set. */
  setPermissionCheckHandler(): void {}

  useBrowser(devtools: Devtools): void {
    this.devtools = devtools;
    void this.apply();
  }

  addWordToSpellCheckerDictionary(word: string): boolean {
    this.learnedWords.push(word);
    return true;
  }

  fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    return net.fetch(input, init);
  }

  private async apply(): Promise<void> {
    const { request, devtools } = this;
    if (!request || !devtools) return;
    for (const { name, asked, ...details } of permissions) {
      const granted = await new Promise<boolean>((resolve) =>
        request(null as never, asked, resolve, {
          isMainFrame: true,
          requestingUrl: `${pageOrigin}/`,
          ...details,
        }),
      );
      await devtools
        .send("Browser.setPermission", {
          permission: { name },
          setting: granted ? "granted" : "denied",
          origin: toBrowser(pageOrigin),
        })
        .catch(() => {});
    }
  }
}

const defaultSession = new Session("session");

export const session = complete("session", { defaultSession, fromPartition: () => defaultSession });
