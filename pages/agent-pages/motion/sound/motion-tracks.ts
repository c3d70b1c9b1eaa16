/*
 * Turns the sound track named by a piece's design into decoded samples for a component. The hook
 * resolves the track's path against the piece's folder, and a query opens, downloads and decodes
 * the file. Path and revision are both in the query's key, so a cached result never needs to go
 * stale: a new revision simply asks under a new key.
 */
import { useQuery } from "@tanstack/react-query";
import { WordedError } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { openReadByPath } from "~/pages/repositories/open-read.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";
import { isInUiScope, uiScopeFolder } from "../../protocol/ui-scope.ts";
import { decodeMotionTrack } from "./decode-track.ts";
import type { DecodedTrack } from "./samples.ts";
import { motionTrackLimits, type SoundTrack } from "./sound-design.ts";
import { joinPieceFolder } from "./track-path.ts";

const keptMs = 60_000;

/**
 * A sound file of a piece, as the files have it now; nothing while it loads, and null when there is none to play.
 * `revision` is of the newest presentation: with the next one the file is read again.
 */
export function useMotionTracks(
  workspaceId: string,
  pagePath: string,
  track: SoundTrack | undefined,
  source: RepositorySource | undefined,
  revision: string,
): DecodedTrack | null | undefined {
  // An empty path stands for no track, and the next line turns it away together with paths outside
  // the piece.
  const path = track ? joinPieceFolder(uiScopeFolder(pagePath), track.src) : "";
  const isOfPiece = path !== "" && isInUiScope(pagePath, path);
  const { data, isError } = useQuery({
    queryKey: queryKeys.motionMusic(workspaceId, path, revision),
    enabled: isOfPiece && source !== undefined,
    queryFn: ({ signal }) => readMotionTrack(source, path, signal),
    retry: false,
    staleTime: Infinity,
    gcTime: keptMs,
    structuralSharing: false,
  });
  // A query that is switched off has undefined data, which would look like loading forever, so a
  // missing or foreign track gives null here. A missing source does stay undefined, since it may
  // still arrive.
  return isOfPiece && !isError ? data : null;
}

async function readMotionTrack(
  source: RepositorySource | undefined,
  path: string,
  signal: AbortSignal,
): Promise<DecodedTrack> {
  if (!source) throw new WordedError("These files aren’t ready yet.");
  const place = normalizeWorkspacePath(path);
  const read = await openReadByPath(source.repository, branchSelector(source), place, signal);
  // The length is known before the download, so a file over the limit costs no transfer.
  if (read.length > motionTrackLimits.bytes)
    throw new WordedError(`${path} is larger than a piece's track may be`);
  const answer = await fetch(read.downloadUrl, { credentials: "omit", redirect: "error", signal });
  if (!answer.ok) throw new WordedError(`${path} couldn’t be read`);
  return decodeMotionTrack(await answer.arrayBuffer());
}
