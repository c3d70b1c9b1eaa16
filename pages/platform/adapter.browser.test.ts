import { afterAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { pageMessages, type ZumoDesktop } from "~/packages/agreed/page-messages.ts";
import { onEngineWake, onOpenLink, requestEnginePort } from "./adapter.ts";
import { apiProxyPath } from "./media.ts";

const connectEngine = vi.fn<() => void>();
const bridge: ZumoDesktop = {
  platform: "darwin",
  crashReports: false,
  connectEngine,
  answerMenu: () => undefined,
  showingChat: () => undefined,
};

beforeEach(() => {
  Object.defineProperty(window, "zumoDesktop", { value: bridge, configurable: true });
});
afterAll(() => void Reflect.deleteProperty(window, "zumoDesktop"));

/** What the bridge posts to the page's own window. */
function bridgeSays(message: object, ports: MessagePort[] = []): void {
  window.postMessage(message, location.origin, ports);
}

async function connect() {
  const { port1, port2 } = new MessageChannel();
  onTestFinished(() => port2.close());
  const heard: unknown[] = [];
  port2.addEventListener("message", ({ data }) => heard.push(data));
  port2.start();
  const asked = requestEnginePort();
  bridgeSays({ type: pageMessages.port }, [port1]);
  return { port: await asked, heard };
}

test("a port reaches whoever asked, tells the engine of wakes and closes when the engine restarts", async () => {
  const { port, heard } = await connect();
  expect(connectEngine).toHaveBeenCalled();
  const woke = vi.fn<() => void>();
  onTestFinished(onEngineWake(woke));
  bridgeSays({ type: pageMessages.woke });
  await vi.waitFor(() => expect(heard).toEqual([{ type: "reconnect" }]));
  expect(woke).toHaveBeenCalledOnce();

  const closed = new Promise((resolve) => port.addEventListener("close", resolve));
  bridgeSays({ type: pageMessages.restarted });
  await closed;
});

test("only the page's own window hands in links, and only whole ones", async () => {
  const opened = vi.fn<(link: string, outside: boolean) => void>();
  onTestFinished(onOpenLink(opened));
  const frame = document.body.appendChild(document.createElement("iframe"));
  onTestFinished(() => frame.remove());
  const script = frame.contentDocument!.createElement("script");
  script.textContent = `parent.postMessage({ type: "${pageMessages.open}", link: "zumo://frame", outside: true }, "*")`;
  frame.contentDocument!.body.append(script);

  bridgeSays({ type: pageMessages.open, link: "zumo://half", outside: "true" });
  bridgeSays({ type: pageMessages.open, link: "zumo://chat", outside: true });
  await vi.waitFor(() => expect(opened).toHaveBeenCalled());
  expect(opened.mock.calls).toEqual([["zumo://chat", true]]);
});

test("a page beside the API reaches it under a path of its own", () => {
  expect(apiProxyPath("/images/1")).toBe("/_api/images/1");
});
