import type { ConnectError, Interceptor, Transport } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-web";
import { abortableFetch } from "./abortable-fetch.ts";
import type { ErrorBody } from "./port-messages.ts";
import { holding } from "./retry-hold.ts";
import { desktopServices } from "./services.ts";

interface ApiOptions {
  /** The API's origin followed by "/api". */
  readonly baseUrl: string;
  readonly interceptors: Interceptor[];
}

/** A call that is answered at once says nothing for this long only when its connection is dead. */
const silenceMs = 30_000;
/** These take their time. */
const longCalls: ReadonlySet<string> = new Set([
  "ApplyEdits",
  "CreateAttachment",
  "GetFileContext",
  "GetSoundPeaks",
  "ReadOnboardingSite",
  "Recover",
  "ResolveConflicts",
  "SearchRepositoryMedia",
  "UploadImage",
]);

/** The one way to the cloud API. It calls by fetch, whose network failures are TypeErrors everywhere. */
export function apiTransport(options: ApiOptions): Transport {
  const json = createConnectTransport({ ...options, fetch: abortableFetch });
  const short = createConnectTransport({
    ...options,
    fetch: abortableFetch,
    defaultTimeoutMs: silenceMs,
  });
  const binary = createConnectTransport({ ...options, fetch: abortableFetch, useBinaryFormat: true });
  return holding({
    // Dictated audio would grow by a third as JSON.
    unary: (method, ...call) => {
      if (method.name === "TranscribeDictation") return binary.unary(method, ...call);
      return (longCalls.has(method.name) ? json : short).unary(method, ...call);
    },
    stream: json.stream.bind(json),
  });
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
