/**
 * `fetch` with answers that end when their signal aborts, however late. Node holds the two together only weakly
 * when redirects are refused: after a garbage collection, an answer still open no longer hears its signal.
 */
export const abortableFetch: typeof fetch = async (address, request) => {
  const answer = await fetch(address, request);
  if (!answer.body || !request?.signal) return answer;
  return new Response(answer.body.pipeThrough(new TransformStream(), { signal: request.signal }), answer);
};
