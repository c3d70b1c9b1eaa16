import { useRef } from "react";
import { isModelPath, isVideoPath, mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { thumbhashDataUrl } from "~/pages/repositories/thumbhash.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { aspectOf, shapeStyle } from "~/pages/ui/media/aspect.ts";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { useVideoMetadata } from "~/pages/ui/media/use-video-metadata.ts";
import "./media-output-grid.css";
import { MessageFileMenu } from "./message-file-menu.tsx";
import { ModelOutputTile } from "./model-output-tile.tsx";
import type { TaskOutput } from "./output-kinds.ts";
import { type OutputPlace, useOutputFile } from "./use-output-file.ts";

interface MediaOutputGridProps {
  readonly place: OutputPlace;
  readonly outputs: readonly TaskOutput[];
}

const manyCount = 3;
const lotsCount = 8;

/** The pictures, videos and models that a task made; the more there are, the smaller. */
export function MediaOutputGrid({ place, outputs }: MediaOutputGridProps) {
  const many = outputs.length > lotsCount ? "lots" : outputs.length > manyCount ? "some" : undefined;
  const picture = outputs.findLast(({ path }) => mediaKindOfPath(path) === "image");
  return (
    <div className="work-results" data-many={many}>
      {outputs.map((output) =>
        isModelPath(output.path) ? (
          <ModelOutputTile key={output.path} place={place} output={output} poster={picture} />
        ) : (
          <PictureOutputTile key={output.path} place={place} output={output} />
        ),
      )}
    </div>
  );
}

interface PictureOutputTileProps {
  readonly place: OutputPlace;
  readonly output: TaskOutput;
}

function PictureOutputTile({ place, output }: PictureOutputTileProps) {
  const { taskId, onOpenResult } = place;
  const tile = useRef<HTMLDivElement>(null);
  const isNear = useVisibleOnce(tile);
  const made = useOutputFile(place, output, isNear);
  const { file, record, isMissing, isChanged, isUploading } = made;
  const small = useUploadPoster(place, made);
  const kind = isVideoPath(output.path) ? "video" : "image";
  const told = file?.width ? file : record?.width ? record : undefined;
  // Who made a video may have told its size, but not its length.
  const isTold = told && record?.durationSeconds;
  const video = useVideoMetadata(kind === "video" && !isTold ? (file?.url ?? "") : "");
  const { width, height } = told ?? video ?? {};
  const picture = file?.thumbnail ?? (kind === "image" ? file?.url : undefined);
  const aspect = width || kind === "video" ? aspectOf(width, height) : "4:3";
  return (
    <MessageFileMenu
      {...made.place}
      open={
        onOpenResult &&
        (() => onOpenResult(taskId, output.path, tile.current!.querySelector("button") ?? tile.current!))
      }
    >
      <div ref={tile} data-output={output.path} className="work-result" style={shapeStyle(aspect)}>
        <MediaTile
          chat
          kind={kind}
          aspect={aspect}
          poster={picture ?? small}
          placeholder={thumbhashDataUrl(file?.thumbhash)}
          video={kind === "video" ? file?.url : undefined}
          seconds={record?.durationSeconds || video?.seconds}
          tag={isUploading && small && <Chip variant="on-media">Full quality uploading…</Chip>}
          corner={file && isChanged && <Chip variant="on-media">Updated</Chip>}
          state={file || small ? "ready" : isMissing ? "failed" : "loading"}
          text={made.missingText}
          aria-label={`${onOpenResult ? "Open " : ""}${output.title || shownNameOf(output.path)}${made.ending}`}
          onClick={onOpenResult && ((element) => onOpenResult(taskId, output.path, element))}
        />
      </div>
    </MessageFileMenu>
  );
}

/** The address of the small picture that stands for a file while the file itself is uploaded. */
function useUploadPoster(
  { workspaceId }: OutputPlace,
  { isUploading, record, place: { repositoryId } }: ReturnType<typeof useOutputFile>,
): string | undefined {
  const { posterPath = "", posterRevisionId: revisionId = "" } = record?.preview ?? {};
  const poster = { repositoryId, path: normalizeWorkspacePath(posterPath), revisionId };
  const { file } = usePublishedFile(
    workspaceId,
    isUploading && posterPath && revisionId ? { ...poster, publishedAt: 1, newest: false } : undefined,
  );
  return file?.thumbnail ?? file?.url;
}
