/*
 * Shows a sound with its name and a player, inside a file menu. `useOutputFile` resolves the
 * output, and its result picks one of three bodies: the failed tile, the player, or the loading
 * row. The loading and failed elements are built once and also handed to the player, so that both
 * stages look alike.
 */
import { useRef } from "react";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ExpandIcon } from "~/pages/ui/icons.tsx";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { MediaLoading } from "~/pages/viewers/players/media-loading.tsx";
import { MessageFileMenu } from "./message-file-menu.tsx";
import type { TaskOutput } from "./output-kinds.ts";
import { type OutputPlace, useOutputFile } from "./use-output-file.ts";

/**
 * The dynamic import runs only when this function is called, so this module doesn't pull in the
 * player by itself.
 */
const SoundPlayer = loadedLater(async () => (await import("./sound-player.tsx")).SoundPlayer);

interface SoundOutputProps {
  readonly place: OutputPlace;
  readonly output: TaskOutput;
}

/** A sound that a task made, to be heard in place. */
export function SoundOutput({ place, output }: SoundOutputProps) {
  const { workspaceId, taskId, onOpenResult } = place;
  const figure = useRef<HTMLElement>(null);
  const made = useOutputFile(place, output, useVisibleOnce(figure));
  const name = output.title || shownNameOf(output.path);
  // Stays undefined without `onOpenResult`, which removes both the expand button and the menu's
  // way to open.
  const open = onOpenResult && ((element: HTMLElement) => onOpenResult(taskId, output.path, element));
  const expand = open && (
    <IconButton label={`Open ${name}${made.ending}`} onClick={({ currentTarget }) => open(currentTarget)}>
      <ExpandIcon />
    </IconButton>
  );
  const loading = <MediaLoading name={name} action={expand} />;
  const failed = <MediaTile aspect="4:1" state="failed" text={made.missingText} />;
  // Taken from the resolved place, which may differ from what `output` names. An empty
  // `revisionId` is passed to the player as undefined.
  const { repositoryId, path, revisionId } = made.place;
  return (
    <MessageFileMenu {...made.place} open={open && (() => open(figure.current!))} draggable={false}>
      <figure ref={figure} data-output={output.path} className="grid max-w-160 gap-2">
        <figcaption className="flex items-baseline gap-2">
          <span className="text-row-title wrap-anywhere">{name}</span>
          {made.file && made.isChanged && <span className="shrink-0 text-meta">Updated</span>}
        </figcaption>
        {made.isMissing ? (
          failed
        ) : made.file ? (
          <SoundPlayer
            file={made.file}
            place={figure}
            sound={{ workspaceId, repositoryId, path, revisionId: revisionId || undefined }}
            action={expand}
            instead={failed}
            meanwhile={loading}
          />
        ) : (
          loading
        )}
      </figure>
    </MessageFileMenu>
  );
}
