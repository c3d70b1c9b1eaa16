import { useRef } from "react";
import { fileDragSource } from "~/pages/repositories/drag/file-drag-source.ts";
import { usePrefetchOnIntent } from "~/pages/repositories/drag/use-prefetch-on-intent.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { shownKind } from "~/pages/threads/work/result-kind.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { RoundButton } from "~/pages/ui/icon-button.tsx";
import { PauseIcon, PlayIcon } from "~/pages/ui/icons.tsx";
import { ResultPicture } from "./result-picture.tsx";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import { resultLabel } from "./result-texts.ts";
import { SoundWaveTile } from "./sound-wave-tile.tsx";
import { isFinal, type TaskResult } from "./task-results.ts";
import type { useGridAudioPlayer } from "./use-grid-audio-player.ts";

interface AllResultsTileProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
  /** It is what was shown before the grid. */
  readonly isCurrent: boolean;
  /** It plays, or has just played. */
  readonly heard: ReturnType<typeof useGridAudioPlayer>["heard"];
  readonly onToggle: ReturnType<typeof useGridAudioPlayer>["toggle"];
  readonly onOpen: (result: TaskResult) => void;
}

export function AllResultsTile(props: AllResultsTileProps) {
  const { place, result, isCurrent, onOpen } = props;
  const tile = useRef<HTMLLIElement>(null);
  const isSeen = useVisibleOnce(tile);
  const shown = shownFileOf(place, result);
  const { repositoryId, path } = shown;
  const { file } = usePublishedFile(place.workspaceId, shown, { enabled: isSeen });
  const repository = { workspaceId: place.workspaceId, repoId: repositoryId };
  const { intent, changed } = usePrefetchOnIntent(repository, path, file?.contentId);
  return (
    <li
      ref={tile}
      data-tile=""
      aria-current={isCurrent || undefined}
      title={result.title}
      {...intent}
      {...(isFinal(result) && fileDragSource(repositoryId, [path], { thread: false, changed }))}
      className="group/result grid min-w-0 content-start gap-1.5"
    >
      <span data-drag-picture="" className={cn("relative rounded-lg", isCurrent && "shadow-ui-selected")}>
        {shownKind(result) === "audio" ? (
          <SoundTile {...props} isSeen={isSeen} />
        ) : (
          <ResultPicture place={place} result={result} isSeen={isSeen} onOpen={() => onOpen(result)} />
        )}
      </span>
      <span aria-hidden className="truncate text-sm text-fg-secondary">
        {resultLabel(result)}
      </span>
    </li>
  );
}

interface SeenProps {
  readonly isSeen: boolean;
}

function SoundTile({ place, result, heard, onToggle, onOpen, isSeen }: AllResultsTileProps & SeenProps) {
  const shown = shownFileOf(place, result);
  const { file } = usePublishedFile(place.workspaceId, shown, { enabled: isSeen });
  const label = resultLabel(result);
  const isPlaying = heard !== undefined && heard.phase !== "paused";
  const sound = {
    workspaceId: place.workspaceId,
    repositoryId: shown.repositoryId,
    path: shown.path,
    revisionId: shown.revisionId || undefined,
  };
  return (
    <span className="relative block aspect-4/3 overflow-hidden rounded-lg bg-fill">
      <SoundWaveTile sound={file && sound} player={heard?.player} />
      <button
        type="button"
        aria-label={label}
        onClick={() => onOpen(result)}
        className="absolute inset-0 rounded-[inherit]"
      />
      <RoundButton
        label={`${isPlaying ? "Pause" : "Play"} ${label}`}
        variant="secondary"
        size="xs"
        data-play=""
        tabIndex={-1}
        pending={heard?.phase === "loading"}
        disabled={!file}
        onClick={() => file && onToggle({ ...file, key: result.key })}
        className={cn(
          "absolute end-2 bottom-2 transition-opacity",
          !heard &&
            "pointer-fine:opacity-0 pointer-fine:group-hover/result:opacity-100 pointer-fine:group-has-focus-visible/result:opacity-100",
        )}
      >
        {isPlaying ? <PauseIcon /> : <PlayIcon />}
      </RoundButton>
    </span>
  );
}
