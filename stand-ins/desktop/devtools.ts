/*
 * Speaks the DevTools protocol over a pair of streams. Commands get a rising id and wait in a map
 * until the answer with that id arrives; messages without an id are events, handed to the
 * listeners of their session or of the browser itself. All sessions share the one pipe and the one
 * count of ids, and differ only in the sessionId that goes along. When the input closes, whatever
 * still waits is rejected.
 */
import { EventEmitter } from "node:events";
import type { Readable, Writable } from "node:stream";
import type { CDPSession } from "@playwright/test";

/** Commands and events of the DevTools protocol, typed by the protocol's own names. */
export interface DevtoolsSession {
  readonly send: CDPSession["send"];
  readonly on: CDPSession["on"];
}

interface Answer {
  readonly id?: number;
  readonly sessionId?: string;
  readonly method?: string;
  readonly params?: { readonly sessionId?: string };
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}
interface Waiting {
  readonly method: string;
  readonly resolve: (result: unknown) => void;
  readonly reject: (error: Error) => void;
}

/** The browser's end of its debugging pipe. Each message ends in a zero byte. */
export class Devtools implements DevtoolsSession {
  private readonly events = new EventEmitter().setMaxListeners(0);
  private readonly sessions = new Map<string, EventEmitter>();
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;
  /**
   * Pieces of a message whose closing zero byte hasn't arrived yet.
   */
  private parts: Buffer[] = [];
  private readonly output: Writable;

  constructor(input: Readable, output: Writable) {
    this.output = output;
    // Without a listener, an error on the stream would be thrown and could end the process.
    output.on("error", () => {});
    input.on("data", (chunk: Buffer) => this.read(chunk));
    input.on("close", () => {
      for (const { reject } of this.waiting.values()) reject(new Error("the browser has ended"));
      this.waiting.clear();
    });
  }

  readonly on = ((event: string, listener: (payload: unknown) => void) => {
    this.events.on(event, listener);
    return this;
  }) as unknown as CDPSession["on"];

  readonly send = this.sender(undefined);

  /**
   * With flatten, the session's messages come through this same pipe, marked with its sessionId,
   * rather than wrapped in events of the browser.
   */
  async attach(targetId: string): Promise<DevtoolsSession> {
    const { sessionId } = await this.send("Target.attachToTarget", { targetId, flatten: true });
    const events = this.eventsOf(sessionId);
    const on = (event: string, listener: (payload: unknown) => void) => events.on(event, listener);
    return { send: this.sender(sessionId), on: on as unknown as CDPSession["on"] };
  }

  private sender(sessionId: string | undefined): CDPSession["send"] {
    return ((method: string, params: object = {}) => {
      const id = ++this.lastId;
      const answer = new Promise((resolve, reject) => this.waiting.set(id, { method, resolve, reject }));
      // Many commands are sent without waiting; a page that has gone is no failure then.
      answer.catch(() => {});
      // JSON.stringify leaves out an undefined sessionId, which addresses the command to the
      // browser itself.
      const command = `${JSON.stringify({ id, method, params, sessionId })}\0`;
      // What a test has the app do may begin amid another write, in which a second one would get lost.
      queueMicrotask(() => this.output.write(command));
      return answer;
    }) as CDPSession["send"];
  }

  /**
   * A chunk may hold several messages or end amid one. Two whole messages and half a third lead to
   * two calls of take, and the half waits in parts for the next chunk.
   */
  private read(chunk: Buffer): void {
    let from = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, from)) {
      const text = Buffer.concat([...this.parts, chunk.subarray(from, end)]).toString();
      this.parts = [];
      from = end + 1;
      this.take(JSON.parse(text) as Answer);
    }
    if (from < chunk.length) this.parts.push(chunk.subarray(from));
  }

  private take({ id, sessionId, method, params, result, error }: Answer): void {
    if (id !== undefined) {
      const waiting = this.waiting.get(id);
      this.waiting.delete(id);
      if (error) waiting?.reject(new Error(`${waiting.method}: ${error.message}`));
      else waiting?.resolve(result);
      return;
    }
    if (!method) return;
    // Drops the emitter of a session that ended, so that the map doesn't grow with each page.
    if (method === "Target.detachedFromTarget" && params?.sessionId) this.sessions.delete(params.sessionId);
    (sessionId ? this.eventsOf(sessionId) : this.events).emit(method, params);
  }

  /**
   * Makes the emitter at first need, whether an event or attach asks first, so both use the same
   * one.
   */
  private eventsOf(sessionId: string): EventEmitter {
    let events = this.sessions.get(sessionId);
    if (!events) this.sessions.set(sessionId, (events = new EventEmitter().setMaxListeners(0)));
    return events;
  }
}
