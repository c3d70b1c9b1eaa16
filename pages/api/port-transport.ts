/*
 * Turns the calls of a Connect client into messages on one shared port and the answers back into
 * responses. Each call goes through send, which gives it an id, notes it in pending, and posts it
 * once openPort has the port; the port's listener then hands each answer to the call with its id.
 * A unary call settles with one answer, while a stream collects its answers in an AnswerQueue
 * until they are read. A port that closes fails all pending calls, and the next call opens
 * another.
 */
import type { DescMethod, MessageShape } from "@bufbuild/protobuf";
import { Code, ConnectError, createContextValues, type Transport } from "@connectrpc/connect";
import { runStreamingCall, runUnaryCall } from "@connectrpc/connect/protocol";
import { portVersion, type EngineAnswer, type PageMessage } from "~/packages/agreed/port-messages.ts";

export interface PageTransport extends Transport {
  /** Asks for the engine's port now, so that it is there before the first call. */
  start(): void;
}

/**
 * A failure in the page itself never crosses the port, so its cause can be any value and is passed
 * on unchanged.
 */
type Answer = EngineAnswer | { readonly type: "failed"; readonly cause: unknown };

/** Carries a page's calls over its message port to the engine, which alone talks to the API. */
export function enginePortTransport(getPort: () => Promise<MessagePort>): PageTransport {
  const pending = new Map<number, (answer: EngineAnswer) => void>();
  let current: Promise<MessagePort> | undefined;
  let lastId = 0;

  return {
    // A failure is dropped here because openPort forgets it, and the next call tries again and
    // reports its own.
    start: () => void openPort().catch(() => undefined),

    async unary(method, signal, timeoutMs, header, message, contextValues) {
      refuseCallerHeaders(header);
      return runUnaryCall({
        signal,
        timeoutMs,
        req: { stream: false, ...requestTo(method, contextValues), message },
        next: (request) =>
          new Promise((resolve, reject) => {
            send(method, request.message, request.signal, (answer) => {
              if (answer.type === "failed") reject(answer.cause);
              else if (answer.type !== "result") reject(toConnectError(answer));
              else resolve({ stream: false, ...response(method), message: answer.output as never });
            });
          }),
      });
    },

    async stream(method, signal, timeoutMs, header, messages, contextValues) {
      refuseCallerHeaders(header);
      return runStreamingCall({
        signal,
        timeoutMs,
        req: { stream: true, ...requestTo(method, contextValues), message: messages },
        next: async (request) => {
          // Just the first request message is sent. Without one the call is refused before it
          // takes an id.
          const first = await request.message[Symbol.asyncIterator]().next();
          if (first.done) throw new ConnectError("missing request message", Code.InvalidArgument);
          const answers = new AnswerQueue();
          send(method, first.value, request.signal, (answer) => answers.add(answer));
          // The response is there before the engine has answered, so a refusal or a port that
          // never came is thrown while the messages are read.
          return { stream: true, ...response(method), message: answers.messages() };
        },
      });
    },
  };

  function openPort(): Promise<MessagePort> {
    if (current) return current;
    const opening = getPort().then((port) => {
      // An id that isn't pending belongs to a call that has ended or was cancelled, and its answer
      // is ignored.
      port.addEventListener("message", ({ data }: MessageEvent<EngineAnswer>) =>
        pending.get(data.id)?.(data),
      );
      port.addEventListener("close", () => closed(opening), { once: true });
      port.start();
      // Callers get the port only after this, so hello always goes ahead of the first call.
      post(port, { type: "hello", version: portVersion });
      return port;
    });
    // Set before anything is awaited, so that calls made meanwhile wait for this port instead of
    // asking for another.
    current = opening;
    opening.catch(() => {
      // A failed attempt must not be kept, or each later call would fail with it too.
      if (current === opening) current = undefined;
    });
    return opening;
  }

  function closed(port: Promise<MessagePort>): void {
    // When a port that was already replaced closes, the calls on the new one must go on.
    if (current !== port) return;
    current = undefined;
    const message = "Zumo’s engine stopped";
    // fetch rejects with a TypeError when a connection fails, and the cause has the same form
    // here.
    const error = { code: Code.Unavailable, message, metadata: [], cause: { name: "TypeError", message } };
    // Each call removes itself from the map as it hears this, which a Map allows during its
    // iteration.
    for (const [id, hear] of pending) hear({ type: "error", id, error });
  }

  /** `hear` gets every answer of the call; anything but an item is its last. */
  function send<Method extends DescMethod>(
    method: Method,
    input: MessageShape<Method["input"]>,
    signal: AbortSignal,
    hear: (answer: Answer) => void,
  ): void {
    // A signal that is already aborted fires no event, so the listener below would never run.
    if (signal.aborted) {
      hear({ type: "failed", cause: signal.reason });
      return;
    }
    const id = ++lastId;
    let port: MessagePort | undefined;
    const finish = (answer: Answer): void => {
      // Removed before hear is called, so a call gets one last answer at most, whether from the
      // engine, a cancel or a closed port.
      pending.delete(id);
      signal.removeEventListener("abort", cancel);
      hear(answer);
    };
    const cancel = (): void => {
      finish({ type: "failed", cause: signal.reason });
      // Without a port the call was never posted, so the engine has nothing to cancel.
      if (port) post(port, { type: "cancel", id });
    };
    pending.set(id, (answer) => (answer.type === "item" ? hear(answer) : finish(answer)));
    signal.addEventListener("abort", cancel);
    openPort()
      .then((opened) => {
        // The call may have been cancelled while the port was on its way: then it must never be sent.
        if (!pending.has(id)) return;
        post(opened, { type: "call", id, procedure: procedureOf(method), input });
        port = opened;
      })
      .catch((cause: unknown) => {
        // Also reached when posting throws, for example on input that can't be cloned. A cancelled
        // call has already heard its end.
        if (pending.has(id)) finish({ type: "failed", cause });
      });
  }
}

