/*
 * Plays an exported MP4 from the repository. The path is resolved to a download address, which a
 * query keeps for a while, and the steady address hook turns that into the source for the player,
 * with a way to fetch a new one. Until the person plays or seeks, a second, silent video lies over
 * the player as a still. A failed reading or a broken address replaces both with a message.
 */
import { useQuery } from "@tanstack/react-query";
import { type Ref, useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { failureOf, untilAnswered } from "~/pages/api/repeat.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { openReadByPath } from "~/pages/repositories/open-read.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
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
  // Kept as state rather than as a ref, because the element only exists after the first drawing,
  // and the player has to be drawn again to receive it.
  const [controls, setControls] = useState<HTMLElement | null>(null);
  const reading = useQuery({
    queryKey: queryKeys.motionFile(source?.repository.repoId, path),
    enabled: source !== undefined,
    queryFn: async ({ signal }) => {
      // The query is enabled only with a source, which is what the assertions here rely on.
      const { repository } = source!;
      const file = normalizeWorkspacePath(path);
      return (await openReadByPath(repository, branchSelector(source!), file, signal)).downloadUrl;
    },
    staleTime: freshMs,
    ...untilAnswered,
  });
  // Fetches the address anew even while the kept one still counts as fresh, and hands back the
  // result.
  const renew = async () => (await reading.refetch()).data;
  const { src, isBroken, onError } = useSteadyAddress({ item: path, url: reading.data, renew });
  // Set by the first play or seek inside the player. Media events don't bubble, so the element
  // around the player listens in the capture phase. Nothing here sets it back, so the still
  // doesn't return on a pause.
  const [isTouched, setTouched] = useState(false);
  return (
    <div className="absolute inset-0 flex flex-col bg-panel">
      <section aria-label={label} className="relative grid min-h-0 flex-1 place-items-center bg-stage p-3">
        {failureOf(reading) || isBroken ? (
          <p role="alert" className="text-sm text-fg-secondary">
            This MP4 couldn’t be opened.
          </p>
        ) : src ? (
          <>
            <div
              className="contents"
              onPlayCapture={() => setTouched(true)}
              onSeekingCapture={() => setTouched(true)}
            >
              <MediaPlayer ref={player} src={src} controls={controls} onError={onError} />
            </div>
            {!isTouched && <Still src={src} />}
          </>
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

/** Shows a video by a moment that tells more than its first one. */
function Still({ src }: { readonly src: string }) {
  // Decoration only: hidden from screen readers, and clicks go through it to the player below.
  return (
    <video
      src={src}
      muted
      playsInline
      aria-hidden
      onLoadedMetadata={({ currentTarget: video }) => {
        // The length is known only once the metadata is there. A video of 10 seconds shows the
        // moment at 1.5, and one of 4 seconds the moment at 0.8, so short ones don't show their
        // end.
        video.currentTime = Math.min(stillSeconds, stillShare * video.duration);
      }}
      className="pointer-events-none absolute inset-3 size-[calc(100%-1.5rem)] object-contain"
    />
  );
}
