import { app, dialog, type Session, shell, systemPreferences, type WebContents } from "electron";
import type { Log } from "~/src/shared/log.ts";
import { isOnThisMachine } from "~/src/shared/this-machine.ts";
import { destinationOf, opensOutside, ours, permitted, routeAddress } from "./page-address.ts";

const fileNotFound = -6;
/** A page that dies as it loads must not be loaded without end. */
const reviveEveryMs = 60_000;

/** Hands web and mail addresses to the operating system and drops every other. */
export function openExternal(address: string, api: string): void {
  if (opensOutside(address, api)) void shell.openExternal(address).catch(() => {});
}

/** What every page of the app may do, whichever window it lives in. */
export function ruleWebContents(rules: {
  readonly log: Log;
  readonly origin: string;
  /** The origin of the service. */
  readonly api: string;
  /** A page wants to keep its document for unsaved changes: whether it has to go nonetheless. */
  readonly overrules?: () => boolean;
  /** The main frame is on its way to another document. */
  readonly leaving?: (contents: WebContents) => void;
  /** It was kept where it is. */
  readonly stays?: (contents: WebContents) => void;
  /** It shows another document. */
  readonly left?: (contents: WebContents) => void;
}): void {
  const { log, origin, api } = rules;
  app.on("web-contents-created", (_, contents) => {
    contents.setWebRTCIPHandlingPolicy("disable_non_proxied_udp");
    contents.setWindowOpenHandler(({ url }) => {
      openExternal(url, api);
      return { action: "deny" };
    });
    contents.on("will-attach-webview", (event) => event.preventDefault());
    contents.on("did-start-navigation", (details) => {
      if (details.isMainFrame && !details.isSameDocument) rules.leaving?.(contents);
    });
    contents.on("will-navigate", (event) => {
      const destination = destinationOf(event.url, origin);
      if (destination === "allowed") return;
      event.preventDefault();
      rules.stays?.(contents);
      if (destination === "outside") openExternal(event.url, api);
      else if (destination === "app route") openRoute(contents, event.url, origin);
    });
    contents.on("did-fail-load", (_event, code, _text, address, isMainFrame) => {
      if (code !== fileNotFound || !isMainFrame || !ours(address, origin)) return;
      if (new URL(address).pathname !== "/") openRoute(contents, address, origin);
    });
    contents.on("did-navigate", () => {
      rules.left?.(contents);
      // Pages keep a history of their own; the framework's would lead out of the document.
      contents.navigationHistory.clear();
    });
    contents.on("will-prevent-unload", (event) => {
      if (rules.overrules?.()) event.preventDefault();
      else rules.stays?.(contents);
    });
    let revivedAt = Number.NEGATIVE_INFINITY;
    contents.on("render-process-gone", (_event, details) => {
      if (details.reason === "clean-exit") return;
      void log("renderer:gone", { reason: details.reason, exitCode: details.exitCode });
      const revive = (): void => {
        if (contents.isDestroyed() || !contents.isCrashed()) return;
        revivedAt = performance.now();
        contents.reload();
      };
      setTimeout(revive, Math.max(0, revivedAt + reviveEveryMs - performance.now()));
    });
  });
}

/** Decides what pages may use of the machine, both when they ask for it and when they look whether they may. */
export function rulePermissions(
  session: Session,
  origin: string,
  servers: { readonly api: string; readonly bytes: string },
): void {
  const isServedHere = isOnThisMachine(servers.api) || isOnThisMachine(servers.bytes);
  session.setPermissionRequestHandler((_contents, permission, answer, details) => {
    const may = permitted(permission, ours(details.requestingUrl, origin), details, isServedHere);
    // What records before the person has answered the Mac's own question records silence.
    if (may && permission === "media" && isMac) void macAllowsMicrophone().then(answer);
    else answer(may);
  });
  session.setPermissionCheckHandler(
    (_contents, permission, requestingOrigin, details) =>
      permitted(permission, ours(requestingOrigin, origin), details, isServedHere) &&
      !(permission === "media" && isMac && macRefusesMicrophone()),
  );
}

const isMac = process.platform === "darwin";

function macAllowsMicrophone(): Promise<boolean> {
  return systemPreferences.askForMediaAccess("microphone").catch(() => false);
}

function macRefusesMicrophone(): boolean {
  return ["denied", "restricted"].includes(systemPreferences.getMediaAccessStatus("microphone"));
}

function openRoute(contents: WebContents, address: string, origin: string): void {
  void contents.loadURL(routeAddress(address, origin)).catch(() => {});
}

/** Asks the person about unsaved changes, as any browser does. The framework waits for the answer. */
export function askToLeave(): boolean {
  const answer = dialog.showMessageBoxSync({
    type: "question",
    message: "Leave without saving?",
    detail: "Changes you made may not be saved.",
    buttons: ["Leave", "Stay"],
    defaultId: 1,
    cancelId: 1,
  });
  return answer === 0;
}
