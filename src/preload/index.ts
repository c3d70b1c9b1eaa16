// The bridge: runs in every app window before the page's own code, and gives the page one object.
import { hookupIpc } from "@sentry/electron/preload-namespaced";
import { contextBridge, ipcRenderer } from "electron";
import {
  channels,
  type OpenedLink,
  packagedOrigin,
  pageMessages,
  type UnsentReply,
  windowArguments,
  type ZumoDesktop,
} from "~/packages/agreed/page-messages.ts";

const origin = argument(windowArguments.origin) ?? packagedOrigin;
const api = argument(windowArguments.api);
const scheme = argument(windowArguments.scheme);
const crashReports = process.argv.includes(windowArguments.crashReports);
// Crash reports of pages travel through the main process, which scrubs them.
if (crashReports) hookupIpc();

takeRouteAsPath();
// Opened from the root, a route changes only the fragment and loads nothing anew. This comes before the router hears of it.
addEventListener("popstate", takeRouteAsPath);

let runCommand: ((command: string) => void) | undefined;

ipcRenderer.on(channels.enginePort, (event) =>
  window.postMessage({ type: pageMessages.port }, origin, [...event.ports]),
);
ipcRenderer.on(channels.engineRestarted, () => window.postMessage({ type: pageMessages.restarted }, origin));
ipcRenderer.on(channels.woke, () => window.postMessage({ type: pageMessages.woke }, origin));
ipcRenderer.on(channels.openLink, (_, opened: OpenedLink) =>
  window.postMessage({ type: pageMessages.open, ...opened }, origin),
);
ipcRenderer.on(channels.unsentReply, (_, unsent: UnsentReply) =>
  window.postMessage({ type: pageMessages.unsentReply, ...unsent }, origin),
);
ipcRenderer.on(channels.runCommand, (_, { id }: { readonly id: string }) => {
  try {
    runCommand?.(id);
  } catch {
    // The page's own fault, and already in its console.
  }
});

const desktop: ZumoDesktop = {
  platform: process.platform,
  ...(api && { api }),
  ...(scheme && { scheme }),
  crashReports,
  connectEngine: () => ipcRenderer.send(channels.connectEngine),
  answerMenu(run) {
    runCommand = run;
    ipcRenderer.send(channels.menuReady);
  },
  showingChat: (session) => ipcRenderer.send(channels.showingChat, session),
};
contextBridge.exposeInMainWorld("zumoDesktop", desktop);

if (!markDesktop()) {
  const observer = new MutationObserver(() => markDesktop() && observer.disconnect());
  observer.observe(document, { childList: true });
}

/** The packaged pages live in one file, so a route arrives as a fragment; the page's router expects a path. */
function takeRouteAsPath(): void {
  // One that began with two slashes would name another host.
  if (location.pathname === "/" && location.hash.startsWith("#/"))
    history.replaceState(null, "", location.hash.replace(/^#[/\\]+/, "/"));
}

/** The styles of the desktop app hang on this attribute. */
function markDesktop(): boolean {
  // Before the document's first element is parsed there is none, whatever the types say.
  const root = document.documentElement as HTMLElement | null;
  if (root) root.dataset["desktop"] = process.platform;
  return root !== null;
}

function argument(name: string): string | undefined {
  return process.argv.find((value) => value.startsWith(`${name}=`))?.slice(name.length + 1);
}
