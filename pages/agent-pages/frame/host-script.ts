import { frameRights, unsafeFrameElements } from "~/packages/agreed/frame-policy.ts";
import { isRecord } from "~/pages/base/records.ts";
import { callRules } from "../protocol/call-rules.ts";
import type { FrameHandOff } from "../protocol/messages.ts";
import { validateFrameMessage } from "../protocol/validate-message.ts";
import { createPacer } from "./pacer.ts";
import { spendPress } from "./spend-press.ts";

// The document between the app and a page of the agent's: it keeps the page in a second sandbox, carries what the two
// say to each other, and tells the app what no page may be asked: whether the person pressed something in it, and
// whether it has left.

function start(event: MessageEvent<unknown>): void {
  const [app] = event.ports;
  if (event.source !== parent || !isRecord(event.data) || event.data["type"] !== "zumo/port" || !app) return;
  removeEventListener("message", start);
  showPage(event.data as unknown as FrameHandOff, app);
}

addEventListener("message", start);

function showPage({ doc, title, theme }: FrameHandOff, app: MessagePort): void {
  const frame = document.createElement("iframe");
  for (const [name, value] of Object.entries(frameRights)) frame.setAttribute(name, value);
  frame.title = title;
  frame.style.colorScheme = theme;
  frame.srcdoc = cleanDocument(doc);

  let page: MessagePort | undefined;
  const tellApp = (method: string, params = {}): void => app.postMessage({ jsonrpc: "2.0", method, params });
  const passOn = (data: unknown): number => {
    // Checked in this process already. The app checks again, but reading something huge there would freeze it.
    const message = validateFrameMessage(data);
    if (message.kind === "refusal") {
      tellApp("frame/refused", message);
      return 0;
    }
    if (message.kind === "call" && callRules[message.call.method].needsPress && spendPress())
      tellApp("frame/pressed");
    const text = JSON.stringify(data);
    app.postMessage(JSON.parse(text));
    return text.length;
  };
  const passInTurn = createPacer(passOn);
  const relay = ({ data }: MessageEvent<unknown>): void => {
    const { method, params, result } = isRecord(data) ? data : {};
    if (method === "host/state" && isRecord(params) && typeof params["theme"] === "string") {
      document.documentElement.style.colorScheme = params["theme"];
      frame.style.colorScheme = params["theme"];
    }
    const bytes = isRecord(result) ? result["bytes"] : undefined;
    page?.postMessage(data, bytes instanceof ArrayBuffer ? [bytes] : []);
  };
  frame.addEventListener("load", () => {
    if (page) {
      // The page left for another address. The app closes its port: closed here, the message below could get lost.
      frame.remove();
      page.close();
      app.removeEventListener("message", relay);
      tellApp("frame/navigated");
      return;
    }
    const channel = new MessageChannel();
    page = channel.port1;
    page.addEventListener("message", ({ data }: MessageEvent<unknown>) => passInTurn(data));
    page.start();
    app.addEventListener("message", relay);
    app.start();
    frame.contentWindow?.postMessage({ type: "zumo/port" }, "*", [channel.port2]);
  });
  document.body.append(frame);
}

/**
 * The document without what a page may not have, before anything of it runs. Markup can mean something else once it was
 * read and written, so it is read again until nothing more had to change.
 */
function cleanDocument(text: string): string {
  let clean = text;
  for (let attempt = 0; attempt < 8; attempt++) {
    const parsed = new DOMParser().parseFromString(clean, "text/html");
    if (!changeUnsafe(parsed)) return clean;
    clean = `<!doctype html>${parsed.documentElement.outerHTML}`;
  }
  return "";
}

/** Without scripts, as the text is read here, a frameset could hide all that follows it. */
const unsafe = `${unsafeFrameElements},frameset`;

/** Tells whether there was anything to change. */
function changeUnsafe(root: Document | DocumentFragment): boolean {
  const found = [...root.querySelectorAll(unsafe)];
  for (const element of found) element.remove();
  const templates = [...root.querySelectorAll("template")];
  // The guard against links that lead away can't see into closed shadow roots.
  const closed = templates.filter(
    (template) => template.getAttribute("shadowrootmode")?.toLowerCase() === "closed",
  );
  for (const template of closed) template.setAttribute("shadowrootmode", "open");
  const inside = templates.filter(({ content }) => changeUnsafe(content));
  return found.length + closed.length + inside.length > 0;
}
