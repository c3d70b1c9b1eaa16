import { isRecord } from "~/pages/base/records.ts";

// The page's one way out. The port comes once the page has loaded; until then messages wait.

type Message = Readonly<Record<string, unknown>>;

interface PendingCall {
  readonly resolve: (result: unknown) => void;
  readonly reject: (error: Error) => void;
}

/** A page may put another window in its place. */
const { parent } = window;
const calls = new Map<unknown, PendingCall>();
const listeners: ((method: string, params: Message) => void)[] = [];
const early: Message[] = [];
let port: MessagePort | undefined;
let lastId = 0;

// The first listener there is: none of the page's ever sees the port, so nothing can be said around the bridge.
addEventListener(
  "message",
  (event) => {
    if (!isRecord(event.data) || event.data["type"] !== "zumo/port") return;
    event.stopImmediatePropagation();
    if (port || event.source !== parent || !event.ports[0]) return;
    port = event.ports[0];
    port.addEventListener("message", receive);
    port.start();
    for (const message of early.splice(0)) post(message);
  },
  { capture: true },
);

export function notify(method: string, params: object): void {
  post({ method, params });
}

/** Asks the app for something; it always answers, though a person may take their time. */
export function call(method: string, params: object): Promise<unknown> {
  return new Promise((resolve, reject) => {
    lastId += 1;
    calls.set(lastId, { resolve, reject });
    post({ id: lastId, method, params });
  });
}

export function onNotification(listener: (method: string, params: Message) => void): void {
  listeners.push(listener);
}

function post(message: Message): void {
  if (port) port.postMessage({ jsonrpc: "2.0", ...message });
  else early.push(message);
}

function receive({ data }: MessageEvent<unknown>): void {
  if (!isRecord(data) || data["jsonrpc"] !== "2.0") return;
  const { id, method, params, result, error } = data;
  const pending = calls.get(id);
  if (pending) {
    calls.delete(id);
    if (isRecord(error))
      pending.reject(Object.assign(new Error(String(error["message"])), { code: error["code"] }));
    else pending.resolve(result);
  } else if (typeof method === "string")
    for (const listener of listeners) listener(method, isRecord(params) ? params : {});
}
