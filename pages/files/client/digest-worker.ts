import { digestOf } from "./digest.ts";
import type { DigestAnswer, DigestJob } from "./slice-digests.ts";

// Slices are read here, too: eight megabytes at a time would make the page's own thread collect garbage all the time.
addEventListener("message", ({ data: { id, slice } }: MessageEvent<DigestJob>) => {
  const answer = (given: DigestAnswer): void => postMessage(given);
  slice
    .arrayBuffer()
    .then(digestOf)
    .then(
      (digest) => answer({ id, digest }),
      (error: unknown) => answer({ id, error }),
    );
});
