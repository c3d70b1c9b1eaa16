import { Code, ConnectError, type StreamResponse, type Transport } from "@connectrpc/connect";
import { errorCode, isFromService, refusalRetryAfter, retryAfterMs } from "~/packages/agreed/retry-after.ts";
import { type Clock, steadyClock } from "./clock.ts";

/** How long other calls wait for the one that tries the API after a hold. */
const probePatienceMs = 2000;

/** What became of a call; "unknown" when its caller gave up first. */
type Outcome =
  | { readonly type: "success" }
  | { readonly type: "failure"; readonly error: unknown }
  | { readonly type: "unknown" };

/** Takes a call's outcome and gives back the error that its caller should see. */
type Hear = (outcome: Outcome) => unknown;

/**
 * Wraps the API transport so that an answer "try again later" holds every call, not only its own.
 * When the hold has run out, one call goes first and the others wait for its answer.
 */
export function holding(transport: Transport, clock: Clock = steadyClock): Transport {
  let held: { readonly endsAt: number; readonly refusal: ConnectError } | undefined;
  /** Counts the holds, so that a call sent before a hold can't lift it. */
  let holds = 0;
  let maintenance: { readonly waitMs: number; readonly refusal: ConnectError } | undefined;
  /** Aborted when the call that goes first has been answered, or took too long. */
  let probe: AbortController | undefined;

  return {
    async unary(method, signal, timeoutMs, header, input, contextValues) {
      const hear = await admit(signal);
      try {
        const response = await transport.unary(method, signal, timeoutMs, header, input, contextValues);
        hear({ type: "success" });
        return response;
      } catch (error) {
        throw tell(error, hear, signal);
      }
    },
    async stream(method, signal, timeoutMs, header, input, contextValues) {
      const hear = await admit(signal);
      let response: StreamResponse<typeof method.input, typeof method.output>;
      try {
        response = await transport.stream(method, signal, timeoutMs, header, input, contextValues);
      } catch (error) {
        throw tell(error, hear, signal);
      }
      return { ...response, message: listen(response.message, hear, signal) };
    },
  };

  async function admit(signal: AbortSignal | undefined): Promise<Hear> {
    for (let first = probe; first; first = probe) {
      await firstOf(first.signal, signal);
      if (signal?.aborted) throw ConnectError.from(signal.reason, Code.Canceled);
    }
    const sent = holds;
    if (!held) return (outcome) => settle(outcome, sent);
    const leftMs = held.endsAt - clock.now();
    if (leftMs > 0) throw refusalFor(held.refusal, leftMs);
    const endProbe = startProbe(sent);
    return (outcome) => {
      const error = settle(outcome, sent);
      endProbe();
      return error;
    };
  }

  function startProbe(sent: number): () => void {
    const own = new AbortController();
    const end = (): void => {
      stopTimer();
      if (probe === own) probe = undefined;
      own.abort();
    };
    const stopTimer = clock.after(probePatienceMs, () => {
      if (holds === sent) held = undefined;
      end();
    });
    probe = own;
    return end;
  }

  function settle(outcome: Outcome, sent: number): unknown {
    if (outcome.type === "unknown") return undefined;
    let answered = outcome.type === "success";
    let told = outcome.type === "failure" ? outcome.error : undefined;
    if (told instanceof ConnectError) {
      const waitMs = retryAfterMs(told);
      if (errorCode(told) === "maintenance") {
        if (waitMs !== undefined) maintenance = { waitMs, refusal: told };
      } else if (isFromService(told)) {
        answered = true;
      } else if (maintenance && told.code === Code.Unavailable) {
        // A gateway in front of the API doesn't know why the API is away; the API said so before.
        told = refusalFor(maintenance.refusal, waitMs ?? maintenance.waitMs);
      }
    }
    const waitMs = refusalRetryAfter(told) === undefined ? retryAfterMs(told) : undefined;
    if (waitMs !== undefined && told instanceof ConnectError) {
      held = { endsAt: clock.now() + waitMs, refusal: told };
      holds += 1;
    } else if (holds === sent) {
      held = undefined;
      if (answered) maintenance = undefined;
    }
    return told;
  }
}

/** Reports a failed call and gives the error that its caller should see. */
function tell(error: unknown, hear: Hear, signal: AbortSignal | undefined): unknown {
  if (!signal?.aborted) return hear({ type: "failure", error });
  hear({ type: "unknown" });
  return error;
}

async function* listen<T>(
  messages: AsyncIterable<T>,
  hear: Hear,
  signal: AbortSignal | undefined,
): AsyncGenerator<T> {
  let heard = false;
  try {
    for await (const message of messages) {
      if (!heard) hear({ type: "success" });
      heard = true;
      yield message;
    }
    if (!heard) hear({ type: "success" });
    heard = true;
  } catch (error) {
    heard = true;
    throw tell(error, hear, signal);
  } finally {
    if (!heard) hear({ type: "unknown" });
  }
}

function refusalFor(refusal: ConnectError, leftMs: number): ConnectError {
  const metadata = new Headers(refusal.metadata);
  metadata.set("retry-after", String(Math.ceil(leftMs / 1000)));
  return new ConnectError(refusal.rawMessage, refusal.code, metadata);
}

function firstOf(one: AbortSignal, other: AbortSignal | undefined): Promise<void> {
  return new Promise((resolve) => {
    const done = (): void => {
      one.removeEventListener("abort", done);
      other?.removeEventListener("abort", done);
      resolve();
    };
    one.addEventListener("abort", done);
    other?.addEventListener("abort", done);
    if (one.aborted || other?.aborted) done();
  });
}
