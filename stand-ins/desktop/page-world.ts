/*
 * Runs the preload script beside a page and links both to a server over one WebSocket. Incoming
 * frames carry either channel messages, which go to the listeners registered for that channel, or
 * port traffic, which goes to the local port kept under the frame's id. Calls between the preload
 * and the page's own code travel as window events instead, with functions replaced by numbers. The
 * window's events, title and command keys go out as channel messages too. The preload is called
 * last, because it may expose an API or send at once and needs everything above it in place.
 */
import { decode, encode } from "./codec.ts";
import { frame, frameKind, parseFrame, type ChannelMessage } from "./frames.ts";
import type { PageSettings, Preload } from "./page-scripts.ts";
import { type Answered, otherSide, valuesAcross } from "./page-values.ts";
import { takeWindowHandle } from "./window-handle.ts";

declare const standIn: PageSettings & { readonly preload: Preload };

type Listener = (event: { readonly ports: readonly MessagePort[] }, ...args: readonly unknown[]) => void;

const listeners = new Map<string, readonly Listener[]>();
const ports = new Map<number, MessagePort>();
const unsent: Uint8Array<ArrayBuffer>[] = [];

// A page under the app's content policy may connect to its own host only.
const host = location.hostname.endsWith(".localhost") ? location.host : "bridge.localhost";
const socket = new WebSocket(`ws://${host}${standIn.socket}?${performance.timeOrigin}`);
// Without this, messages would arrive as Blobs, and the `new Uint8Array(event.data)` below would
// make an empty array of each.
socket.binaryType = "arraybuffer";
socket.addEventListener("open", () => {
  // Taking everything out with `splice(0)` keeps the order of sending and leaves the queue empty,
  // so no frame goes out twice.
  for (const bytes of unsent.splice(0)) socket.send(bytes);
});
socket.addEventListener("message", (event: MessageEvent<ArrayBuffer>) => receive(new Uint8Array(event.data)));

function transmit(bytes: Uint8Array<ArrayBuffer>): void {
  if (socket.readyState === WebSocket.OPEN) socket.send(bytes);
  else unsent.push(bytes);
}

function send(channel: string, ...args: readonly unknown[]): void {
  transmit(frame(frameKind.message, 0, encode({ channel, args, ports: [] } satisfies ChannelMessage)));
}

function receive(bytes: Uint8Array): void {
  const { kind, port, body } = parseFrame(bytes);
  switch (kind) {
    case frameKind.port:
      ports.get(port)?.postMessage(decode(body));
      break;
    case frameKind.portClosed:
      ports.get(port)?.close();
      ports.delete(port);
      break;
    case frameKind.message: {
      const message = decode(body) as ChannelMessage;
      // The ports are connected once per message, so all its listeners share one event. Ids 7 and
      // 8 become two page ends, whose partners wait in `ports` under 7 and 8.
      const event = { ports: message.ports.map(connectPort) };
      for (const listener of listeners.get(message.channel) ?? []) listener(event, ...message.args);
    }
  }
}

/** Gives the page a true port and passes on what goes through it. */
function connectPort(id: number): MessagePort {
  const { port1, port2 } = new MessageChannel();
  ports.set(id, port1);
  port1.addEventListener("message", (event) => transmit(frame(frameKind.port, id, encode(event.data))));
  // A close that came from the server has already removed the id in `receive`, so only a close
  // that began on this side is reported.
  port1.addEventListener("close", () => {
    if (ports.delete(id)) transmit(frame(frameKind.portClosed, id));
  });
  // Listeners added with `addEventListener` don't start a port, unlike `onmessage`; without this
  // call nothing would arrive.
  port1.start();
  return port2;
}

const { tell, hear } = otherSide(standIn.secret);
const values = valuesAcross((call) => tell("call-page", call));
// What the called function returns is dropped here: calls across the two sides bring no result
// back.
hear("call-preload", (call) => values.run(call));
hear("open", (url) => send("stand-in:open", url));
hear("ask", (question) => send("stand-in:ask", question));
listeners.set("stand-in:answered", [(_, answer) => tell("answered", answer as Answered)]);

// What a window notices about its page.
window.addEventListener("resize", () => send("stand-in:resize"));
window.addEventListener("focus", () => send("stand-in:focus"));
window.addEventListener("blur", () => send("stand-in:blur"));
window.addEventListener("contextmenu", (event) => {
  // A page that shows its own menu has prevented the default by now, and keeps it.
  if (event.defaultPrevented) return;
  event.preventDefault();
  send("stand-in:context-menu", underPointer(event));
});
if (standIn.platform === "darwin") takeWindowHandle();
if (standIn.platform === "darwin")
  window.addEventListener("keydown", (event) => {
    if (!event.metaKey || event.ctrlKey || event.altKey) return;
    // Command+Shift+z gives "Shift+Z" and Command+c gives "C".
    const key = `${event.shiftKey ? "Shift+" : ""}${event.key.toUpperCase()}`;
    // The menu gets the keys that the page has no use for.
    setTimeout(() => {
      // Looked at in a later task, when every listener for this key press has had its turn, even
      // those added after this one.
      if (!event.defaultPrevented) send("stand-in:command-key", key);
    });
  });
window.addEventListener("DOMContentLoaded", () => {
  let title = "";
  const report = () => {
    if (document.title !== title) send("stand-in:title", (title = document.title));
  };
  new MutationObserver(report).observe(document.head, {
    childList: true,
    subtree: true,
    characterData: true,
  });
  // The observer reports changes only, so a title that is already there needs this first call. An
  // empty one equals the starting value and isn't sent.
  report();
});

function underPointer(event: MouseEvent) {
  // At the window, `event.target` names the host of a shadow tree; the composed path starts at the
  // element inside an open one.
  const target = event.composedPath()[0];
  const element = target instanceof Element ? target : undefined;
  const field = element?.closest<HTMLInputElement | HTMLTextAreaElement>("input,textarea");
  // With "hello world" selected from 6 to 11 this gives "world". Inputs without a text selection,
  // such as checkboxes, have null at both ends and give an empty string.
  const selectionText = field
    ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
    : String(getSelection());
  const isEditable = !!field || (element instanceof HTMLElement && element.isContentEditable);
  return {
    x: event.x,
    y: event.y,
    linkURL: element?.closest("a")?.href ?? "",
    selectionText,
    isEditable,
    misspelledWord: "",
    dictionarySuggestions: [],
    editFlags: {
      canUndo: isEditable,
      canRedo: isEditable,
      canCut: isEditable && !!selectionText,
      canCopy: !!selectionText,
      canPaste: isEditable,
      canDelete: isEditable && !!selectionText,
      canSelectAll: true,
      canEditRichly: isEditable && !field,
    },
  };
}

const ipcRenderer = {
  on(channel: string, listener: Listener) {
    // The list is replaced, not extended, so a listener added while `receive` loops over the old
    // list first hears the next message.
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return ipcRenderer;
  },
  send,
};
const contextBridge = {
  exposeInMainWorld: (name: string, api: unknown) => tell("expose", { name, api: values.describe(api) }),
};

standIn.preload(
  (name: string) => {
    if (name === "electron" || name === "electron/renderer") return { contextBridge, ipcRenderer };
    throw new Error(`module not found: ${name}`);
  },
  { exports: {} },
  {},
  {
    platform: standIn.platform,
    argv: standIn.argv,
    env: {},
    versions: {},
    type: "renderer",
    sandboxed: true,
    contextIsolated: true,
  },
);
