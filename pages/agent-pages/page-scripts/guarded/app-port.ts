/*
 * Exchanges JSON-RPC 2.0 messages with the parent window over a MessagePort. Outgoing messages
 * from notify and call pass through post, which queues them in early until takePort has accepted a
 * port and sent the queue in order. Incoming ones reach receive, which settles the pending call
 * with the same id or else hands a named method to the listeners.
 */
import { getterOf, methodOf } from "./natives.ts";

// The page's one way out. The port comes once the page has loaded; until then messages wait.

type Message = Readonly<Record<string, unknown>>;

interface PendingCall {
  readonly resolve: (result: unknown) => void;
  readonly reject: (error: Error) => void;
}

/** A page may put another window in its place. */
const { parent } = window;
const { defineProperty } = Reflect;
/**
 * Held here so that a later change to the globals of these names doesn't reach this code.
 */
const [Answer, Failure, toText] = [Promise, Error, String];
const listen = methodOf(EventTarget.prototype, "addEventListener");
const stopEvent = methodOf(Event.prototype, "stopImmediatePropagation");
const dataOf = getterOf(MessageEvent.prototype, "data");
const sourceOf = getterOf(MessageEvent.prototype, "source");
const portsOf = getterOf(MessageEvent.prototype, "ports");
const startPort = methodOf(MessagePort.prototype, "start");
const postTo = methodOf(MessagePort.prototype, "postMessage");

const calls = new Map<unknown, PendingCall>();
const callOf = methodOf(Map.prototype, "get") as (all: typeof calls, id: unknown) => PendingCall | undefined;
const keepCall = methodOf(Map.prototype, "set");
const forgetCall = methodOf(Map.prototype, "delete");
const listeners: ((method: string, params: Message) => void)[] = [];
const early: Message[] = [];
let port: MessagePort | undefined;
let lastId = 0;

// The first listener there is: none of the page's ever sees the port, so nothing can be said around the bridge.
listen(window, "message", takePort, { capture: true });

function takePort(event: MessageEvent<unknown>): void {
  const data = dataOf(event) as unknown;
  if (!isMessage(data) || data["type"] !== "zumo/port") return;
  // Stopped before the checks below, so a port message that is turned down, such as a second one,
  // doesn't reach later listeners either.
  stopEvent(event);
  const given = portsOf(event)[0];
  if (port || sourceOf(event) !== parent || !given) return;
  port = given;
  listen(port, "message", receive);
  // A port listened to through addEventListener delivers nothing until it is started, so the
  // listener goes on first.
  startPort(port);
  for (let index = 0; index < early.length; index++) postTo(port, early[index]);
  early.length = 0;
}

export function notify(method: string, params: object): void {
  post({ jsonrpc: "2.0", method, params });
}

/** Asks the app for something; it always answers, though a person may take their time. */
export function call(method: string, params: object): Promise<unknown> {
  const id = ++lastId;
  const answer = new Answer<unknown>((resolve, reject) => {
    // The executor runs at once, so the call is on record before its message leaves. It stays
    // there until an answer comes, as there is no time limit.
    keepCall(calls, id, { resolve, reject });
  });
  post({ jsonrpc: "2.0", id, method, params });
  return answer;
}

export function onNotification(listener: (method: string, params: Message) => void): void {
  listeners[listeners.length] = listener;
}

function post(message: Message): void {
  if (port) postTo(port, message);
  else early[early.length] = message;
}

function receive(event: MessageEvent<unknown>): void {
  const data = dataOf(event) as unknown;
  if (!isMessage(data) || data["jsonrpc"] !== "2.0") return;
  const { id, method, params, result, error } = data;
  const pending = callOf(calls, id);
  // The entry goes before the promise settles: a second answer to id 3 finds no call and, without
  // a method, is dropped.
  if (pending) {
    forgetCall(calls, id);
    // Only an object counts as an error; with anything else there, the call resolves with result,
    // even if that is undefined.
    if (isMessage(error)) pending.reject(failureOf(error));
    else pending.resolve(result);
  } else if (typeof method === "string")
    for (let index = 0; index < listeners.length; index++)
      listeners[index]!(method, isMessage(params) ? params : {});
}

function failureOf({ message, code }: Message): Error {
  const failure = new Failure(toText(message));
  // Defined this way, code can be read and listed but not reassigned.
  defineProperty(failure, "code", { value: code, enumerable: true });
  return failure;
}

/**
 * Arrays pass as well, since only null and primitives are ruled out.
 */
function isMessage(value: unknown): value is Message {
  return typeof value === "object" && value !== null;
}
