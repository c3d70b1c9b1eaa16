/*
 * Draws a sequence's video as a tile with a row of facts under it, inside a file menu.
 * `useOutputFile` resolves the output and is told whether the tile has come into view; its file
 * then feeds the tile, the video metadata and the plan. Count and cost come from the stored parts
 * that lie under the video's folder, while the plan supplies the title and the count where those
 * are lacking.
 */
import { useRef } from "react";
import { useSequencePlan } from "~/pages/results/use-sequence-plan.ts";
import { formatNanousd } from "~/pages/threads/words/work-words.ts";
import { sequenceCutOf } from "~/pages/threads/work/sequence-cut.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import { countOf, formatDuration } from "~/pages/ui/format.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { aspectOf } from "~/pages/ui/media/aspect.ts";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { useVideoMetadata } from "~/pages/ui/media/use-video-metadata.ts";
import { MetaFacts } from "~/pages/ui/meta-facts.tsx";
import { MessageFileMenu } from "./message-file-menu.tsx";
import type { OpenResult, TaskOutput } from "./output-kinds.ts";
import { type OutputPlace, useOutputFile } from "./use-output-file.ts";

interface SequenceOutputProps {
  readonly place: OutputPlace;
  readonly output: TaskOutput;
  readonly onOpenResult: OpenResult;
}

/** A sequence that a task has cut together, with how many parts it has and what they cost. */
export function SequenceOutput({ place, output, onOpenResult }: SequenceOutputProps) {
  const { workspaceId, taskId, stored } = place;
  const tile = useRef<HTMLDivElement>(null);
  const made = useOutputFile(place, output, useVisibleOnce(tile));
  const { file, isChanged } = made;
  const { path } = made.place;
  const video = useVideoMetadata(file?.url ?? "");
  const plan = useSequencePlan(workspaceId, file && made.shown);
  // Keeps the closing slash, so `cuts/a/final.mp4` gives `cuts/a/` and nothing in `cuts/ab/`
  // matches below. A path without a slash gives an empty prefix, which lets through every stored
  // path.
  const folder = path.slice(0, path.lastIndexOf("/") + 1);
  const parts = [...stored].filter(
    ([part]) => part.startsWith(folder) && sequenceCutOf(part)?.role === "part",
  );
  // Starts at `0n` because the costs are bigints, which can't be added to a plain number. Without
  // parts it stays `0n`, and the fact is left out.
  const cost = parts.reduce((sum, [, { costNanousd }]) => sum + costNanousd, 0n);
  // `||` lets a count of 0 fall through to the plan, which `??` wouldn't. A count of 0 or 1 isn't
  // shown at all.
  const partCount = parts.length || (plan?.parts.length ?? 0);
  const title = output.title || plan?.title || "Sequence";
  // Passes on the path that the output carries, not the resolved `path`. The tile hands over an
  // element, whereas the menu has none and uses the wrapper.
  const open = (element: HTMLElement) => onOpenResult(taskId, output.path, element);
  return (
    <MessageFileMenu {...made.place} open={() => open(tile.current!)}>
      <div ref={tile} data-output={output.path} className="mb-3 grid max-w-105 gap-1.5">
        <MediaTile
          chat
          kind="video"
          aspect={video?.width ? aspectOf(video.width, video.height) : "16:9"}
          poster={file?.thumbnail}
          video={file?.url}
          seconds={video?.seconds}
          corner={file && isChanged && <Chip variant="on-media">Updated</Chip>}
          state={file ? "ready" : made.isMissing ? "failed" : "loading"}
          text="Couldn’t show this sequence"
          aria-label={`Open ${title}${made.ending}`}
          onClick={open}
        />
        <MetaFacts
          facts={[
            "Previz",
            { text: title, priority: 2 },
            partCount > 1 && countOf(partCount, "part"),
            video && video.seconds > 0 && formatDuration(video.seconds),
            cost > 0n && formatNanousd(cost),
          ]}
        />
      </div>
    </MessageFileMenu>
  );
}
