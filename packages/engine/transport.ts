import { getOption } from "@bufbuild/protobuf";
import { Code, ConnectError, type Interceptor, type Transport } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-web";
import type { ErrorBody } from "~/packages/agreed/port-messages.ts";
import { takes_long } from "~/packages/api/gen/zumo/call/v1/call_pb.ts";
import { abortableFetch } from "./abortable-fetch.ts";
import { type Clock, steadyClock } from "./clock.ts";
import { holding } from "./retry-hold.ts";
import { desktopServices } from "./services.ts";

interface ApiOptions {
  /** The API's origin followed by "/api". */
  readonly baseUrl: string;
  readonly interceptors: Interceptor[];
  readonly fetch?: typeof fetch;
}

/** A call that is answered at once says nothing for this long only when its connection is dead. */
const silenceMs = 30_000;

/** The one way to the cloud API. It calls by fetch, whose network failures are TypeErrors everywhere. */
export function apiTransport(given: ApiOptions, clock = steadyClock): Transport {
  const options = { fetch: abortableFetch(), ...given };
  const json = createConnectTransport(options);
  const short = createConnectTransport({
    ...options,
    // Only the service's own time counts: the other interceptors may wait for a person, whom the keychain asks.
    interceptors: [...options.interceptors, endSilence(clock)],
  });
  const binary = createConnectTransport({ ...options, useBinaryFormat: true });
  return holding(
    {
      unary: (method, signal, timeoutMs, ...call) => {
        const isShort = timeoutMs === undefined && !getOption(method, takes_long);
        // Dictated audio would grow by a third as JSON.
        const transport = method.name === "TranscribeDictation" ? binary : isShort ? short : json;
        return transport.unary(method, signal, timeoutMs, ...call);
      },
      stream: json.stream.bind(json),
    },
    clock,
  );
}

/** Gives a call up when its answer isn't there in time. */
function endSilence(clock: Clock): Interceptor {
  return (next) => async (request) => {
    const silence = new AbortController();
    const cancel = clock.after(silenceMs, () =>
      silence.abort(new ConnectError("the operation timed out", Code.DeadlineExceeded)),
    );
    request.header.set("Connect-Timeout-Ms", String(silenceMs));
    try {
      return await next({ ...request, signal: AbortSignal.any([request.signal, silence.signal]) });
    } catch (error) {
      throw silence.signal.aborted ? silence.signal.reason : error;
    } finally {
      cancel();
    }
  };
}

/** Sends each call where its service lives: to the engine itself or to the API. */
export function route(api: Transport, desktop: Transport): Transport {
  const own = new Set(desktopServices.map((service) => service.typeName));
  return {
    unary: (method, ...call) => (own.has(method.parent.typeName) ? desktop : api).unary(method, ...call),
    stream: (method, ...call) => (own.has(method.parent.typeName) ? desktop : api).stream(method, ...call),
  };
}

/** An RPC error in the form that travels over a page's port. */
export function callError(error: ConnectError): ErrorBody {
  const body = { code: error.code, message: error.rawMessage, metadata: [...error.metadata] };
  if (!(error.cause instanceof Error)) return body;
  return { ...body, cause: { name: error.cause.name, message: error.cause.message } };
}
