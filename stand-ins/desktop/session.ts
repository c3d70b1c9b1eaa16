import type { Session as ElectronSession } from "electron";
import { toBrowser } from "./addresses.ts";
import { complete } from "./complete.ts";
import type { Devtools } from "./devtools.ts";
import type { PermissionQuestion } from "./page-values.ts";
import { Surface } from "./surface.ts";
import { microphone } from "./surfaces/microphone.ts";
import { net } from "./surfaces/system.ts";

type RequestHandler = Parameters<ElectronSession["setPermissionRequestHandler"]>[0];
type CheckHandler = Parameters<ElectronSession["setPermissionCheckHandler"]>[0];
type Permission = Parameters<NonNullable<RequestHandler>>[1];

/** Chromium's names, with what the app is asked for each. */
const permissions = [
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
  private check: CheckHandler = null;
  private pageOrigin = "app://zumo";

  /** Chromium doesn't ask as it goes: the app answers once for each permission, and the answers are set. */
  setPermissionRequestHandler(handler: RequestHandler): void {
    this.request = handler;
    void this.apply();
  }

  setPermissionCheckHandler(handler: CheckHandler): void {
    this.check = handler;
  }

  useBrowser(devtools: Devtools): void {
    this.devtools = devtools;
    void this.apply();
  }

  /** Chromium keeps its answers by origin, and a development server gives the pages another. */
  async useOriginOf(address: string): Promise<void> {
    const { protocol, host } = new URL(address);
    const origin = `${protocol}//${host}`;
    if (!host || origin === this.pageOrigin) return;
    this.pageOrigin = origin;
    await this.apply();
  }

  addWordToSpellCheckerDictionary(word: string): boolean {
    this.learnedWords.push(word);
    return true;
  }

  fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    return net.fetch(input, init);
  }

  /** Whether the app lets its pages reach servers on this machine. */
  reachesThisMachine(): Promise<boolean> {
    return this.asks("loopback-network");
  }

  /**
   * Sets what the page's next call finds. One that records is decided by the app's request handler, then by the Mac;
   * one that only looks by the app's check handler alone. While the Mac still asks the person, the page hears nothing.
   */
  async answer({ kind, mediaTypes }: PermissionQuestion): Promise<{ readonly isSilent: boolean }> {
    const granted =
      kind === "record"
        ? (await this.asks("media", { mediaTypes })) && microphone.access !== "denied"
        : (this.check?.(null, "media", this.pageOrigin, { ...this.byMainFrame(), mediaType: "audio" }) ??
          true);
    for (const type of mediaTypes) await this.set(type === "audio" ? "microphone" : "camera", granted);
    return { isSilent: microphone.access === "not-determined" };
  }

  private async apply(): Promise<void> {
    if (!this.request || !this.devtools) return;
    for (const { name, asked } of permissions) await this.set(name, await this.asks(asked));
  }

  private asks(permission: Permission, details = {}): Promise<boolean> {
    return new Promise((resolve) => {
      if (this.request)
        this.request(null as never, permission, resolve, { ...this.byMainFrame(), ...details });
      else resolve(true);
    });
  }

  private byMainFrame() {
    return { isMainFrame: true, requestingUrl: `${this.pageOrigin}/` };
  }

  private async set(name: string, granted: boolean): Promise<void> {
    const setting = granted ? "granted" : "denied";
    await this.devtools
      ?.send("Browser.setPermission", { permission: { name }, setting, origin: toBrowser(this.pageOrigin) })
      .catch(() => {});
  }
}

const defaultSession = new Session("session");

export const session = complete("session", { defaultSession, fromPartition: () => defaultSession });
