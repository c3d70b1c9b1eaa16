import { useQuery } from "@tanstack/react-query";
import { type Ref, type SyntheticEvent, useRef, useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/files/client/branches.ts";
import { openReadByPath } from "~/pages/files/client/open-read.ts";
import { branchSelector } from "~/pages/files/client/selectors.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import { Spinner } from "~/pages/ui/button.tsx";
import { MediaPlayer, type MediaPlayerHandle } from "~/pages/viewers/players/media-player.tsx";

interface VideoStageProps {
  readonly source: RepositorySource | undefined;
  readonly path: string;
  readonly label: string;
  readonly player: Ref<MediaPlayerHandle>;
}

/** As long as the address of a video is trusted. */
const freshMs = 300_000;

/** Plays an exported video in the place of its piece. */
export function VideoStage({ source, path, label, player }: VideoStageProps) {
  const [controls, setControls] = useState<HTMLElement | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const { data: url, isError } = useQuery({
    queryKey: queryKeys.motionFile(source?.repository.workspaceId, path),
    enabled: source !== undefined,
    queryFn: async ({ signal }) => {
      const { repository } = source!;
      const file = normalizeWorkspacePath(path);
      return (await openReadByPath(repository, branchSelector(source!), file, signal)).downloadUrl;
    },
    staleTime: freshMs,
  });
  const still = useStillUntilPlayed();
  return (
    <div className="absolute inset-0 flex flex-col bg-panel">
      <section
        aria-label={label}
        className="relative grid min-h-0 flex-1 place-items-center bg-stage p-3"
        {...still}
      >
        {isError || hasFailed ? (
          <p role="alert" className="text-sm text-fg-secondary">
            This MP4 couldn’t be opened.
          </p>
        ) : url ? (
          <MediaPlayer ref={player} src={url} controls={controls} onError={() => setFailed(true)} />
        ) : (
          <Spinner size="lg" label={`Loading the ${label}`} />
        )}
        <Chip variant="on-media" className="absolute top-2">
          MP4
        </Chip>
      </section>
      <div ref={setControls} />
    </div>
  );
}

const stillSeconds = 1.5;
const stillShare = 0.2;

/** Shows a video by a moment that tells more than its first one. Once it is played, it begins at the beginning. */
function useStillUntilPlayed() {
  const still = useRef<number>(undefined);
  return {
    onLoadedMetadataCapture({ target }: SyntheticEvent): void {
      if (!(target instanceof HTMLVideoElement)) return;
      still.current = Math.min(stillSeconds, stillShare * target.duration);
      target.currentTime = still.current;
    },
    onSeekedCapture({ target }: SyntheticEvent): void {
      // Somewhere else it is only because the person went there.
      if (still.current === undefined || !(target instanceof HTMLVideoElement)) return;
      if (Math.abs(target.currentTime - still.current) > 0.01) still.current = undefined;
    },
    onPlayCapture({ target }: SyntheticEvent): void {
      if (still.current !== undefined && target instanceof HTMLVideoElement) target.currentTime = 0;
      still.current = undefined;
    },
  };
}
