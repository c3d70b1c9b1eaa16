import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isVideoPath, mediaKindOfPath, mediaPathPattern } from "~/pages/base/media-kinds.ts";
import { useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { baseName } from "~/pages/files/client/path-names.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { aspectOf } from "~/pages/ui/media/aspect.ts";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { thumbhashDataUrl } from "~/pages/files/client/thumbhash.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import "./media-output-grid.css";
import { ModelOutputTile } from "./model-output-tile.tsx";
import { useOutputMedia } from "./output-file.ts";
import { isModelPath, type OpenResult, type TaskOutput } from "./output-kinds.ts";

interface MediaOutputGridProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly outputs: readonly TaskOutput[];
  readonly stored: ReadonlyMap<string, PresentedFile>;
  /** Without it, the tiles only show. */
  readonly onOpenResult: OpenResult | undefined;
}

const manyCount = 3;
const lotsCount = 8;

/** The pictures and videos that a task made; the more there are, the smaller. */
export function MediaOutputGrid({ outputs, stored, ...place }: MediaOutputGridProps) {
  const many = outputs.length > lotsCount ? "lots" : outputs.length > manyCount ? "some" : undefined;
  const storedOf = ({ path }: TaskOutput) => stored.get(normalizeWorkspacePath(path));
  const picture = outputs.findLast(({ path }) => mediaKindOfPath(path) === "image");
  return (
    <div className="work-results" data-many={many}>
      {outputs.map((output) => (
        <MediaOutputTile
          key={output.path}
          {...place}
          output={output}
          stored={storedOf(output)}
          poster={picture && { path: normalizeWorkspacePath(picture.path), stored: storedOf(picture) }}
        />
      ))}
    </div>
  );
}

/** An output that shows what it is by itself. */
export function isPicturedPath(path: string): boolean {
  return mediaPathPattern.test(path) && (mediaKindOfPath(path) !== "file" || isModelPath(path));
}

interface MediaOutputTileProps extends Omit<MediaOutputGridProps, "outputs" | "stored"> {
  readonly output: TaskOutput;
  readonly stored: PresentedFile | undefined;
  /** The picture that stands for a model. */
  readonly poster: { readonly path: string; readonly stored: PresentedFile | undefined } | undefined;
}

function MediaOutputTile({ poster, ...props }: MediaOutputTileProps) {
  const ownRepositoryId = useRepositoryId(props.workspaceId);
  const place = {
    repositoryId: props.stored?.repositoryId || ownRepositoryId,
    path: normalizeWorkspacePath(props.output.path),
  };
  return (
    <div data-output={props.output.path} className="work-result">
      {isModelPath(place.path) ? (
        <ModelOutputTile {...props} {...place} poster={poster} />
      ) : (
        <PictureOutputTile {...props} {...place} />
      )}
    </div>
  );
}

interface PictureOutputTileProps extends Omit<MediaOutputTileProps, "poster"> {
  readonly repositoryId: string;
  readonly path: string;
}

function PictureOutputTile(props: PictureOutputTileProps) {
  const { workspaceId, taskId, repositoryId, path, output, stored, onOpenResult } = props;
  const { state, url, thumbnail, entry } = useOutputMedia(workspaceId, repositoryId, path, stored);
  const kind = isVideoPath(path) ? "video" : "image";
  const { imageWidth, imageHeight, thumbhash } = entry?.content ?? {};
  const width = imageWidth || stored?.width;
  const height = imageHeight || stored?.height;
  const isUpdated = stored?.replaced === true;
  const isReady = state === "ready";
  const isGone = state === "missing" && isUpdated;
  const ending =
    state === "waiting"
      ? ", still uploading"
      : isGone
        ? ", moved or deleted"
        : isUpdated
          ? ", updated since"
          : "";
  return (
    <MediaTile
      chat
      kind={kind}
      aspect={width || kind === "video" ? aspectOf(width, height) : "4:3"}
      poster={isReady ? (thumbnail ?? (kind === "image" ? url : undefined)) : undefined}
      placeholder={thumbhashDataUrl(thumbhash)}
      video={kind === "video" ? url : undefined}
      seconds={stored?.durationSeconds}
      corner={isReady && isUpdated && <Chip variant="on-media">Updated</Chip>}
      state={isReady ? "ready" : state === "missing" ? "failed" : "loading"}
      text={isGone ? "Moved or deleted" : "Couldn’t show this file"}
      aria-label={`${onOpenResult ? "Open " : ""}${output.title || baseName(path)}${ending}`}
      onClick={onOpenResult && ((element) => onOpenResult(taskId, output.path, element))}
    />
  );
}
