/**
 * Makes a `fetch` to rely on: its answers end when their signal aborts, however late, and what the network does to them
 * is a TypeError. Node holds an answer and its signal together only weakly when redirects are refused: after a garbage
 * collection, one still open no longer hears it. The framework's own names network failures in its own way.
 */
export function abortableFetch(request: typeof fetch = fetch): typeof fetch {
  return async (address, options) => {
    const signal = options?.signal;
    const answer = await request(address, options).catch((error: unknown) => {
      throw reasonOf(error, signal);
    });
    return answer.body ? new Response(passedOn(answer.body, signal), answer) : answer;
  };
}

function passedOn(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  signal: AbortSignal | null | undefined,
): ReadableStream<Uint8Array<ArrayBuffer>> {
  const { readable, writable } = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>();
  body
    .pipeTo(writable, { preventAbort: true, ...(signal && { signal }) })
    .catch((error: unknown) => writable.abort(reasonOf(error, signal)))
    // Whoever reads it has stopped.
    .catch(() => {});
  return readable;
}

function reasonOf(error: unknown, signal: AbortSignal | null | undefined): unknown {
  if (signal?.aborted) return signal.reason;
  return error instanceof TypeError ? error : new TypeError(String(error), { cause: error });
}
