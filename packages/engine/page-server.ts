import {
  type DescMethod,
  type DescMethodStreaming,
  type DescMethodUnary,
  type DescService,
  getOption,
} from "@bufbuild/protobuf";
import {
  Code,
  ConnectError,
  createContextKey,
  createContextValues,
  type Transport,
} from "@connectrpc/connect";
import { createAsyncIterable } from "@connectrpc/connect/protocol";
import { portVersion, type EngineAnswer, type PageMessage } from "~/packages/agreed/port-messages.ts";
import { outlives_page } from "~/packages/api/gen/zumo/call/v1/call_pb.ts";
import { callError } from "./transport.ts";

/** The engine's end of a page's port: the part of a DOM message port that serving needs. */
export interface PagePort {
  postMessage(message: EngineAnswer): void;
  addEventListener(type: "message" | "close", listener: (event: { readonly data?: unknown }) => void): void;
  start(): void;
}

/** Aborts once the page that made a call is gone, and nobody hears of its answer any more. */
export const pageLeft = createContextKey<AbortSignal | undefined>(undefined);

/** One without its last answer. */
interface RunningCall {
  readonly method: DescMethod;
  readonly end: AbortController;
}

/** Answers the calls of one page for as long as its port is open. What was said or pressed there finishes without it. */
export function serve(port: PagePort, transport: Transport, services: readonly DescService[]): void {
  const methods = new Map<string, DescMethod>(
    services.flatMap((service) =>
      service.methods.map((method) => [`/${service.typeName}/${method.name}`, method] as const),
    ),
  );
  const running = new Map<number, RunningCall>();
  const left = new AbortController();
  let agreed = false;

  port.addEventListener("message", ({ data }) => {
    const message = parse(data);
    switch (message?.type) {
      case undefined:
        return;
      case "hello":
        agreed = message.version === portVersion;
        return;
      case "call":
        void run(message);
        return;
      case "cancel":
        running.get(message.id)?.end.abort();
        running.delete(message.id);
        return;
      case "reconnect":
        reconnect();
        return;
      default:
        message satisfies never;
    }
  });
  port.addEventListener("close", () => {
    left.abort();
    for (const { method, end } of running.values()) if (!getOption(method, outlives_page)) end.abort();
    running.clear();
  });
  port.start();

  async function run({ id, procedure, ...sent }: PageMessage & { type: "call" }): Promise<void> {
    const input = sent.input as Record<string, unknown>;
    const end = new AbortController();
    // A call that was cancelled, reconnected or cut off by its page says nothing more.
    const post = (answer: EngineAnswer): void => {
      if (!end.signal.aborted && !left.signal.aborted) port.postMessage(answer);
    };
    try {
      const method = find(procedure);
      running.set(id, { method, end });
      if (method.methodKind === "unary") {
        const { message } = await transport.unary(
          method as DescMethodUnary,
          end.signal,
          undefined,
          undefined,
          input,
          createContextValues().set(pageLeft, left.signal),
        );
        post({ type: "result", id, output: message });
      } else if (method.methodKind === "server_streaming") {
        const response = await transport.stream(
          method as DescMethodStreaming,
          end.signal,
          undefined,
          undefined,
          createAsyncIterable([input]),
        );
        for await (const message of response.message) post({ type: "item", id, output: message });
        post({ type: "end", id });
      } else {
        throw new ConnectError(`${procedure} streams requests, which pages never send`, Code.Unimplemented);
      }
    } catch (error) {
      post({ type: "error", id, error: callError(ConnectError.from(error)) });
    } finally {
      running.delete(id);
    }
  }

  function find(procedure: string): DescMethod {
    if (!agreed) {
      throw new ConnectError(
        "This page and Zumo's engine are from different versions. Reload to continue.",
        Code.FailedPrecondition,
      );
    }
    const method = methods.get(procedure);
    if (!method) throw new ConnectError(`The engine does not serve ${procedure}`, Code.Unimplemented);
    return method;
  }

  function reconnect(): void {
    const message = "Zumo reconnects its streams";
    const cause = new TypeError(message);
    const error = callError(new ConnectError(message, Code.Unavailable, undefined, undefined, cause));
    for (const [id, { method, end }] of running) {
      if (method.methodKind !== "server_streaming" || end.signal.aborted) continue;
      port.postMessage({ type: "error", id, error });
      end.abort();
    }
  }
}

/** The message a page sent, or nothing for anything else. */
function parse(data: unknown): PageMessage | undefined {
  if (typeof data !== "object" || data === null) return undefined;
  const { type, version, id, procedure, input } = data as Readonly<Record<string, unknown>>;
  if (type === "hello" && typeof version === "number") return { type, version };
  if (type === "reconnect") return { type };
  if (typeof id !== "number") return undefined;
  if (type === "cancel") return { type, id };
  if (type === "call" && typeof procedure === "string" && typeof input === "object" && input !== null) {
    return { type, id, procedure, input };
  }
  return undefined;
}