/** The answers of one streaming call, from their arrival until they are read. */
class AnswerQueue {
  readonly #answers: Answer[] = [];
  #wake: (() => void) | undefined;

  add(answer: Answer): void {
    this.#answers.push(answer);
    this.#wake?.();
  }

  async *messages(): AsyncGenerator<never> {
    for (;;) {
      const answer = this.#answers.shift();
      // Nothing can arrive between the empty look and setting the wake-up, as both happen in one
      // synchronous step. Answers that came early wait in the list and are read in order.
      if (!answer) await new Promise<void>((resolve) => (this.#wake = resolve));
      else if (answer.type === "item") yield answer.output as never;
      else if (answer.type === "end") return;
      else if (answer.type === "failed") throw answer.cause;
      else throw toConnectError(answer);
    }
  }
}

function toConnectError(answer: EngineAnswer): ConnectError {
  // The answer doesn't fit the kind of call, such as a result for a stream.
  if (answer.type !== "error") {
    return new ConnectError(`protocol error: the engine answered with ${answer.type}`, Code.Internal);
  }
  const { code, message, metadata, cause } = answer.error;
  const headers = metadata.map(([name, value]): [string, string] => [name, value]);
  return new ConnectError(message, code, headers, undefined, cause && rebuildCause(cause));
}

function rebuildCause({ name, message }: { readonly name: string; readonly message: string }): Error {
  // The class is lost on the way, so TypeError is rebuilt for instanceof checks; other errors keep
  // just their name.
  return name === "TypeError" ? new TypeError(message) : Object.assign(new Error(message), { name });
}

function refuseCallerHeaders(header: HeadersInit | undefined): void {
  // Headers takes undefined as well, which counts as none.
  if ([...new Headers(header)].length > 0) {
    throw new ConnectError("The engine sets the API's headers itself", Code.InvalidArgument);
  }
}

function procedureOf(method: DescMethod): string {
  return `/${method.parent.typeName}/${method.name}`;
}

function requestTo<Method extends DescMethod>(method: Method, contextValues = createContextValues()) {
  return {
    service: method.parent,
    method,
    requestMethod: "POST",
    url: procedureOf(method),
    header: new Headers(),
    contextValues,
  };
}

function response<Method extends DescMethod>(method: Method) {
  return { service: method.parent, method, header: new Headers(), trailer: new Headers() };
}

function post(port: MessagePort, message: PageMessage): void {
  port.postMessage(message);
}
