/*
 * Fetches a stored sound's peaks through the query cache, where the same repository, path and
 * revision share one entry.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { sessionClient } from "~/pages/api/clients/session.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";

/** A stored sound. */
export interface SoundReference {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly revisionId?: string | undefined;
}

/** How loud a sound is over time. */
export interface SoundPeaks {
  readonly peaks: Float32Array;
  readonly perSecond: number;
}

const freshMs = 10 * 60_000;
const keptMs = 30 * 60_000;

/** Null while they are on their way, undefined when there are none. */
export function useSoundPeaks(sound: SoundReference | undefined): SoundPeaks | null | undefined {
  const path = withoutSlash(sound?.path ?? "");
  const { data, isPending, failureCount } = useQuery({
    queryKey: queryKeys.soundPeaks(sound?.repositoryId ?? "", path, sound?.revisionId),
    queryFn: sound
      ? async ({ signal }) => {
          const { peaks, perSecond } = await sessionClient.getSoundPeaks({ ...sound, path }, { signal });
          // No peaks are kept as null, since a query may not resolve to undefined; the hook's
          // return turns that into undefined.
          return peaks.length > 0 ? { peaks: Float32Array.from(peaks), perSecond } : null;
        }
      : skipToken,
    staleTime: freshMs,
    gcTime: keptMs,
  });
  // The first failure ends the waiting even if retries go on, and one that succeeds still delivers
  // its peaks. Without a sound the query never runs, so the answer stays null.
  return isPending && failureCount === 0 ? null : (data ?? undefined);
}
