import { fromBrowser } from "./addresses.ts";
import { preventable } from "./event.ts";
import type { LoadErrorCode } from "./load-error.ts";
import type { Page } from "./page.ts";
import { handlerOf, servedFile } from "./protocol.ts";

/** What a window's page tells of where it goes, and what it may be asked on the way. */
interface Navigated {
  /** The app itself is loading an address: its own loads are never asked about. */
  readonly isLoading: () => boolean;
  readonly starting: (url: string, sameDocument: boolean) => void;
  /** False keeps the page where it is. */
  readonly mayGo: (url: string) => boolean;
  readonly failed: (code: LoadErrorCode, url: string) => void;
  readonly moved: (url: string) => void;
  readonly committed: (url: string) => void;
}

const documents = { urlPattern: "*", resourceType: "Document" } as const;
const thisMachine = ["127.0.0.1", "localhost", "[[]::1]"].map((host) => ({ urlPattern: `http://${host}:*` }));

const requestMs = 15;

/** Turns Chromium's steps of a navigation into the app's events, and holds each load until the app has decided. */
export function watchNavigation({ session, mainFrameId }: Page, to: Navigated): Promise<unknown> {
  /** Where the page's own code asked to go. */
  let requested: string | undefined;

  session.on("Page.frameRequestedNavigation", ({ frameId, url }) => {
    if (frameId !== mainFrameId) return;
    requested = withoutFragment(url);
    // Addresses for other programs never become a load that could be held.
    if (!/^(https?|blob|data|about):/.test(url)) to.mayGo(url);
  });
  session.on("Page.frameStartedNavigating", ({ frameId, url, navigationType }) => {
    if (frameId !== mainFrameId || !/^(http|data)/.test(url)) return;
    to.starting(fromBrowser(url), /samedocument/i.test(navigationType));
  });
  session.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
    if (frameId === mainFrameId) to.moved(fromBrowser(url));
  });
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.id !== mainFrameId) return;
    to.committed(fromBrowser(frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? "")));
  });
  session.on("Fetch.requestPaused", ({ requestId, frameId, request, resourceType }) => {
    const decide = async () => {
      if (resourceType !== "Document")
        return session.send("Fetch.failRequest", { requestId, errorReason: "AccessDenied" });
      if (frameId !== mainFrameId) return session.send("Fetch.continueRequest", { requestId });
      // While the load is held the page answers nothing, so its request can only be waited for.
      if (!to.isLoading() && !requested) await new Promise((resolve) => setTimeout(resolve, requestMs));
      const url = fromBrowser(request.url + (request.urlFragment ?? ""));
      const byPage = !to.isLoading() && requested === withoutFragment(request.url);
      requested = undefined;
      if (byPage && !to.mayGo(url))
        return session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      if (url.startsWith("app:") && !handlerOf(new URL(url)) && !servedFile(new URL(url))) {
        await session.send("Fetch.failRequest", { requestId, errorReason: "Failed" });
        return to.failed("ERR_FILE_NOT_FOUND", url);
      }
      return session.send("Fetch.continueRequest", { requestId });
    };
    decide().catch(() => {});
  });
  return session.send("Fetch.enable", { patterns: [documents] });
}

/** Keeps a page from the servers on this machine, which it may not reach without the app's leave. */
export function refuseThisMachine({ session }: Page): Promise<unknown> {
  return session.send("Fetch.enable", { patterns: [documents, ...thisMachine] });
}

export function navigationEvent(url: string, isSameDocument: boolean, frame: unknown) {
  return preventable({ url, isSameDocument, isMainFrame: true, frame });
}

function withoutFragment(url: string): string {
  return url.split("#")[0]!;
}
