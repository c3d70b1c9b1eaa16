import { digestOf } from "./digest.ts";
import type { DigestAnswer } from "./slice-digests.ts";

// Slices are read here, too: eight megabytes at a time would make the page's own thread collect garbage all the time.
addEventListener("message", ({ data: slice }: MessageEvent<Blob>) => {
  const answer = (given: DigestAnswer): void => postMessage(given);
  slice
    .arrayBuffer()
    .then(digestOf)
    .then(
      (digest) => answer({ digest }),
      (error: unknown) => answer({ error }),
    );
});
