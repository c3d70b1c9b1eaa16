import { lazy, Suspense, useState } from "react";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { baseName } from "~/pages/files/client/path-names.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ExpandIcon } from "~/pages/ui/icons.tsx";
import { MediaLoading } from "~/pages/viewers/players/media-loading.tsx";
import { useOutputMedia } from "./output-file.ts";
import type { OpenResult, TaskOutput } from "./output-kinds.ts";

const MediaPlayer = lazy(async () => {
  const player = await import("~/pages/viewers/players/media-player.tsx");
  return { default: player.MediaPlayer };
});

interface SoundOutputProps {
  readonly workspaceId: string;
  readonly taskId: string;
  readonly output: TaskOutput;
  /** What the service tells of the file. */
  readonly stored: PresentedFile | undefined;
  readonly onOpenResult: OpenResult | undefined;
}

/** A sound that a task made, to be heard in place. */
export function SoundOutput({ workspaceId, taskId, output, stored, onOpenResult }: SoundOutputProps) {
  const ownRepositoryId = useRepositoryId(workspaceId);
  const repositoryId = stored?.repositoryId || ownRepositoryId;
  const path = normalizeWorkspacePath(output.path);
  const { state, url } = useOutputMedia(workspaceId, repositoryId, path, stored);
  const [failedUrl, setFailedUrl] = useState<string>();
  const [src, setSrc] = useState(url);
  // Another address for the same sound would start it anew, so only one that failed is given up.
  if (url && url !== src && (!src || src === failedUrl)) setSrc(url);
  const name = output.title || baseName(path);
  const isFailed = state === "missing" || (src !== undefined && src === failedUrl);
  const isKept = stored?.published === true && !stored.replaced;
  const expand = onOpenResult && (
    <IconButton
      label={`Open ${name}`}
      onClick={({ currentTarget }) => onOpenResult(taskId, output.path, currentTarget)}
    >
      <ExpandIcon />
    </IconButton>
  );
  const loading = <MediaLoading name={name} action={expand} />;
  return (
    <figure data-output={output.path} className="grid max-w-160 gap-2">
      <figcaption className="text-row-title wrap-anywhere">{name}</figcaption>
      {isFailed ? (
        <MediaTile
          aspect="4:1"
          state="failed"
          text={stored?.replaced ? "Moved or deleted" : "Couldn’t show this file"}
        />
      ) : src ? (
        <Suspense fallback={loading}>
          <MediaPlayer
            src={src}
            sound={{
              workspaceId,
              repositoryId,
              path,
              revisionId: isKept ? stored.revisionId : undefined,
            }}
            onError={() => setFailedUrl(src)}
            action={expand}
          />
        </Suspense>
      ) : (
        loading
      )}
    </figure>
  );
}

export function isSoundPath(path: string): boolean {
  return /\.(?:mp3|m4a|wav)$/i.test(path);
}
