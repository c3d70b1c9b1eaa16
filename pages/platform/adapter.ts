import { pageMessages } from "~/packages/agreed/page-messages.ts";
import type { PageMessage } from "~/packages/agreed/port-messages.ts";

// The page's only door to the main process and the engine.

type OpenLinkListener = (link: string, outside: boolean) => void;
type UnsentReplyListener = (link: string, reply: string) => void;

const wakeListeners = new Set<() => void>();
const openLinkListeners = new Set<OpenLinkListener>();
const unsentReplyListeners = new Set<UnsentReplyListener>();
let deliverPort: ((port: MessagePort) => void) | undefined;
let port: MessagePort | undefined;
let chatOnScreen = "";

/** Fetches a port to the engine. Ask again only once the last one has arrived. */
export function requestEnginePort(): Promise<MessagePort> {
  const { zumoDesktop } = window;
  if (!zumoDesktop) return Promise.reject(new Error("This page runs outside the app."));
  return new Promise((resolve) => {
    deliverPort = resolve;
    zumoDesktop.connectEngine();
  });
}

/** Runs the listener when the Mac wakes, and when the page's media token has grown old. */
export function onEngineWake(listener: () => void): () => void {
  wakeListeners.add(listener);
  return () => wakeListeners.delete(listener);
}

export function runWakeListeners(): void {
  for (const listener of wakeListeners) listener();
}

/** `outside` tells that the operating system handed the link in. */
export function onOpenLink(listener: OpenLinkListener): () => void {
  openLinkListeners.add(listener);
  return () => openLinkListeners.delete(listener);
}

/** Hears what the person wrote on a notification, to the chat or question of the link, and didn't arrive. */
export function onUnsentReply(listener: UnsentReplyListener): () => void {
  unsentReplyListeners.add(listener);
  return () => unsentReplyListeners.delete(listener);
}

/** From now on this page runs the commands of the application menu. */
export function registerMenuRunner(run: (command: string) => void): void {
  window.zumoDesktop?.answerMenu(run);
}

/** Tells which chat is on screen, so that no banner comes for it; empty for none. */
export function setShowingChat(session: string): void {
  chatOnScreen = session;
  window.zumoDesktop?.showingChat(session);
}

export function currentShowingChat(): string {
  return chatOnScreen;
}

function handleEngineMessage(event: MessageEvent<unknown>): void {
  if (event.origin !== location.origin || event.source !== window) return;
  const message = event.data as Readonly<Record<string, unknown>> | null;
  switch (message?.["type"]) {
    case pageMessages.port:
      receivePort(event.ports[0]);
      return;
    case pageMessages.restarted:
      // The port's other end is gone with the old engine, which the browser may never notice.
      port?.dispatchEvent(new Event("close"));
      port?.close();
      port = undefined;
      return;
    case pageMessages.woke:
      port?.postMessage({ type: "reconnect" } satisfies PageMessage);
      runWakeListeners();
      return;
    case pageMessages.open: {
      const { link, outside } = message;
      if (typeof link !== "string" || typeof outside !== "boolean") return;
      for (const listener of openLinkListeners) listener(link, outside);
      return;
    }
    case pageMessages.unsentReply: {
      const { link, reply } = message;
      if (typeof link !== "string" || typeof reply !== "string") return;
      for (const listener of unsentReplyListeners) listener(link, reply);
      return;
    }
    default:
  }
}

function receivePort(received: MessagePort | undefined): void {
  if (!received) return;
  if (!deliverPort) {
    received.close();
    return;
  }
  port = received;
  deliverPort(port);
  deliverPort = undefined;
}

if (typeof window !== "undefined") {
  window.addEventListener("message", handleEngineMessage);
  if (window.zumoDesktop?.crashReports) {
    void import("@sentry/electron/renderer").then(({ init }) => init({ maxBreadcrumbs: 0 }));
  }
}
