import { useEffect, useState } from "react";
import { repeatWhenLost } from "~/pages/api/repeat.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { readPptxSpeakerNotes, type SlideNotes } from "./speaker-notes.ts";
import type { RangeReader } from "./zip-parts.ts";

/** The presentation file that a deck was made of. */
export interface DeckSource {
  readonly contentId: string;
  readonly url: string;
  readonly size: bigint;
}

/** The speaker notes of a deck, one for each slide; nothing when there are none to be had. */
export function useSpeakerNotes(
  source: DeckSource | undefined,
  slideCount: number,
): readonly SlideNotes[] | undefined {
  const latest = useLatest(source);
  const [read, setRead] = useState<{ readonly contentId: string; readonly notes: readonly SlideNotes[] }>();
  const contentId = source?.contentId;
  useEffect(() => {
    if (!contentId || !latest.current || slideCount === 0) return undefined;
    const { url, size } = latest.current;
    const end = new AbortController();
    void readPptxSpeakerNotes(Number(size), rangeReader(url, end.signal)).then((notes) => {
      // With another number of slides, the notes would stand under the wrong ones.
      if (notes?.length === slideCount && !end.signal.aborted) setRead({ contentId, notes });
    });
    return () => end.abort();
  }, [contentId, slideCount, latest]);
  return read?.contentId === contentId ? read?.notes : undefined;
}

function rangeReader(url: string, signal: AbortSignal): RangeReader {
  return async (start, end) => {
    const headers = { range: `bytes=${start}-${end - 1}` };
    // For a few seconds at most: a deck is there without its notes, too.
    const answer = await repeatWhenLost(() => fetch(url, { headers, credentials: "omit", signal }), {
      signal,
    });
    if (answer.status !== 206) {
      // A server that ignores the range is about to send the whole file.
      await answer.body?.cancel();
      throw new Error("range");
    }
    return new Uint8Array(await answer.arrayBuffer());
  };
}
